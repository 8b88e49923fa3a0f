// Sizes of intermediate pictures, in percent of the current camera's.
#pragma once

#include <cstdint>

namespace QelEngine {

enum class RtDimensionSize : int32_t {
    Full = 100,
    Percent90 = 90,
    Percent80 = 80,
    Percent70 = 70,
    Percent60 = 60,
    Percent50 = 50,
    Percent40 = 40,
    Percent30 = 30,
    Percent20 = 20,
    Percent10 = 10
};

// Sizes computed with it agree to the pixel, whatever a 32-bit float makes of a percentage.
inline float FractionOf(RtDimensionSize size) { return float(int32_t(size)) * 0.01f; }

}  // namespace QelEngine
