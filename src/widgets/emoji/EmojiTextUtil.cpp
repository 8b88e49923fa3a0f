/*
 * Parses marked-up text into the string the generator lays out and keeps, for each handle, what
 * its letters are. ParseText fills the handle: chars leads from a place in the string to a
 * CharInfo, and that to an entry of emojis. The queries take the same way, so a place is good only
 * for the string of the handle's last parse. BuildEmojiLookUp has to come before the first parse,
 * or the markup comes back as it stands. Table and handles are shared by all texts.
 */
#include "widgets/emoji/EmojiTextUtil.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <deque>
#include <map>
#include <optional>
#include <stdexcept>

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/Log.h"

namespace EmojiTextSpace {

using Util = EmojiTextUtil;

namespace {

// Shared by all letters of one piece of text that Parser::Append adds, so a long run in a link
// costs a single one.
struct CharInfo {
    int32_t customLayer = 0;
    int32_t buttonIndex = -1, lineIndex = -1;
    int32_t emoji = -1;  // its place among the handle's
};

struct EmojiTextHandle {
    void Clear() {
        chars.clear();
        // Plain letters hold 0 in chars, so place 0 has to exist before anything is appended.
        // isUsed stays, as a parse doesn't free the handle.
        infos.assign(1, {});
        emojis.clear();
    }

    std::vector<int32_t> chars;   // of each unit of the text: the place of its info
    std::vector<CharInfo> infos;  // the first one is that of plain letters
    std::vector<EmojiInfo> emojis;
    bool isUsed = false;
};

struct CustomLabel {
    std::u16string_view name;
    int32_t layer;
};
// A label's place in this list is also that of its count in openCounts.
constexpr CustomLabel customLabel[] = {
    {u"button", Util::buttonLayer}, {u"line", Util::underLineLayer}, {u"flash", Util::flashLayer}};

using Table = std::map<std::u16string, EmojiInfo, std::less<>>;

}  // namespace

static std::optional<Table> emojiLookup;  // none before the first table came; outlives a restart
// An id is the index in here, so entries are reused and not erased; growth at the end leaves
// references to the others valid.
static std::deque<EmojiTextHandle> handleList;

// ---- the table ----------------------------------------------------------------------------------

static std::string_view TakeUntil(std::string_view& text, char end) {
    const std::string_view part = text.substr(0, text.find(end));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return part;
}

template <class T>
static std::optional<T> ReadNumber(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(blanks) + 1);
    // from_chars takes neither leading blanks nor a plus sign, so both go first; "+-5" keeps its
    // plus and is refused.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    T value = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), value);
    // The number has to fill the text: "12a" is refused, and so is an empty column.
    if (read.ec != std::errc() || read.ptr != text.data() + text.size()) return std::nullopt;
    return value;
}

template <class T>
static void TakeNumber(std::string_view& row, T& value) {
    const std::string_view column = TakeUntil(row, '\t');
    const auto number = ReadNumber<T>(column);
    if (!number) throw std::runtime_error(base::Format("emoji table: \"{0}\" is no number", column));
    value = *number;
}

void Util::BuildEmojiLookUp(std::string_view emojiContent) {
    static constexpr int32_t MaxEmojiCount = 1024;
    emojiLookup.emplace();
    TakeUntil(emojiContent, '\n');
    while (!emojiContent.empty()) {
        std::string_view row = TakeUntil(emojiContent, '\n');
        if (row.empty() || row == "\r") continue;
        TakeUntil(row, '\t');
        const std::string_view name = TakeUntil(row, '\t');
        EmojiInfo info;
        TakeNumber(row, info.emojiCount);
        for (float* number : {&info.x, &info.y, &info.size_x, &info.size_y}) TakeNumber(row, *number);
        TakeNumber(row, info.advanced);
        // A count of 0 becomes 1, as a long emoji needs a cell to stand in the text; the upper
        // bound limits how many units one name can add.
        info.emojiCount = std::clamp(info.emojiCount, 1, MaxEmojiCount);
        if (!emojiLookup->emplace(base::ToUtf16(name), info).second)
            throw std::runtime_error(base::Format("emoji table: \"{0}\" comes twice", name));
    }
}

