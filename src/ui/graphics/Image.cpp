#include "ui/graphics/Image.h"

#include "engine/FieldVisitor.h"

void Image::Fields(engine::FieldVisitor& v) {
    Graphic::Fields(v);
    v("sprite", sprite);
}

void Image::SetNativeSize() {
    if (sprite) SetSize(sprite->rect.width, sprite->rect.height);
}
