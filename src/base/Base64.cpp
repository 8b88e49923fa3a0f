/*
 * Collects four characters of 6 bits each into a group and writes its three bytes, or fewer when
 * padding ends the text.
 */
#include "base/Base64.h"

#include <cstdint>
#include <stdexcept>

namespace base {

static constexpr std::string_view Alphabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string DecodeBase64(std::string_view text) {
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t group = 0;
    int digits = 0, padding = 0;
    for (char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const size_t value = Alphabet.find(c);
        const bool isPadding = c == '=' && digits >= 2;
        if (padding ? !isPadding : value == Alphabet.npos && !isPadding)
            throw std::invalid_argument("not a Base64 text");
        padding += isPadding;
        group = group << 6 | (isPadding ? 0 : uint32_t(value));
        if (++digits < 4) continue;
        // TQ== has padding 2, so one byte is written: the values 19 and 16 give 19 * 4 + 1 = 77,
        // the letter M.
        for (int byte = 0; byte < 3 - padding; ++byte) bytes += char(group >> (16 - 8 * byte));
        digits = 0;
        // As digits is 0 again, even another = is refused.
        if (padding) padding = 3;  // nothing may follow
    }
    if (digits) throw std::invalid_argument("a Base64 text that was cut off");
    return bytes;
}

}  // namespace base
