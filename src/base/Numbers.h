// Conversions between numbers that are defined for every value.
#pragma once

#include <cstdint>
#include <limits>

namespace base {

// Toward zero; what doesn't fit becomes the nearest limit, and what is no number 0.
constexpr int32_t TruncToInt(double value) {
    using Limits = std::numeric_limits<int32_t>;
    if (value != value) return 0;
    if (value <= Limits::min()) return Limits::min();
    if (value >= Limits::max()) return Limits::max();
    return int32_t(value);
}

constexpr float SafeRatio(float a, float b) { return b == 0 ? 0 : a / b; }

}  // namespace base
