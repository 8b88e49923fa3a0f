/*
 * Lays out a text as one quad for each UTF-16 unit. Prepare turns the text into measured letters,
 * BreakLines groups them into lines, CutOff may drop the lower ones, DrawLetters requests the
 * glyphs and PlaceQuads sets the corners. Text, letters and quads share one index, which is why
 * tags and line breaks keep entries, too. The preferred sizes use the same letters and lines but
 * stop before the quads, and their results are cached until Prepare has to start anew.
 */
#include "engine/TextGenerator.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/RichText.h"

namespace engine {

// Of letters, in pixels: a tag in a chat line must not blow up the font's picture.
static constexpr float MaxSize = 500;
// A text must fit the size that it asked for, whatever was computed with that size in between.
static constexpr float Slack = 0.01f;
// As a wrap width it is never exceeded, so lines end only at line breaks; it also equals itself,
// which the cache of sizes needs.
static constexpr float Endless = std::numeric_limits<float>::infinity();

static constexpr char16_t NoBreakSpace = 0xA0;

static bool IsWide(char16_t letter) {  // such as Chinese letters, and what takes two units
    return letter >= 0x2E80 && !(letter >= 0xFF61 && letter <= 0xFFDC);
}

// What the font doesn't list is a full square if it is wide, half a one otherwise. Whatever has no box of its
// own takes all the room that it moves the pen, so that blanks can be seen and touched, too.
static inline CharacterInfo Measure(const Font& font, char16_t letter) {
    const CharacterInfo* listed = font.Find(letter);
    if (!listed && letter == NoBreakSpace) listed = font.Find(u' ');
    CharacterInfo info;
    if (listed)
        info = *listed;
    else
        info.advance = IsWide(letter) ? font.fontSize : font.fontSize / 2;
    if (!(info.maxX > info.minX)) {
        info.minX = 0;
        info.maxX = info.advance;
    }
    if (!(info.maxY > info.minY)) {
        // One font size high, down from the ascent: with ascent 28 and size 32 it reaches from -4
        // to 28.
        info.minY = font.ascent - font.fontSize;
        info.maxY = font.ascent;
    }
    return info;
}

// ---- measuring letters --------------------------------------------------------------------------

uint16_t TextGenerator::AddLook(const Look& look) {
    // Letters hold the index in 16 bits. Once 65536 looks exist, further ones share the last
    // instead of wrapping round to the first.
    if (looks.size() > std::numeric_limits<uint16_t>::max()) return uint16_t(looks.size() - 1);
    looks.push_back(look);
    return uint16_t(looks.size() - 1);
}

void TextGenerator::AddLetters(std::u16string_view part, uint16_t look) {
    const Font& font = *preparedFor.font;
    const float scale = font.Scale(looks[look].size);
    // The second half of a surrogate pair is hidden, and the first is measured for both; this
    // keeps one entry for each unit.
    for (size_t i = 0; i < part.size(); ++i) {
        const char16_t letter = part[i];
        Letter added{.look = look};
        if (letter == u'\n')
            added.kind = Kind::LineBreak;
        else if ((letter & 0xFC00) == 0xDC00 && i > 0 && (part[i - 1] & 0xFC00) == 0xD800)
            added.kind = Kind::Hidden;
        else {
            added.advance = Measure(font, letter).advance * scale;
            if (letter == u' ') added.kind = Kind::Blank;
            if (letter == u'\t') added.kind = Kind::Tab;
        }
        letters.push_back(added);
    }
}

void TextGenerator::Prepare(std::u16string_view text, const TextGenerationSettings& settings) {
    // Only what changes the letters is compared. Extents, wrapping and line spacing may differ
    // without measuring the letters again.
    auto same = [&](auto... member) { return ((preparedFor.*member == settings.*member) && ...); };
    using S = TextGenerationSettings;
    const bool isKnown = text == preparedText && same(&S::font, &S::fontSize, &S::fontStyle, &S::scaleFactor,
                                                      &S::richText, &S::color);
    // Stored even if the letters are known, because Height and MeasureText read the line spacing
    // from here.
    preparedFor = settings;
    if (isKnown) return;
    preparedText = text;
    letters.clear();
    letters.reserve(text.size());
    looks.clear();
    sizes.clear();

    // With a scale factor of 2, size 40 becomes 80, and 400 is held at 500.
    auto pixels = [&](float size) { return std::clamp(size * settings.scaleFactor, 0.0f, MaxSize); };
    uint16_t look =
        AddLook({pixels(float(settings.fontSize)), settings.fontStyle, ToColor32(settings.color)});
    std::vector<RichTag> tags;
    if (settings.richText) FindRichTags(text, tags);
    std::vector<uint16_t> outer;  // the looks to go back to
    size_t at = 0;
    // Relies on tags in text order, with an opening one before each closing one; otherwise outer
    // would be empty at back().
    for (const RichTag& tag : tags) {
        AddLetters(text.substr(at, tag.first - at), look);
        letters.insert(letters.end(), tag.end - tag.first, {.look = look, .kind = Kind::Hidden});
        at = tag.end;
        if (tag.isClosing) {
            look = outer.back();
            outer.pop_back();
            continue;
        }
        outer.push_back(look);
        // Starts from the surrounding look, so that bold text inside a size tag keeps that size.
        Look changed = looks[look];
        auto add = [&](FontStyle style) {
            changed.style = FontStyle(int32_t(changed.style) | int32_t(style));
        };
        if (tag.kind == RichTag::Kind::Bold) add(FontStyle::Bold);
        if (tag.kind == RichTag::Kind::Italic) add(FontStyle::Italic);
        if (tag.kind == RichTag::Kind::Size) changed.size = pixels(tag.size);
        if (tag.kind == RichTag::Kind::Color) changed.color = tag.color;
        look = AddLook(changed);
    }
    AddLetters(text.substr(at), look);
}

// ---- lines --------------------------------------------------------------------------------------

TextGenerator::Line TextGenerator::MeasureLine(int32_t first, int32_t end) const {
    Line line{.startCharIdx = first};
    float pen = 0, size = 0;
    for (int32_t i = first; i < end; ++i) {
        const Letter& letter = letters[size_t(i)];
        if (letter.kind != Kind::Hidden) size = std::max(size, looks[letter.look].size);
        pen += letter.advance;
        // Trailing blanks don't widen the line: advances of 10, 10 and a blank of 5 give 20. A
        // blank between letters counts, since the pen has passed it.
        if (letter.kind == Kind::Letter) line.width = pen;
    }
    // Takes the look of the letter before, or of the very first one when the line starts at 0.
    // There must be at least one letter, which BreakLines checks.
    if (size == 0) size = looks[letters[size_t(std::max(first, 1) - 1)].look].size;  // nothing in it
    line.height = preparedFor.font->lineHeight * preparedFor.font->Scale(size);
    return line;
}

// A line that is too long goes on after its last blank, and without one before any letter. Blanks themselves
// always fit.
void TextGenerator::BreakLines(float width, std::vector<Line>& into) const {
    into.clear();
    if (letters.empty()) return;
    const auto count = int32_t(letters.size());
    int32_t first = 0, afterBlank = 0;
    float pen = 0;
    auto close = [&](int32_t end) {
        into.push_back(MeasureLine(first, end));
        first = afterBlank = end;
        pen = 0;
    };
    for (int32_t i = 0; i < count; ++i) {
        const Letter& letter = letters[size_t(i)];
        // The test for pen > 0 leaves at least one letter on a line, however narrow, so the loop
        // always gets on.
        if (letter.kind == Kind::Letter && pen > 0 && pen + letter.advance > width + Slack) {
            // With width 50 and every advance 10, "abc defg" overflows at e. The line ends after
            // the blank, at 4, and d is measured again on the next.
            const int32_t end = afterBlank > first ? afterBlank : i;
            close(end);
            i = end - 1;  // what stood after the blank is measured again, on the new line
            continue;
        }
        pen += letter.advance;
        // The break belongs to the line that it ends.
        if (letter.kind == Kind::LineBreak) close(i + 1);
        if (letter.kind == Kind::Blank || letter.kind == Kind::Tab) afterBlank = i + 1;
    }
    // A text that ends in a line break gets an empty last line here: "a" and a break make two
    // lines.
    close(count);
}

float TextGenerator::Height(const std::vector<Line>& of) const {
    float height = 0;
    // Spacing counts between lines, not after the last: two lines of 20 with spacing 1.5 are 30 +
    // 20 = 50 high.
    for (const Line& line : of) height += line.height * (&line == &of.back() ? 1 : preparedFor.lineSpacing);
    return height;
}

// Keeps the four latest results and drops the oldest. The reference holds until the next
// MeasureText or Prepare, which may change the vector. Lines go into measured, so that those
// already placed stay untouched.
const TextGenerator::Size& TextGenerator::MeasureText(float wrapWidth) {
    const float spacing = preparedFor.lineSpacing;
    for (const Size& known : sizes)
        if (known.wrapWidth == wrapWidth && known.lineSpacing == spacing) return known;
    if (sizes.size() == 4) sizes.erase(sizes.begin());
    BreakLines(wrapWidth, measured);
    float width = 0;
    for (const Line& line : measured) width = std::max(width, line.width);
    return sizes.emplace_back(Size{wrapWidth, spacing, width, Height(measured)});
}

float TextGenerator::GetPreferredWidth(std::u16string_view text, const TextGenerationSettings& settings) {
    if (!settings.font) return 0;
    Prepare(text, settings);
    return MeasureText(Endless).width;
}

static float WrapWidth(const TextGenerationSettings& settings) {
    // Extents are scaled like the letters, so that both are in pixels: 100 at a factor of 2 wraps
    // at 200.
    return settings.horizontalOverflow == HorizontalWrapMode::Wrap
               ? settings.generationExtents.x * settings.scaleFactor
               : Endless;
}

float TextGenerator::GetPreferredHeight(std::u16string_view text, const TextGenerationSettings& settings) {
    if (!settings.font) return 0;
    Prepare(text, settings);
    return MeasureText(WrapWidth(settings)).height;
}

// ---- the text in its place ----------------------------------------------------------------------

void TextGenerator::FitSize(std::u16string_view text, TextGenerationSettings& settings) {
    const Vector2 room = settings.generationExtents * settings.scaleFactor;
    // Halves the range between a size that is taken and one that is too large. From 10 to 20 it
    // starts with 10 and 21 and tries 15; if that fits, 18; if that doesn't, 16, and so on. The
    // smallest size is never tried, so it is the result even if the text overflows.
    int32_t fits = std::max(settings.resizeTextMinSize, 1);
    int32_t tooLarge = std::clamp(settings.resizeTextMaxSize, fits, int32_t(MaxSize)) + 1;
    while (tooLarge - fits > 1) {
        settings.fontSize = fits + (tooLarge - fits) / 2;
        Prepare(text, settings);
        const Size& size = MeasureText(WrapWidth(settings));
        const bool isFitting = size.width <= room.x + Slack && size.height <= room.y + Slack;
        (isFitting ? fits : tooLarge) = settings.fontSize;
    }
    settings.fontSize = fits;
}

// Leaves out the lines that reach below. The first one always stays: a box that is a little too low for its
// letters must not lose them.
void TextGenerator::CutOff(float height) {
    float top = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (i > 0 && top + lines[i].height > height + Slack) {
            // Only quads and lines shrink. The letters stay whole, since Prepare may reuse them
            // for the same text.
            quads.resize(size_t(lines[i].startCharIdx));
            lines.resize(i);
            return;
        }
        top += lines[i].height * preparedFor.lineSpacing;
    }
}

