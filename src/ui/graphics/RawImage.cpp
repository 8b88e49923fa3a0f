#include "ui/graphics/RawImage.h"

#include "engine/FieldVisitor.h"

void RawImage::Fields(engine::FieldVisitor& v) {
    MaskableGraphic::Fields(v);
    v("texture", texture);
}

void RawImage::SetTexture(const engine::Ref<engine::Texture>& value) {
    if (texture == value) return;
    texture = value;
    SetAllDirty();
}

void RawImage::SetNativeSize() {
    if (texture) SetSize(float(texture->width), float(texture->height));
}
