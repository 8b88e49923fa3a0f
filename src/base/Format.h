// Texts: positional templates, fixed decimals, and the way between UTF-8 and UTF-16.
#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace base {

// One value of a template: a number, a truth value, or a text that outlives the call.
class FormatArgument {
public:
    template <class T>
    FormatArgument(const T& v) : value(Widen(v)) {}

    void AppendTo(std::string& out, std::string_view layout) const;

private:
    using Value = std::variant<std::string_view, bool, int64_t, uint64_t, float, double>;

    template <class T>
    static Value Widen(const T& v) {
        if constexpr (std::same_as<T, bool> || std::floating_point<T>)
            return v;
        else if constexpr (std::same_as<T, char>)
            return std::string_view(&v, 1);
        else if constexpr (std::signed_integral<T>)
            return int64_t(v);
        else if constexpr (std::unsigned_integral<T>)
            return uint64_t(v);
        else if constexpr (std::is_pointer_v<T>)
            return v ? std::string_view(v) : std::string_view();
        else
            return std::string_view(v);
    }

    Value value;
};

std::string FormatValues(std::string_view pattern, std::span<const FormatArgument> values);

// "{0}" stands for the first value, "{0:0.00}" for a number with two decimals, "{{" and "}}" for a brace.
// Truth values print as True and False, a null text as nothing; a placeholder without a value stays as it is.
template <class... Values>
std::string Format(std::string_view pattern, const Values&... values) {
    if constexpr (sizeof...(Values) == 0) {
        return FormatValues(pattern, {});
    } else {
        const FormatArgument list[] = {FormatArgument(values)...};
        return FormatValues(pattern, list);
    }
}

// Halves go away from zero, judged on the number as it would be written out.
std::string FixedDecimals(float value, int decimals);
std::string FixedDecimals(double value, int decimals);

// With `by` in place of each `part` that the text had.
std::string ReplaceAll(std::string text, std::string_view part, std::string_view by = {});

// "%41" for each "A" that isn't `plain`.
std::string PercentEncode(std::string_view text, bool (*plain)(char));

// What is malformed on one side becomes U+FFFD on the other.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);

// Length of a UTF-8 text as scripts and peers count it: in UTF-16 units.
int32_t Utf16Length(std::string_view text);

// Of the character that begins there: 1, or 2 for a pair.
inline size_t UnitsAt(std::u16string_view text, size_t at) {
    return (text[at] & 0xFC00) == 0xD800 && at + 1 < text.size() ? 2 : 1;
}

}  // namespace base
