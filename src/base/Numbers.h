// Conversions between numbers that are defined for every value.
#pragma once

#include <charconv>
#include <cstdint>
#include <limits>
#include <optional>
#include <string_view>

namespace base {

// Toward zero; what doesn't fit becomes the nearest limit, and what is no number 0.
constexpr int32_t TruncToInt(double value) {
    using Limits = std::numeric_limits<int32_t>;
    if (value != value) return 0;
    if (value <= Limits::min()) return Limits::min();
    if (value >= Limits::max()) return Limits::max();
    return int32_t(value);
}

// Of a text that is a decimal integer from end to end, and fits.
template <class Int>
std::optional<Int> ToInteger(std::string_view text) {
    Int value = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    return error == std::errc() && stop == end ? std::optional(value) : std::nullopt;
}

constexpr float SafeRatio(float a, float b) { return b == 0 ? 0 : a / b; }

}  // namespace base
