// Shows a sprite.
#pragma once

#include "ui/graphics/MaskableGraphic.h"

class Image : public MaskableGraphic {
    TYPED(Image, MaskableGraphic, "Engine.UI.Image")

    void Fields(engine::FieldVisitor& v) override;
    engine::Ref<engine::Texture> MainTexture() override;
    void SetNativeSize();  // a unit for each pixel

    const engine::Ref<engine::Sprite>& Sprite() const { return sprite; }
    void SetSprite(const engine::Ref<engine::Sprite>& value);

private:
    engine::Ref<engine::Sprite> sprite;
};
