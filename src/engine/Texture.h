// A picture that graphics draw with.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/Asset.h"
#include "engine/Math.h"

namespace engine {

enum class TextureFormat : int32_t {
    RGBA32,
    ARGB32,
    RGB24,
    ASTC_4x4,
    ASTC_5x5,
    ASTC_6x6,
    ASTC_8x8,
    ASTC_10x10,
    ASTC_12x12
};

class Texture : public Asset {
    TYPED(Texture, Asset, "Engine.Texture")

    void Fields(FieldVisitor& v) override;

    // PNG or JPEG; takes on the picture's size. False, and nothing changed, when it can't be decoded.
    bool LoadImage(std::span<const uint8_t> bytes);

    int32_t width = 1, height = 1;
    TextureFormat format = TextureFormat::RGBA32;
    int32_t mipmapCount = 1;
    std::vector<uint8_t> pixels;  // the top row first; empty while nothing was loaded
};

enum class RenderTextureFormat : int32_t {
    ARGB32,
    Depth,
    ARGBHalf,
    RGB565,
    ARGB4444,
    ARGB1555,
    Default,
    ARGB2101010,
    DefaultHDR,
    ARGB64,
    ARGBFloat,
    RGFloat,
    RGHalf,
    RFloat,
    RHalf,
    R8,
    ARGBInt,
    RGInt,
    RInt,
    RGBAUShort,
    RG16,
    R16
};

// A picture that cameras and effects draw into.
class RenderTexture : public Texture {
    TYPED(RenderTexture, Texture, "Engine.RenderTexture")

    RenderTextureFormat colorFormat = RenderTextureFormat::ARGB32;
};

class Sprite final : public Asset {
    TYPED(Sprite, Asset, "Engine.Sprite")

    void Fields(FieldVisitor& v) override;

    Ref<Texture> texture;
    Rect rect;  // its part of the texture, in pixels
};

}  // namespace engine
