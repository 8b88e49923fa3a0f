/*
 * Finds formatting tags in one pass over the text. FindRichTags cuts out what stands between
 * brackets, ReadTag checks the name and whether a value belongs there, and ReadValue reads the
 * size or color. Opening tags wait on a stack until their closing tag comes; those that lose their
 * partner are marked as empty and removed at the end.
 */
#include "engine/RichText.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>
#include <string>

#include "base/Format.h"

namespace engine {

namespace {

struct Name {
    std::u16string_view name;
    bool hasValue;
};
// ReadTag turns the index in this table into a RichTag::Kind, so both must keep the same order.
constexpr Name names[] = {
    {u"b", false}, {u"i", false}, {u"size", true}, {u"color", true}, {u"material", true}};

struct NamedColor {
    std::string_view name;
    uint32_t rgba;
};
constexpr NamedColor namedColors[] = {
    {"aqua", 0x00ffffff},   {"black", 0x000000ff},     {"blue", 0x0000ffff},    {"brown", 0xa52a2aff},
    {"cyan", 0x00ffffff},   {"darkblue", 0x0000a0ff},  {"fuchsia", 0xff00ffff}, {"green", 0x008000ff},
    {"grey", 0x808080ff},   {"lightblue", 0xadd8e6ff}, {"lime", 0x00ff00ff},    {"magenta", 0xff00ffff},
    {"maroon", 0x800000ff}, {"navy", 0x000080ff},      {"olive", 0x808000ff},   {"orange", 0xffa500ff},
    {"purple", 0x800080ff}, {"red", 0xff0000ff},       {"silver", 0xc0c0c0ff},  {"teal", 0x008080ff},
    {"white", 0xffffffff},  {"yellow", 0xffff00ff}};

}  // namespace

template <class T>
static std::optional<T> ReadNumber(std::string_view digits, int base) {
    T value = 0;
    const char* end = digits.data() + digits.size();
    const auto read = std::from_chars(digits.data(), end, value, base);
    // The number must fill the whole text: "20px" and an empty text are both refused.
    if (read.ec != std::errc() || read.ptr != end) return std::nullopt;
    return value;
}

static std::optional<Color32> ReadColor(std::string_view value) {
    std::optional<uint32_t> rgba;
    if (value.starts_with('#')) {
        std::string digits(value.substr(1));
        // Each step doubles the digit at i and moves past the pair: "f80" becomes "ff80", "ff880",
        // then "ff8800". With no alpha given, "ff" is added afterwards, so the color is opaque.
        if (digits.size() == 3 || digits.size() == 4)  // one digit a channel
            for (size_t i = 0; i < digits.size(); i += 2) digits.insert(i, 1, digits[i]);
        if (digits.size() == 6) digits += "ff";
        if (digits.size() == 8) rgba = ReadNumber<uint32_t>(digits, 16);
    } else if (const auto* named = std::ranges::find(namedColors, value, &NamedColor::name);
               named != std::end(namedColors)) {
        rgba = named->rgba;
    }
    if (!rgba) return std::nullopt;
    auto channel = [&](int shift) { return uint8_t(*rgba >> shift); };
    return Color32{channel(24), channel(16), channel(8), channel(0)};
}

static bool ReadValue(RichTag& tag, std::u16string_view text) {
    std::string value = base::ToUtf8(text);
    // A single quotation mark is both front and back, so the size is checked first to leave it as
    // it is.
    if (value.size() > 1 && value.front() == '"' && value.back() == '"')
        value = value.substr(1, value.size() - 2);
    if (tag.kind == RichTag::Kind::Size) {
        const auto size = ReadNumber<int32_t>(value, 10);
        tag.size = float(size.value_or(0));
        return size && *size >= 0;
    }
    if (tag.kind == RichTag::Kind::Color) {
        const auto color = ReadColor(value);
        tag.color = color.value_or(Color32());
        return color.has_value();
    }
    return true;
}

// `inside`: what stands between the brackets.
static std::optional<RichTag> ReadTag(std::u16string_view inside) {
    RichTag tag;
    tag.isClosing = inside.starts_with(u'/');
    if (tag.isClosing) inside.remove_prefix(1);
    const size_t equals = inside.find(u'=');
    const bool hasValue = equals != inside.npos;
    const auto* name = std::ranges::find(names, inside.substr(0, equals), &Name::name);
    // Refuses <size> and <b=1>, and also </size=20>, as a closing tag takes no value.
    if (name == std::end(names) || hasValue != (name->hasValue && !tag.isClosing)) return std::nullopt;
    tag.kind = RichTag::Kind(name - names);
    if (hasValue && !ReadValue(tag, inside.substr(equals + 1))) return std::nullopt;
    return tag;
}

void FindRichTags(std::u16string_view text, std::vector<RichTag>& tags) {
    tags.clear();
    std::vector<size_t> open;                                       // their places among `tags`
    std::array<size_t, size_t(RichTag::Kind::Count)> openCounts{};  // of each kind
    // Tags are emptied, not erased, during the pass, because `open` holds indices into `tags` that
    // erasing would shift. A real tag has at least its two brackets and a name, so first equals
    // end for dropped ones alone.
    auto drop = [](RichTag& tag) { tag.end = tag.first; };
    size_t bracket = text.npos;
    for (size_t i = text.find(u'<'); i < text.size(); ++i) {
        // A later '<' replaces an earlier one, so in "1 < 2 <b>" the tag starts at the second
        // bracket.
        if (text[i] == u'<') bracket = i;
        if (text[i] != u'>' || bracket == text.npos) continue;
        auto tag = ReadTag(text.substr(bracket + 1, i - bracket - 1));
        if (tag) {
            tag->first = bracket;
            tag->end = i + 1;
            size_t& count = openCounts[size_t(tag->kind)];
            if (!tag->isClosing) {
                ++count;
                open.push_back(tags.size());
                tags.push_back(*tag);
            } else if (count > 0) {
                // What was opened inside and not closed by now has no partner.
                for (; tags[open.back()].kind != tag->kind; open.pop_back()) {
                    // In <b><i></b></i> the closing b drops the i, whose count falls to 0, so the
                    // </i> after it is ordinary text. The count checked above ensures that an
                    // opening tag of the wanted kind is on the stack, which ends this loop before
                    // the stack runs empty.
                    --openCounts[size_t(tags[open.back()].kind)];
                    drop(tags[open.back()]);
                }
                open.pop_back();
                --count;
                tags.push_back(*tag);
            }
        }
        bracket = text.npos;
    }
    for (size_t left : open) drop(tags[left]);
    std::erase_if(tags, [](const RichTag& tag) { return tag.end == tag.first; });
}

}  // namespace engine
