// Shows a texture, or a part of it; without one a plain white area, in its colour.
#pragma once

#include "ui/graphics/MaskableGraphic.h"

class RawImage : public MaskableGraphic {
    TYPED(RawImage, MaskableGraphic, "Engine.UI.RawImage")

    void Fields(engine::FieldVisitor& v) override;
    engine::Ref<engine::Texture> MainTexture() override { return texture; }
    void OnPopulateMesh(VertexBuilder& builder) override;
    void SetNativeSize();  // a unit for each pixel

    const engine::Ref<engine::Texture>& Texture() const { return texture; }
    void SetTexture(const engine::Ref<engine::Texture>& value);

private:
    engine::Ref<engine::Texture> texture;
    engine::Rect uvRect{0, 0, 1, 1};  // the part that is shown, as fractions
};
