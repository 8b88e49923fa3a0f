/*
 * Turns a JSON text into a tree of elements by recursive descent. The text becomes UTF-16 first,
 * and a single index, passed by reference, moves through it from reader to reader. ReadElement
 * chooses a reader by the first character; the object and array readers call it for their
 * contents, which is where the recursion comes from. The first error throws with its position, and
 * the part of the tree built so far is released with its shared pointers.
 */
#include "core/JsonConvert.h"

#include <charconv>

#include "base/Format.h"

namespace Json::Analysis {

// Nothing legitimate is that deep; the reader calls itself for each level.
static constexpr int MaxDepth = 512;

static constexpr char UnknownCharacter[] = "不能识别的字符“{0}”！";

// A text that is cut short ends here with an exception instead of a read past its end. The
// exception carries the text's length as its position.
static char16_t At(std::u16string_view text, size_t index) {
    if (index >= text.size()) throw JsonAnalysisException("未知的结尾！", text.size());
    return text[index];
}

// The message's {0} becomes the single UTF-16 unit at `index`, so `index` must not lie beyond the
// end of the text.
[[noreturn]] static void Refuse(std::string_view message, std::u16string_view text, size_t index) {
    throw JsonAnalysisException(base::Format(message, base::ToUtf8(text.substr(index, 1))), index);
}

static bool IsBlank(char16_t c) {
    // Wider than the four blanks of standard JSON: the no-break space and the ideographic space,
    // among others, are skipped too.
    return (c >= 0x09 && c <= 0x0D) || c == 0x20 || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
           c == 0x3000;
}
static bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }
static bool IsHex(char16_t c) { return IsDigit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

// ReadElement has already consumed the first letter, hence "rue" for true. What follows the word
// isn't looked at here: in [truex] the 'x' is refused by ReadSeparator.
static void ReadLetters(std::u16string_view text, size_t& index, std::string_view letters,
                        const char* error) {
    for (char letter : letters) {
        if (At(text, index) != char16_t(letter)) throw JsonAnalysisException(error, index);
        ++index;
    }
}

// After an element: true when another one may follow, false at the end of the object or array.
static bool ReadSeparator(std::u16string_view text, size_t& index, char16_t closing) {
    // Blanks aren't skipped here, so callers do that first. A text that ends inside an object or
    // array throws at this read.
    char16_t c = At(text, index);
    if (c != ',' && c != closing) Refuse(UnknownCharacter, text, index);
    ++index;
    return c == ',';
}

JsonElementPtr JsonConvert::AnalysisJson(std::string_view utf8) {
    const std::u16string text = base::ToUtf16(utf8);
    size_t index = 0;
    // An empty or blank text leaves the index at the end, and the read below then throws.
    ReadToNonBlankIndex(text, index);
    // Any other character stands for the opening brace.
    return At(text, index++) == '[' ? AnalysisJsonArray(text, index, 1) : AnalysisJsonObject(text, index, 1);
}

void JsonConvert::ReadToNonBlankIndex(Text text, size_t& index) {
    while (index < text.size() && IsBlank(text[index])) ++index;
}

JsonElementPtr JsonConvert::AnalysisJsonObject(Text text, size_t& index, int depth) {
    auto object = std::make_shared<JsonObject>();
    ReadToNonBlankIndex(text, index);
    // The closing brace is accepted only here, before the first member. After a comma a quote must
    // follow, so {"a":1,} is refused although [1,] is read.
    if (At(text, index) == '}') {
        ++index;
        return object;
    }
    do {
        ReadToNonBlankIndex(text, index);
        if (At(text, index) != '"') Refuse("不能识别的字符“{0}”！应为“\"”", text, index);
        std::string key = ReadString(text, ++index);
        // Checked before Add, which would throw std::invalid_argument without a position. The
        // index already stands after the key's closing quote.
        if (object->ContainsKey(key)) throw JsonAnalysisException("已经添加键值：“" + key + "”", index);
        ReadToNonBlankIndex(text, index);
        if (At(text, index) != ':') Refuse(UnknownCharacter, text, index);
        ReadToNonBlankIndex(text, ++index);
        object->Add(std::move(key), ReadElement(text, index, depth));
        ReadToNonBlankIndex(text, index);
    } while (ReadSeparator(text, index, '}'));
    return object;
}

JsonElementPtr JsonConvert::AnalysisJsonArray(Text text, size_t& index, int depth) {
    auto array = std::make_shared<JsonArray>();
    do {
        ReadToNonBlankIndex(text, index);
        if (At(text, index) == ']') {  // also after a comma
            ++index;
            break;
        }
        array->Add(ReadElement(text, index, depth));
        ReadToNonBlankIndex(text, index);
    } while (ReadSeparator(text, index, ']'));
    return array;
}

JsonElementPtr JsonConvert::ReadElement(Text text, size_t& index, int depth) {
    const char16_t first = At(text, index++);
    // The outermost container has depth 1, so 512 levels are read and the opening of the 513th
    // throws.
    if ((first == '[' || first == '{') && depth >= MaxDepth)
        throw JsonAnalysisException("嵌套层数过多！", index - 1);
    switch (first) {
        case '"':
            return std::make_shared<JsonString>(ReadString(text, index));
        case '[':
            return AnalysisJsonArray(text, index, depth + 1);
        case '{':
            return AnalysisJsonObject(text, index, depth + 1);
        case 't':
            return ReadJsonTrue(text, index);
        case 'f':
            return ReadJsonFalse(text, index);
        case 'n':
            return ReadJsonNull(text, index);
        default:
            break;
    }
    if (first == '-' || IsDigit(first)) return ReadJsonNumber(text, index);
    // The index has already passed the character, so the message and the position need the one
    // before it.
    Refuse("未知Element“{0}”应该为【[、{{、\"、true、false、null】", text, index - 1);
}

std::string JsonConvert::ReadString(Text text, size_t& index) {
    const size_t start = index;
    // Looks for the closing quote and checks escapes on the way without changing them. The loop's
    // own step passes the last character of an escape.
    for (char16_t c; (c = At(text, index)) != '"'; ++index) {
        if (c == '\n' || c == '\r')
            throw JsonAnalysisException("传入的JSON字符串内容中不允许有换行！", index);
        if (c != '\\') continue;
        if (index + 1 == text.size()) throw JsonAnalysisException("未知的结尾！", index);
        if (text[++index] != 'u') continue;
        for (int digit = 0; digit < 4; ++digit)
            if (!IsHex(At(text, ++index))) throw JsonAnalysisException("不是有效的Unicode字符！", index);
    }
    // The length is taken before the increment, which leaves out the closing quote and then steps
    // over it.
    return base::ToUtf8(text.substr(start, index++ - start));
}

JsonElementPtr JsonConvert::ReadJsonNumber(Text text, size_t& index) {
    // Goes back to the sign or digit that ReadElement consumed.
    const size_t start = index - 1;
    while (index < text.size() && (IsDigit(text[index]) || text[index] == '.')) ++index;
    const std::string digits = base::ToUtf8(text.substr(start, index - start));
    double value = 0;
    auto [stop, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    // The loop above gathers digits and points in any arrangement, and this check sorts them out.
    // For "1.2.3" from_chars stops after "1.2", short of the end; a lone "-" or a value out of
    // double's range gives an error code.
    if (error != std::errc() || stop != digits.data() + digits.size())
        throw JsonAnalysisException("不能识别的数字类型！", index);
    return std::make_shared<JsonNumber>(value);
}

JsonElementPtr JsonConvert::ReadJsonTrue(Text text, size_t& index) {
    ReadLetters(text, index, "rue", "读取布尔值出错！");
    return std::make_shared<JsonBoolean>(true);
}
JsonElementPtr JsonConvert::ReadJsonFalse(Text text, size_t& index) {
    ReadLetters(text, index, "alse", "读取布尔值出错！");
    return std::make_shared<JsonBoolean>(false);
}
JsonElementPtr JsonConvert::ReadJsonNull(Text text, size_t& index) {
    ReadLetters(text, index, "ull", "读取null出错！");
    return std::make_shared<JsonNull>();
}

}  // namespace Json::Analysis
