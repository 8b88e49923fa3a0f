// Colours as vertices carry them: a byte a channel.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/Math.h"

namespace engine {

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Color32&) const = default;
};

// From 0 … 1; halves to the even number.
inline uint8_t ToByte(float channel) {
    if (!(channel > 0)) return 0;  // nor for what is no number
    return uint8_t(std::nearbyint(std::min(channel, 1.0f) * 255));
}
inline Color32 ToColor32(const Color& color) {
    return {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)};
}

}  // namespace engine
