// Shows a texture, or a part of it.
#pragma once

#include "ui/graphics/MaskableGraphic.h"

class RawImage : public MaskableGraphic {
    TYPED(RawImage, MaskableGraphic, "Engine.UI.RawImage")

    void Fields(engine::FieldVisitor& v) override;
    engine::Ref<engine::Texture> MainTexture() override { return texture; }
    void SetNativeSize();  // a unit for each pixel

    const engine::Ref<engine::Texture>& Texture() const { return texture; }
    void SetTexture(const engine::Ref<engine::Texture>& value);

private:
    engine::Ref<engine::Texture> texture;
};
