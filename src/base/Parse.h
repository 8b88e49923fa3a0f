// Reads lists and numbers out of texts that came from outside.
#pragma once

#include <charconv>
#include <optional>
#include <string_view>
#include <vector>

namespace base {

// The pieces between the separators, empty ones included. They point into the text.
inline std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (;;) {
        const size_t end = text.find(separator);
        pieces.push_back(text.substr(0, end));
        if (end == text.npos) return pieces;
        text.remove_prefix(end + 1);
    }
}

// An address fit for logs: what follows the question mark may hold a login token.
inline std::string_view WithoutQuery(std::string_view url) { return url.substr(0, url.find('?')); }

// Of a text that is a decimal integer from end to end, and fits.
template <class Int>
std::optional<Int> ToInteger(std::string_view text) {
    Int value = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    return error == std::errc() && stop == end ? std::optional(value) : std::nullopt;
}

}  // namespace base
