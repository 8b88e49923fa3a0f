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

enum class FilterMode : int32_t { Point, Bilinear, Trilinear };
enum class WrapMode : int32_t { Repeat, Clamp };

class Texture : public Asset {
    TYPED(Texture, Asset, "Engine.Texture")

    void Fields(FieldVisitor& v) override;

    // PNG or JPEG; takes on the picture's size. False, and nothing changed, when it can't be decoded.
    bool LoadImage(std::span<const uint8_t> bytes);

    int32_t width = 1, height = 1;
    TextureFormat format = TextureFormat::RGBA32;
    int32_t mipmapCount = 1;
    FilterMode filterMode = FilterMode::Bilinear;
    WrapMode wrapMode = WrapMode::Repeat;
    float mipMapBias = 0;         // below 0: sharper
    std::vector<uint8_t> pixels;  // the top row first; empty while nothing was loaded
};

enum class RenderTextureFormat : int32_t {
    ARGB32,
    Depth,
    ARGBHalf,
    Shadowmap,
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
    RGB111110Float = 22,
    RGBAUShort,
    RG16,
    R16
};

struct RenderTextureDescriptor {
    int32_t width = 1, height = 1;
    int32_t depthBits = 0;  // 0, 16, 24 or 32
    RenderTextureFormat format = RenderTextureFormat::Default;
    int32_t mipCount = 1;
    bool enableRandomWrite = false;

    void SetDepthBits(int32_t bits) { depthBits = bits <= 0 ? 0 : bits <= 16 ? 16 : bits <= 24 ? 24 : 32; }
    bool operator==(const RenderTextureDescriptor&) const = default;
};

// A picture that cameras and effects draw into. Short-lived ones come from Graphics::GetTemporary.
class RenderTexture : public Texture {
    TYPED(RenderTexture, Texture, "Engine.RenderTexture")

    static Ref<RenderTexture> Create(const RenderTextureDescriptor& descriptor, std::string name = {});

    int32_t depthBits = 0;
    RenderTextureFormat colorFormat = RenderTextureFormat::ARGB32;
    bool enableRandomWrite = false;
    bool isGivenBack = false;  // to the pool of temporary ones: not to be drawn into
};

class Sprite final : public Asset {
    TYPED(Sprite, Asset, "Engine.Sprite")

    void Fields(FieldVisitor& v) override;

    Ref<Texture> texture;
    Rect OuterUV() const;  // its part as fractions of the texture

    Rect rect;       // its part of the texture, in pixels
    Vector4 border;  // left, bottom, right, top: what isn't stretched, in pixels
    Vector2 pivot{0.5f, 0.5f};
    // Its outline as triangles, where it doesn't fill its rectangle; in units around its pivot.
    std::vector<Vector2> vertices, uv;
    std::vector<int32_t> triangles;
};

}  // namespace engine
