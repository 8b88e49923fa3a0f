// Markup of chat lines and descriptions: emoji such as "[smile]", "<button><3>…</button>", "<line>…</line>"
// and
// "<flash>…</flash>". Turns it into the text to lay out, and remembers what its letters are.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/TextGenerator.h"

namespace EmojiTextSpace {

// One emoji of the table: where it is in the emoji texture, from 0 to 1.
struct EmojiInfo {
    enum Advanced : int32_t { Normal = 1, Big = 2, Long = 4, IgnoreScale = 8 };

    bool IsNormalEmoji() const { return advanced & Normal; }
    bool IsBigEmoji() const { return advanced & Big; }
    bool IsLongEmoji() const { return advanced & Long; }
    bool IsIgnoreScale() const { return advanced & IgnoreScale; }
    bool operator==(const EmojiInfo&) const = default;

    float x = 0, y = 0;            // lower left corner of its first cell
    float size_x = 0, size_y = 0;  // of a cell
    int32_t emojiCount = 0;        // cells of a long one, side by side
    int32_t advanced = 0;
};

struct EmojiTextSetting {
    int32_t fontSize = 0;
    float emojiScale = 1, bigEmojiScale = 1, longEmojiScale = 1;
    float workingRowWidth = 0;
    // For finding out where lines end. No long emoji runs over from one line to the next.
    engine::TextGenerator* textGenerator = nullptr;
    engine::TextGenerationSettings generationSettings;
};

// A place in a text is that of a UTF-16 unit in what ParseText returned, and so also that of the generator's
// quad.
class EmojiTextUtil {
public:
    static constexpr int32_t emojiLayer = 1, buttonLayer = 2, underLineLayer = 4, flashLayer = 8;
    static constexpr char16_t emojiChar = u'%';  // stands where an emoji is drawn, once for each of its cells
    static constexpr char16_t breakingSpace = u' ', noBreakingSpace = 0xA0;

    // A row each, after a header: columns parted by tabs. Throws at a row that doesn't fit; those before it
    // stay.
    static void BuildEmojiLookUp(std::string_view emojiContent);

    // A handle keeps what is known of one text's letters, up to its next parse.
    static int32_t AllocEmojiTextHandle();
    static void ReleaseEmojiTextHandle(int32_t id);

    // The content as it is without a table or a handle.
    static std::u16string ParseText(std::u16string_view content, const EmojiTextSetting& setting,
                                    int32_t handleID);

    static bool IsPlain(int32_t id, int32_t place);  // no emoji and in no tag of ours: all below say no
    static bool TryGetEmojiInfo(int32_t id, int32_t place, EmojiInfo& info);
    static bool TryGetButtonIndex(int32_t id, int32_t place, int32_t& buttonIndex);
    static bool TryGetUnderLineIndex(int32_t id, int32_t place, int32_t& lineIndex);
    static bool IsFlash(int32_t id, int32_t place);
    static bool HasEmoji(int32_t id);
    static std::vector<int32_t> GetEmojiIndex(int32_t id);  // the places of all emoji, rising
    // Its height is that of the plain letters.
    static std::u16string WithoutSizeTags(std::u16string_view text);
    static bool IsSameLine(const engine::TextGenerator& generator, int32_t a, int32_t b);
};

}  // namespace EmojiTextSpace
