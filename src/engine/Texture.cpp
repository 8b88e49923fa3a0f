/*
 * Fills textures from encoded pictures, sets up render textures from a descriptor and finds a
 * sprite's share of its texture.
 */
#include "engine/Texture.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "engine/Images.h"

namespace engine {

bool Texture::LoadImage(std::span<const uint8_t> bytes) {
    std::optional<Image> image = DecodeImage(bytes);
    if (!image) return false;
    width = image->width;
    height = image->height;
    format = TextureFormat::RGBA32;
    // Takes over the decoded buffer without copying it. The assignments start after the check
    // above, so a failed decode keeps the old picture whole.
    pixels = std::move(image->pixels);
    return true;
}

void Texture::Fields(FieldVisitor& v) {
    v("width", width);
    v("height", height);
    v("format", format);
    v("mipmapCount", mipmapCount);
}

Ref<RenderTexture> RenderTexture::Create(const RenderTextureDescriptor& descriptor, std::string name) {
    auto texture = CreateAsset<RenderTexture>(std::move(name));
    texture->width = descriptor.width;
    texture->height = descriptor.height;
    texture->depthBits = descriptor.depthBits;
    texture->colorFormat = descriptor.format;
    texture->mipmapCount = descriptor.mipCount;
    texture->enableRandomWrite = descriptor.enableRandomWrite;
    return texture;
}

void Sprite::Fields(FieldVisitor& v) {
    v("texture", texture);
    v("rect", rect);
    v("border", border);
    v("pivot", pivot);
    v("vertices", vertices);
    v("uv", uv);
    v("triangles", triangles);
}

Rect Sprite::OuterUV() const {
    if (!texture) return {0, 0, 1, 1};
    // At least 1, so that a size of 0 can't divide by zero. A rect at x 32, 64 wide, in a texture
    // 128 wide gives 0.25 and 0.5.
    const float width = float(std::max(texture->width, 1)), height = float(std::max(texture->height, 1));
    return {rect.x / width, rect.y / height, rect.width / width, rect.height / height};
}

}  // namespace engine