// ---- handles ------------------------------------------------------------------------------------

static EmojiTextHandle* Find(int32_t id) {
    return id >= 0 && size_t(id) < handleList.size() ? &handleList[size_t(id)] : nullptr;
}
static const CharInfo& InfoAt(int32_t id, int32_t place) {
    // Unknown ids and places get this default, so the queries answer no instead of reading past
    // the end.
    static constexpr CharInfo none;
    const EmojiTextHandle* handle = Find(id);
    return handle && place >= 0 && size_t(place) < handle->chars.size()
               ? handle->infos[size_t(handle->chars[size_t(place)])]
               : none;
}

int32_t Util::AllocEmojiTextHandle() {
    // The lowest free one is taken: after 0, 1 and 2, releasing 1 makes the next call return 1.
    auto free = std::ranges::find(handleList, false, &EmojiTextHandle::isUsed);
    if (free == handleList.end()) free = handleList.emplace(free);
    free->isUsed = true;
    return int32_t(free - handleList.begin());
}

void Util::ReleaseEmojiTextHandle(int32_t id) {
    if (EmojiTextHandle* handle = Find(id))
        *handle = {};
    else
        engine::LogError(base::Format("ReleaseEmojiTextHandle out of list Index:{0} ListCount:{1}", id,
                                      handleList.size()));
}

bool Util::IsPlain(int32_t id, int32_t place) { return !InfoAt(id, place).customLayer; }
bool Util::TryGetEmojiInfo(int32_t id, int32_t place, EmojiInfo& info) {
    const int32_t emoji = InfoAt(id, place).emoji;
    info = emoji >= 0 ? Find(id)->emojis[size_t(emoji)] : EmojiInfo();
    return emoji >= 0;
}
bool Util::TryGetButtonIndex(int32_t id, int32_t place, int32_t& buttonIndex) {
    const CharInfo& info = InfoAt(id, place);
    // Can be -1 with the answer yes: a link with no number behind its tag.
    buttonIndex = info.buttonIndex;
    return info.customLayer & buttonLayer;
}
bool Util::TryGetUnderLineIndex(int32_t id, int32_t place, int32_t& lineIndex) {
    const CharInfo& info = InfoAt(id, place);
    lineIndex = info.lineIndex;
    return info.customLayer & underLineLayer;
}
bool Util::IsFlash(int32_t id, int32_t place) { return InfoAt(id, place).customLayer & flashLayer; }
bool Util::HasEmoji(int32_t id) { return Find(id) && !Find(id)->emojis.empty(); }

// Lists each cell: a long emoji of 3 at place 5 gives 5, 6 and 7.
std::vector<int32_t> Util::GetEmojiIndex(int32_t id) {
    std::vector<int32_t> places;
    if (const EmojiTextHandle* handle = Find(id))
        for (size_t i = 0; i < handle->chars.size(); ++i)
            if (InfoAt(id, int32_t(i)).emoji >= 0) places.push_back(int32_t(i));
    return places;
}

std::u16string Util::WithoutSizeTags(std::u16string_view text) {
    static constexpr std::u16string_view opening = u"<size=", closing = u"</size>", digits = u"0123456789";
    std::u16string rest;
    rest.reserve(text.size());
    while (!text.empty()) {
        size_t tag = 0;  // its length
        if (text.starts_with(closing))
            tag = closing.size();
        else if (text.starts_with(opening)) {
            // Only digits up to the ">" make a tag: "<size=24>" goes, "<size=>" and "<size=2x>"
            // stay.
            const size_t end = text.find_first_not_of(digits, opening.size());
            if (end != text.npos && end > opening.size() && text[end] == u'>') tag = end + 1;
        }
        if (tag == 0) rest += text.front();
        text.remove_prefix(std::max<size_t>(tag, 1));
    }
    return rest;
}

