/*
 * Checks text building in three parts: positional templates, decimal rounding and conversion
 * between UTF-8 and UTF-16. The tables pair an input with its exact output, so they also fix what
 * happens to input that doesn't fit, such as an unmatched placeholder or a broken byte sequence.
 */
#include "base/Format.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace base;

namespace {

TEST(Format, FillsPositionalTemplates) {
    const char* missing = nullptr;
    std::string name = "a\0b{0}", empty;
    // Inserted text isn't scanned again, so an argument "{0}" stays as it is. Doubled braces
    // become single ones, a placeholder without an argument is left in place, and a null C string
    // prints nothing.
    const std::pair<std::string, std::string> cases[] = {
        {Format("[GameRoot] {0}, {1}", "x", 7), "[GameRoot] x, 7"},
        {Format("{1}{0}{1}", 1, 2), "212"},
        {Format("{0}", std::string("{0}")), "{0}"},
        {Format("{{{0}}} }} {{0}}", 5u), "{5} } {0}"},
        {Format("{0} {1}", true, false), "True False"},
        {Format("<{0}|{1}>", missing, empty), "<|>"},
        {Format("{0} {1} {2}", 0.1f, 1.0f, 0.1), "0.1 1 0.1"},
        {Format("{0}", 16777216.0f), "16777216"},
        {Format("{0} {1}", std::numeric_limits<int64_t>::min(), std::numeric_limits<uint64_t>::max()),
         "-9223372036854775808 18446744073709551615"},
        {Format("正在加载资源，请稍等【{0:0.0}%】", 70), "正在加载资源，请稍等【70.0%】"},
        {Format("{1:0.00}m{0:0}", 2.5f, 1.005f), "1.01m3"},
        {Format("{0}{1} {x} {", 'c'), "c{1} {x} {"},
        {Format("{0}"), "{0}"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

// Halves round away from zero, judged by the number's short decimal form and not by its exact
// binary value. 0.35f is stored as about 0.34999999, yet it gives 0.4 because it is written 0.35.
TEST(Format, RoundsDecimalsAsWritten) {
    struct {
        float value;
        int decimals;
        const char* expected;
    } cases[] = {{0.35f, 1, "0.4"},          {0.25f, 1, "0.3"},        {-0.25f, 1, "-0.3"},
                 {2.675f, 2, "2.68"},        {2.674f, 2, "2.67"},      {0.5f, 0, "1"},
                 {1.5f, 3, "1.500"},         {100000, 2, "100000.00"}, {9.96f, 1, "10.0"},
                 {16777216, 1, "16777216.0"}};
    for (auto& c : cases) EXPECT_EQ(FixedDecimals(c.value, c.decimals), c.expected);
    EXPECT_EQ(FixedDecimals(2.675, 2), "2.68");
    // The largest double has 309 digits before the point, so the point and one decimal make 311
    // characters.
    EXPECT_EQ(FixedDecimals(std::numeric_limits<double>::max(), 1).size(), 311u);
    EXPECT_EQ(FixedDecimals(std::numeric_limits<double>::denorm_min(), 2), "0.00");
    EXPECT_EQ(FixedDecimals(std::nan(""), 2), "nan");
}

TEST(Format, ConvertsBetweenUtf8AndUtf16) {
    const std::pair<std::string, std::u16string> valid[] = {{"", u""},
                                                            {"a\u007F", u"a\u007F"},
                                                            {"é\u07FF", u"é\u07FF"},
                                                            {"中\uFFFF", u"中\uFFFF"},
                                                            {"😀\U0010FFFF", u"😀\U0010FFFF"}};
    for (const auto& [utf8, utf16] : valid) {
        // The pairs sit on the edges of the one, two, three and four byte forms. A character above
        // U+FFFF takes two UTF-16 units, so Utf16Length gives 4 for the last pair.
        EXPECT_EQ(ToUtf16(utf8), utf16);
        EXPECT_EQ(ToUtf8(utf16), utf8);
        EXPECT_EQ(Utf16Length(utf8), int(utf16.size()));
    }
    // Stray, cut, overlong, surrogate and too large ones.
    const std::pair<std::string, size_t> malformed[] = {
        {"\x80", 1},         {"\xE4\xB8", 2},         {"\xC0\x80", 2}, {"\xE0\x80\x80", 3},
        {"\xED\xA0\x80", 3}, {"\xF4\x90\x80\x80", 4}, {"\xFF", 1}};
    for (const auto& [utf8, units] : malformed) {
        // Each bad byte becomes one U+FFFD, and the appended "a" shows that decoding picks up
        // again right after them.
        EXPECT_EQ(ToUtf16(utf8 + "a"), std::u16string(units, 0xFFFD) + u"a");
        EXPECT_EQ(Utf16Length(utf8), int(units));
    }
    // A low half without a high one before it, a high half followed by "a" and a high half at the
    // end are each replaced singly.
    EXPECT_EQ(ToUtf8(std::u16string{0xDE00, 0xD83D, u'a', 0xD83D}), "\uFFFD\uFFFDa\uFFFD");
}

}  // namespace
