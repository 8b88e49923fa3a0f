#include "ui/graphics/RawImage.h"

#include "engine/FieldVisitor.h"

void RawImage::Fields(engine::FieldVisitor& v) {
    Graphic::Fields(v);
    v("texture", texture);
}

void RawImage::SetNativeSize() {
    if (texture) SetSize(float(texture->width), float(texture->height));
}
