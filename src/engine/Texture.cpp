#include "engine/Texture.h"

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

}  // namespace engine
