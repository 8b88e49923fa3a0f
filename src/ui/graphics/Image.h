// Shows a sprite.
#pragma once

#include "engine/Texture.h"
#include "ui/graphics/Graphic.h"

class Image : public Graphic {
    TYPED(Image, Graphic, "Engine.UI.Image")

    void Fields(engine::FieldVisitor& v) override;
    void SetNativeSize();  // a unit for each pixel

    engine::Ref<engine::Sprite> sprite;
};