void TextGenerator::DrawLetters() const {
    const std::u16string_view text = preparedText;
    // Requests runs of neighbours with the same look, split at hidden letters. Going by the quads
    // leaves out the lines that were cut off.
    for (size_t first = 0, end = 0; first < quads.size(); first = end) {
        const Letter& letter = letters[first];
        if (letter.kind == Kind::Hidden) {
            ++end;
            continue;
        }
        while (end < quads.size() && letters[end].look == letter.look && letters[end].kind != Kind::Hidden)
            ++end;
        const Look& look = looks[letter.look];
        preparedFor.font->RequestCharacters(text.substr(first, end - first), int32_t(std::lround(look.size)),
                                            look.style);
    }
}

void TextGenerator::PlaceQuads(const TextGenerationSettings& settings) {
    const Font& font = *settings.font;
    const Vector2 room = settings.generationExtents * settings.scaleFactor;
    const int32_t anchor = std::clamp(int32_t(settings.textAnchor), 0, 8);
    // Anchors count row by row from the upper left: 5 is column 2, row 1, so right and halfway
    // down.
    const auto column = float(anchor % 3), row = float(anchor / 3);
    // Y grows upwards from the pivot. In a room 100 high with pivot 0.5, a text of 40 in the
    // middle row starts at 50 - 60 / 2 = 20 and ends at -20.
    float top = (1 - settings.pivot.y) * room.y - (room.y - Height(lines)) * row / 2;
    for (size_t at = 0; at < lines.size(); ++at) {
        const Line& line = lines[at];
        // The last line ends with the quads, which may be fewer than the letters after CutOff.
        const size_t end = at + 1 < lines.size() ? size_t(lines[at + 1].startCharIdx) : quads.size();
        float pen = (room.x - line.width) * column / 2 - settings.pivot.x * room.x;
        // Large and small letters of a line stand on the same height.
        const float feet = top - line.height * font.ascent / (font.lineHeight > 0 ? font.lineHeight : 1);
        for (size_t i = size_t(line.startCharIdx); i < end; ++i) {
            const Letter& letter = letters[i];
            Quad& quad = quads[i];
            if (letter.kind == Kind::Letter || letter.kind == Kind::Blank) {
                const CharacterInfo info = Measure(font, preparedText[i]);
                const Look& look = looks[letter.look];
                const float scale = font.Scale(look.size);
                quad = {pen + info.minX * scale,
                        feet + info.maxY * scale,
                        pen + info.maxX * scale,
                        feet + info.minY * scale,
                        info.uv,
                        look.color};
            } else {
                // Tabs, breaks and hidden letters get a quad without width, which still marks
                // where the pen stood.
                quad = {.left = pen, .top = feet, .right = pen, .bottom = feet};
            }
            pen += letter.advance;
        }
        top -= line.height * settings.lineSpacing;
    }
}

bool TextGenerator::Populate(std::u16string_view text, const TextGenerationSettings& asked) {
    // Cleared before the font is checked, so that a failed call leaves no earlier result behind.
    quads.clear();
    lines.clear();
    if (!asked.font) return false;
    TextGenerationSettings settings = asked;
    if (settings.resizeTextForBestFit) FitSize(text, settings);
    fontSizeUsed = settings.fontSize;
    // Needed after FitSize, too: the last size tried there may not be the one chosen.
    Prepare(text, settings);
    BreakLines(WrapWidth(settings), lines);
    quads.resize(letters.size());
    if (settings.verticalOverflow == VerticalWrapMode::Truncate)
        CutOff(settings.generationExtents.y * settings.scaleFactor);
    // Comes before PlaceQuads, which copies the texture coordinates that the font has by then.
    DrawLetters();
    PlaceQuads(settings);
    return true;
}

}  // namespace engine
