#include "engine/Texture.h"

#include "engine/FieldVisitor.h"
#include "engine/Images.h"

namespace engine {

bool Texture::LoadImage(std::span<const uint8_t> bytes) {
    std::optional<Image> image = DecodeImage(bytes);
    if (!image) return false;
    width = image->width;
    height = image->height;
    format = TextureFormat::RGBA32;
    pixels = std::move(image->pixels);
    return true;
}

void Texture::Fields(FieldVisitor& v) {
    v("width", width);
    v("height", height);
    v("format", format);
    v("mipmapCount", mipmapCount);
}

void Sprite::Fields(FieldVisitor& v) {
    v("texture", texture);
    v("rect", rect);
}

}  // namespace engine
