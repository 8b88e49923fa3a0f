/*
 * Hands a visitor the base component's fields, then the texture.
 */
#include "ui/package/RawImage.h"

#include "engine/FieldVisitor.h"

void RawImage::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("texture", texture);
}
