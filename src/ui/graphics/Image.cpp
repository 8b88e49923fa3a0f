#include "ui/graphics/Image.h"

#include "engine/FieldVisitor.h"

void Image::Fields(engine::FieldVisitor& v) {
    MaskableGraphic::Fields(v);
    v("sprite", sprite);
}

engine::Ref<engine::Texture> Image::MainTexture() { return sprite ? sprite->texture : nullptr; }

void Image::SetSprite(const engine::Ref<engine::Sprite>& value) {
    if (sprite == value) return;
    sprite = value;
    SetAllDirty(GraphicDirtyType::sprite);
}

void Image::SetNativeSize() {
    if (sprite) SetSize(sprite->rect.width, sprite->rect.height);
}