// Compares the first line that starts beyond each place: with starts 0, 10 and 20, places 4 and 9
// both find 10, place 10 finds 20. The lines have to be sorted by start.
bool Util::IsSameLine(const engine::TextGenerator& generator, int32_t a, int32_t b) {
    auto lineOf = [&](int32_t place) {
        return std::ranges::upper_bound(generator.Lines(), place, {},
                                        &engine::TextGenerator::Line::startCharIdx);
    };
    return lineOf(a) == lineOf(b);
}

// ---- the parser ---------------------------------------------------------------------------------

namespace {

class Parser {
public:
    Parser(std::u16string_view c, const EmojiTextSetting& s, EmojiTextHandle& h)
        : content(c), setting(s), handle(h) {}

    std::u16string Run() {
        output.reserve(content.size());
        while (at < content.size()) {
            const size_t start = at;
            while (at < content.size() && content[at] != u'<' && content[at] != u'[') ++at;
            Append(content.substr(start, at - start));
            if (at < content.size()) Bracket(content[at]);
        }
        // Comes last, as the layout it asks for needs the whole text.
        BreakBeforeLongEmojis();
        return std::move(output);
    }

private:
    // What shows goes through here, tags for the generator too, so chars grows in step with output
    // and a place means the same in both. One space replaces another of one unit, so the places
    // hold.
    void Append(std::u16string_view text, int32_t emoji = -1) {
        CharInfo info{.customLayer = layerMask, .emoji = emoji};
        if (layerMask & Util::buttonLayer) info.buttonIndex = curButtonIndex;
        if (layerMask & Util::underLineLayer) info.lineIndex = curUnderLineIndex;
        output += text;
        std::replace(output.end() - ptrdiff_t(text.size()), output.end(), Util::breakingSpace,
                     Util::noBreakingSpace);
        if (layerMask) handle.infos.push_back(info);
        handle.chars.resize(output.size(), layerMask ? int32_t(handle.infos.size()) - 1 : 0);
    }

    // What the next bracket interrupts, or the text's end, is no tag and shows as it stands.
    void Bracket(char16_t opening) {
        // Searching for the next opening too lets "a < b [smile]" keep "< b " as text and still
        // find the emoji.
        const size_t end = content.find_first_of(opening == u'<' ? u"<[>" : u"<[]", at + 1);
        const bool isClosed = end != content.npos && content[end] != u'<' && content[end] != u'[';
        const std::u16string_view whole = content.substr(at, end - at + (isClosed ? 1 : 0));
        at += whole.size();
        if (!isClosed) return Append(whole);
        const std::u16string_view inside = whole.substr(1, whole.size() - 2);
        opening == u'<' ? Tag(whole, inside) : Emoji(whole, inside);
    }

    // Tags that aren't ours are the generator's.
    void Tag(std::u16string_view whole, std::u16string_view name) {
        const bool isClosing = name.starts_with(u'/');
        const auto* label =
            std::ranges::find(customLabel, name.substr(isClosing ? 1 : 0), &CustomLabel::name);
        if (label == std::end(customLabel)) return Append(whole);
        // Tags inside their own kind need as many ends, also such as come too early.
        int32_t& openCount = openCounts[label - customLabel];
        // An early end takes the count to -1, and the next opening tag only brings it back to 0:
        // the layer stays off.
        openCount += isClosing ? -1 : 1;
        layerMask = openCount > 0 ? layerMask | label->layer : layerMask & ~label->layer;
        if (label->layer == Util::buttonLayer) curButtonIndex = isClosing ? -1 : TakeButtonIndex();
        // Each opening tag gets a number of its own, so two underlined pieces side by side get two
        // lines.
        if (label->layer == Util::underLineLayer && !isClosing) ++curUnderLineIndex;
    }

    // The "<3>" behind "<button>"; anything else there stays.
    int32_t TakeButtonIndex() {
        const size_t end = content.find(u'>', at);
        if (end == content.npos || content[at] != u'<') return -1;
        const auto index = ReadNumber<int32_t>(base::ToUtf8(content.substr(at + 1, end - at - 1)));
        // `at` moves on only past a number; otherwise the bracket is parsed as usual and the
        // link's index is -1.
        if (index) at = end + 1;
        return index.value_or(-1);
    }

