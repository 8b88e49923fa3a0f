// Decodes pictures that came from outside.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace engine {

struct Image {
    int32_t width = 0, height = 0;
    std::vector<uint8_t> pixels;  // 8 bits each of red, green, blue and alpha; the top row first
};

constexpr int32_t MaxImageSide = 8192;

// PNG or JPEG, told by their first bytes; nothing for any other, a broken or a larger one.
std::optional<Image> DecodeImage(std::span<const uint8_t> bytes);

}  // namespace engine
