// Graphics that can't be seen and keep the finger from what lies below them.
#pragma once

#include "engine/PolygonCollider2D.h"
#include "ui/graphics/Graphic.h"

namespace Kestrel {

class UIBlock : public Graphic {
    TYPED(UIBlock, Graphic, "Kestrel.UIBlock")

    void OnPopulateMesh(VertexBuilder&) override {}

protected:
    void UpdateMaterial() override {}
};

// Only within the outline beside it.
class UIBlockPolygon final : public UIBlock {
    TYPED(UIBlockPolygon, UIBlock, "Kestrel.UIBlockPolygon")

    bool Raycast(engine::Vector2 screenPoint, const engine::Ref<engine::Camera>& camera) override;

private:
    engine::Ref<engine::PolygonCollider2D> polygon;
};

}  // namespace Kestrel
