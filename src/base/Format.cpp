/*
 * Fills positional templates, rounds numbers for display, and converts between UTF-8 and UTF-16.
 * FormatValues scans the pattern once and hands each placeholder to its argument, which appends
 * itself; numbers with a layout go through Fixed. ToUtf16 and Utf16Length share one decoder, so
 * they agree on malformed input as well.
 */
#include "base/Format.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <limits>

namespace base {

void FormatArgument::AppendTo(std::string& out, std::string_view layout) const {
    std::visit(
        [&](auto v) {
            using T = decltype(v);
            if constexpr (std::same_as<T, std::string_view>) {
                out += v;
            } else if constexpr (std::same_as<T, bool>) {
                out += v ? "True" : "False";
            } else if (layout.empty()) {
                fmt::format_to(std::back_inserter(out), "{}", v);
            } else {
                // Only what follows the point matters: "0.00" has 4 characters with the point at
                // 1, so 4 - 1 - 1 = 2 decimals. "0" and "000" both give none.
                size_t point = layout.find('.');
                int decimals = point == layout.npos ? 0 : int(layout.size() - point - 1);
                // A float must stay a float here, as rounding looks at its shortest text: 0.15f is
                // "0.15", but widened it would be "0.15000000596046448".
                if constexpr (std::integral<T>)
                    out += FixedDecimals(double(v), decimals);
                else
                    out += FixedDecimals(v, decimals);
            }
        },
        value);
}

// The text between the braces: an index, and a layout such as "0.00" after a colon.
static bool AppendPlaceholder(std::string& out, std::string_view inside,
                              std::span<const FormatArgument> values) {
    size_t index = 0;
    const char* end = inside.data() + inside.size();
    auto [stop, error] = std::from_chars(inside.data(), end, index);
    // Checked before anything is appended, so the caller can still print the braces as they stand.
    // For "{0:0.00}" the number stops at the colon and "0.00" is the layout.
    if (error != std::errc() || index >= values.size() || (stop != end && *stop != ':')) return false;
    values[index].AppendTo(out, stop == end ? std::string_view() : std::string_view(stop + 1, end));
    return true;
}

std::string FormatValues(std::string_view pattern, std::span<const FormatArgument> values) {
    std::string out;
    for (size_t i = 0; i < pattern.size(); ++i) {
        char c = pattern[i];
        // Doubled braces come first, so "{{0}}" prints "{0}" and takes no value.
        if ((c == '{' || c == '}') && i + 1 < pattern.size() && pattern[i + 1] == c) {
            out += c;
            ++i;
            continue;
        }
        // After a failure only the brace is copied and the scan goes on behind it, so "{x {0}"
        // with 7 gives "{x 7". Inserted values aren't scanned again.
        size_t close = c == '{' ? pattern.find('}', i) : pattern.npos;
        if (close != pattern.npos && AppendPlaceholder(out, pattern.substr(i + 1, close - i - 1), values))
            i = close;
        else
            out += c;
    }
    return out;
}

template <class T>
static std::string Fixed(T value, int decimals) {
    if (!std::isfinite(value)) return fmt::format("{}", value);
    // Fixed notation gets long at both ends: the largest double has 309 digits before the point,
    // and 5e-324 takes 326 characters.
    char digits[std::numeric_limits<double>::max_exponent10 + 40];
    auto end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr;
    std::string_view shortest(digits, end);
    // With 2 decimals, 1.005 has 5 - 1 - 2 = 2 digits before its final 5, so it moves one step
    // away from zero and prints as 1.01, though the stored number lies below the half. An exact
    // half such as 0.125 is pushed off the tie likewise and gives 0.13.
    size_t point = shortest.find('.');
    // Written out it ends in the very half, though its exact value may lie just below.
    if (point != shortest.npos && shortest.size() - point - 2 == size_t(decimals) && shortest.back() == '5')
        value = std::nextafter(value, std::copysign(std::numeric_limits<T>::infinity(), value));
    return fmt::format("{:.{}f}", value, decimals);
}
std::string FixedDecimals(float value, int decimals) { return Fixed(value, decimals); }
std::string FixedDecimals(double value, int decimals) { return Fixed(value, decimals); }

// Takes one character off the front; a malformed byte counts as U+FFFD by itself.
static char32_t TakeCharacter(std::string_view& text) {
    // The text must not be empty. Bytes 0x80 to 0xBF only continue a character, 0xC0 and 0xC1
    // could only begin overlong forms, and from 0xF5 on the result would pass U+10FFFF; all get
    // length 0.
    unsigned char lead = text[0];
    size_t length = lead < 0x80   ? 1
                    : lead < 0xC2 ? 0
                    : lead < 0xE0 ? 2
                    : lead < 0xF0 ? 3
                    : lead < 0xF5 ? 4
                                  : 0;
    // Keeps the payload bits of the lead: for E2 82 AC that is 2, and six bits from each further
    // byte make 0x20AC.
    char32_t character = length < 2 ? lead : lead & (0x7F >> length);
    bool valid = length != 0 && length <= text.size();
    for (size_t i = 1; valid && i < length; ++i) {
        valid = (text[i] & 0xC0) == 0x80;
        character = character << 6 | (text[i] & 0x3F);
    }
    bool overlong = (length == 3 && character < 0x800) || (length == 4 && character < 0x10000);
    bool surrogate = character >= 0xD800 && character < 0xE000;
    if (!valid || overlong || surrogate || character > 0x10FFFF) {
        // Dropping just one byte lets decoding resume at the next, so a valid character after a
        // broken one isn't swallowed. A cut-off E2 82 becomes two U+FFFD.
        text.remove_prefix(1);
        return 0xFFFD;
    }
    text.remove_prefix(length);
    return character;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string out;
    // Enough for any input: no character takes more UTF-16 units than it has bytes.
    out.reserve(text.size());
    while (!text.empty()) {
        char32_t character = TakeCharacter(text);
        if (character < 0x10000) {
            out += char16_t(character);
        } else {
            // U+1F600 becomes D83D DE00. The low half needs no subtraction, since 0x10000 has no
            // bits among the lowest ten.
            out += char16_t(0xD800 + ((character - 0x10000) >> 10));
            out += char16_t(0xDC00 + (character & 0x3FF));
        }
    }
    return out;
}

std::string ToUtf8(std::u16string_view text) {
    auto isHigh = [](char16_t c) { return c >= 0xD800 && c < 0xDC00; };
    auto isLow = [](char16_t c) { return c >= 0xDC00 && c < 0xE000; };
    std::string out;
    out.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        // A high unit joins the low one right after it, and the index then steps over both; a half
        // without its partner becomes U+FFFD.
        char32_t c = text[i];
        if (isHigh(text[i]) && i + 1 < text.size() && isLow(text[i + 1]))
            c = 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00);
        else if (isHigh(text[i]) || isLow(text[i]))
            c = 0xFFFD;
        if (c < 0x80) {
            out += char(c);
            continue;
        }
        int following = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        static constexpr int Lead[] = {0, 0xC0, 0xE0, 0xF0};
        // U+20AC has two following bytes: the lead is 0xE0 | 2, then shifts by 6 and 0 give 82 and
        // AC.
        out += char(Lead[following] | c >> 6 * following);
        while (following--) out += char(0x80 | (c >> 6 * following & 0x3F));
    }
    return out;
}

int32_t Utf16Length(std::string_view text) {
    int32_t length = 0;
    while (!text.empty()) length += TakeCharacter(text) < 0x10000 ? 1 : 2;
    return length;
}

// Works on bytes, so "é" in UTF-8 becomes "%C3%A9". The cast keeps the index from going negative
// where char is signed.
std::string PercentEncode(std::string_view text, bool (*plain)(char)) {
    static constexpr char Digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (char c : text)
        if (plain(c))
            encoded += c;
        else
            encoded.append({'%', Digits[uint8_t(c) >> 4], Digits[c & 15]});
    return encoded;
}

std::string ReplaceAll(std::string text, std::string_view part, std::string_view by) {
    // An empty part would match without moving `from` on, and the loop would never end.
    if (part.empty()) return text;
    std::string result;
    size_t from = 0;
    // Searches the original text only, so replacements aren't searched again: "aa" by "b" turns
    // "aaa" into "ba".
    for (size_t at; (at = text.find(part, from)) != text.npos; from = at + part.size())
        result.append(text, from, at - from).append(by);
    return from ? result.append(text, from) : text;
}

}  // namespace base