    void Emoji(std::u16string_view whole, std::u16string_view name) {
        if (name.starts_with(u'!')) {  // "[!smile]" shows "[smile]"
            Append(u"[");
            Append(name.substr(1));
            return Append(u"]");
        }
        const auto found = emojiLookup->find(name);
        if (found == emojiLookup->end()) return Append(whole);
        const EmojiInfo& info = found->second;
        const int32_t outerMask = layerMask;
        // The emoji and its size tags lose the underline but keep the other layers, so an emoji
        // inside a link still belongs to it.
        layerMask &= ~Util::underLineLayer;
        const int32_t size = EmojiSize(info);
        if (size >= 0) Append(base::ToUtf16(base::Format("<size={0}>", size)));
        layerMask |= Util::emojiLayer;
        // Noted behind the size tag, at the first cell: a "<size=32>" put at 5 has it at 14.
        if (info.IsLongEmoji()) longEmojis.push_back({output.size(), info.emojiCount});
        handle.emojis.push_back(info);
        const std::u16string cells(size_t(info.IsLongEmoji() ? info.emojiCount : 1), Util::emojiChar);
        Append(cells, int32_t(handle.emojis.size()) - 1);
        layerMask &= ~Util::emojiLayer;
        if (size >= 0) Append(u"</size>");
        layerMask = outerMask;
    }

    // -1: that of the text around it.
    int32_t EmojiSize(const EmojiInfo& info) const {
        // Without rich text the generator would show the size tag as letters.
        if (info.IsIgnoreScale() || !setting.generationSettings.richText) return -1;
        const std::pair<bool, float> scales[] = {{info.IsNormalEmoji(), setting.emojiScale},
                                                 {info.IsBigEmoji(), setting.bigEmojiScale},
                                                 {info.IsLongEmoji(), setting.longEmojiScale}};
        // The first kind that applies and has a scale other than 1 decides: 1.5 at font size 21
        // gives 31.
        for (const auto& [isMeant, scale] : scales)
            if (isMeant && scale != 1) return base::TruncToInt(std::floor(scale * float(setting.fontSize)));
        return -1;
    }

    void BreakBeforeLongEmojis() {
        if (longEmojis.empty() || !setting.textGenerator) return;
        engine::TextGenerator& generator = *setting.textGenerator;
        engine::TextGenerationSettings settings = setting.generationSettings;
        settings.generationExtents = {setting.workingRowWidth, 99999};
        generator.Populate(output, settings);
        size_t inserted = 0;
        for (const auto& [first, count] : longEmojis) {
            // Places were noted without the breaks: after one break an emoji noted at 20 stands at
            // 21.
            const size_t place = first + inserted;
            if (Util::IsSameLine(generator, int32_t(place), int32_t(place) + count - 1)) continue;
            output.insert(place, 1, u'\n');
            // chars has to shift with the text; the break itself is plain.
            handle.chars.insert(handle.chars.begin() + ptrdiff_t(place), 0);
            ++inserted;
            // The break moves what comes after it, so the next check needs a new layout.
            generator.Populate(output, settings);
        }
    }

    struct LongEmoji {
        size_t first;
        int32_t count;
    };

    const std::u16string_view content;
    const EmojiTextSetting& setting;
    EmojiTextHandle& handle;
    size_t at = 0;
    std::u16string output;
    int32_t layerMask = 0, openCounts[std::size(customLabel)] = {};
    int32_t curButtonIndex = -1, curUnderLineIndex = -1;
    std::vector<LongEmoji> longEmojis;
};

}  // namespace

std::u16string Util::ParseText(std::u16string_view content, const EmojiTextSetting& setting,
                               int32_t handleID) {
    EmojiTextHandle* handle = Find(handleID);
    if (!handle) return std::u16string(content);
    // Comes before the next return, or the handle would still describe the letters of its last
    // text.
    handle->Clear();
    if (!emojiLookup || content.empty()) return std::u16string(content);
    return Parser(content, setting, *handle).Run();
}

}  // namespace EmojiTextSpace
