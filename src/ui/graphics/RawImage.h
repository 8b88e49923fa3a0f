// Shows a whole texture.
#pragma once

#include "engine/Texture.h"
#include "ui/graphics/Graphic.h"

class RawImage : public Graphic {
    TYPED(RawImage, Graphic, "Engine.UI.RawImage")

    void Fields(engine::FieldVisitor& v) override;
    void SetNativeSize();  // a unit for each pixel

    engine::Ref<engine::Texture> texture;
};
