/*
 * Draws one quad over the pixel-adjusted rectangle, showing the uvRect part of the texture in the
 * graphic's colour.
 */
#include "ui/graphics/RawImage.h"

#include "engine/FieldVisitor.h"

void RawImage::Fields(engine::FieldVisitor& v) {
    MaskableGraphic::Fields(v);
    v("texture", texture);
    v("uvRect", uvRect);
}

void RawImage::SetTexture(const engine::Ref<engine::Texture>& value) {
    if (texture == value) return;
    texture = value;
    SetAllDirty();
}

void RawImage::OnPopulateMesh(VertexBuilder& builder) {
    AddRect(builder, GetPixelAdjustedRect(), uvRect, ToColor32(Color()));
}

void RawImage::SetNativeSize() {
    // Takes the whole texture's size, whatever uvRect shows.
    if (texture) SetSize(float(texture->width), float(texture->height));
}
