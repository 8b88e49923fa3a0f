// Lets the shader of the graphic beside it cut it off at a rectangle.
#pragma once

#include "engine/Component.h"
#include "ui/graphics/Modifiers.h"

namespace Kestrel {

class UIClipModifier final : public engine::Component, public IMaterialModifier {
    TYPED(UIClipModifier, engine::Component, "Kestrel.UIClipModifier")

    void OnDestroy() override { engine::Destroy(copy); }
    engine::Ref<engine::Material> GetModifiedMaterial(const engine::Ref<engine::Material>& base) override;

private:
    engine::Ref<engine::Material> copy;  // of what it was last asked for
};

}  // namespace Kestrel
