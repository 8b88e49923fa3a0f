// A picture that graphics draw with.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/Asset.h"

namespace engine {

enum class TextureFormat : int32_t { RGBA32 };

class Texture : public Asset {
    TYPED(Texture, Asset, "Engine.Texture")

    // PNG or JPEG; takes on the picture's size. False, and nothing changed, when it can't be decoded.
    bool LoadImage(std::span<const uint8_t> bytes);

    int32_t width = 1, height = 1;
    TextureFormat format = TextureFormat::RGBA32;
    std::vector<uint8_t> pixels;  // the top row first; empty while nothing was loaded
};

}  // namespace engine
