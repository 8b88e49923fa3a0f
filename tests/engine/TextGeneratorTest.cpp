// Texts in a font whose measures are known, so that every place is exact.
#include "engine/TextGenerator.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include "base/Format.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"

using namespace engine;

namespace {

// Each test gets a fresh fixture, so what one test changes in the settings never reaches the next.
// The box is 100 by 100 with its lower left corner at the origin and y rising, so a text at the
// top starts at y = 100.
class TextGenerators : public testing::Test {
protected:
    // At size 10: "i" 2 wide, "a" 6, other letters 5, Chinese ones 10; lines are 12 high.
    TextGenerators() {
        // "a" is listed with a box and a place in the picture, "i" with its advance alone, so the
        // tests meet both kinds. Letters missing here still get laid out.
        settings.font = Cast<Font>(ReadAsset(nlohmann::json::parse(R"({"type": "Engine.Font",
            "fontSize": 10, "ascent": 9, "lineHeight": 12, "characters": [
                {"index": 97, "advance": 6, "minX": 1, "maxX": 5, "minY": -1, "maxY": 7, "uv": [0.5, 0, 0.5, 1]},
                {"index": 105, "advance": 2}]})"),
                                             ResolvePackaged));
        // This is the size that the font's table is written for, so its measures hold unchanged;
        // at size 20 they double.
        settings.fontSize = 10;
        settings.generationExtents = {100, 100};
    }

    // The text of each line.
    std::vector<std::string> Lines(const std::u16string& text) {
        // Lines() and CharacterCountVisible() tell of the text populated last, so this has to come
        // first.
        generator.Populate(text, settings);
        std::vector<std::string> found;
        // A line knows only where it starts, so it ends where the next one starts, and the last
        // ends at the visible count. "aaa aaa" in 30 starts lines at 0 and 4 with 7 visible, which
        // gives [0, 4) and [4, 7). Text that was cut off is in no line.
        for (size_t i = 0; i < generator.Lines().size(); ++i) {
            const auto first = size_t(generator.Lines()[i].startCharIdx);
            const size_t end = i + 1 < generator.Lines().size()
                                   ? size_t(generator.Lines()[i + 1].startCharIdx)
                                   : size_t(generator.CharacterCountVisible());
            found.push_back(base::ToUtf8(text.substr(first, end - first)));
        }
        return found;
    }
    // What can be seen of the text.
    std::string Shown(const std::u16string& text) {
        generator.Populate(text, settings);
        // There is one quad for each UTF-16 unit, hidden ones included, so the loop needs the
        // whole text laid out for its indices to match.
        EXPECT_EQ(generator.CharacterCountVisible(), int32_t(text.size()));
        std::u16string shown;
        for (size_t i = 0; i < text.size(); ++i)
            if (generator.Quads()[i].IsVisible()) shown += text[i];
        return base::ToUtf8(shown);
    }

    // Declared first, so the engine is there before the font is read in the constructor and
    // outlives the settings and the generator.
    Engine engine{{std::filesystem::temp_directory_path(), std::filesystem::temp_directory_path()}};
    TextGenerationSettings settings;
    TextGenerator generator;
};

using Texts = std::vector<std::string>;

TEST_F(TextGenerators, LinesBreakAfterBlanksAndElseAnywhere) {
    settings.generationExtents.x = 30;
    // "aaa aaa" needs 18 + 5 + 18 = 41, so it breaks after the blank. A no-break space is no place
    // to break, so that line fills up to 18 + 5 + 6 = 29. Three Chinese letters or five "a" take
    // exactly 30 and still fit. Tags have no width, and a surrogate pair stays together. A newline
    // at the end opens one more, empty line, while an empty text has none.
    const std::pair<std::u16string, Texts> cases[] = {{u"aaa aaa", {"aaa ", "aaa"}},
                                                      {u"aaa\u00A0aaa", {"aaa\u00A0a", "aa"}},
                                                      {u"中文中文", {"中文中", "文"}},
                                                      {u"aa        ", {"aa        "}},  // blanks always fit
                                                      {u"aa aaaaaaaaa", {"aa ", "aaaaa", "aaaa"}},
                                                      {u"a\n\na\n", {"a\n", "\n", "a\n", ""}},
                                                      {u"aaaa😀a", {"aaaa", "😀a"}},
                                                      {u"aaaa<b>aaa</b>", {"aaaa<b>a", "aa</b>"}},
                                                      {u"", {}}};
    for (const auto& [text, lines] : cases) EXPECT_EQ(Lines(text), lines);
    // With overflow the 41 wide text stays on one line in a box of 30.
    settings.horizontalOverflow = HorizontalWrapMode::Overflow;
    EXPECT_EQ(Lines(u"aaa aaa"), Texts{"aaa aaa"});
}

TEST_F(TextGenerators, TagsShowOnlyWhenTheyMeanNothing) {
    // A tag works only with its closing partner and a value that can be read; otherwise it stays
    // as plain text. Where two pairs cross, the one closed first wins and the other is shown. A
    // lone "<" doesn't spoil the tag after it. Newlines and tabs have hidden quads, but a blank
    // counts as visible.
    const std::pair<std::u16string, std::string> cases[] = {
        {u"<b>a</b>", "a"},
        {u"<color=red><size=12>a</size>b</color>", "ab"},
        {u"<b>a", "<b>a"},
        {u"a</b>", "a</b>"},
        {u"<hello>a</hello>", "<hello>a</hello>"},
        {u"<size=x>a</size>", "<size=x>a</size>"},
        {u"<b><i>a</b></i>", "<i>a</i>"},
        {u"1 <2<i>a</i>", "1 <2a"},
        {u"a\nb\tc", "abc"},
    };
    for (const auto& [text, shown] : cases) EXPECT_EQ(Shown(text), shown);
    // The emoji is two UTF-16 units: the first quad carries the picture and the second is hidden.
    // Shown() can't test this, since it would keep half of the pair.
    generator.Populate(u"😀", settings);
    EXPECT_TRUE(generator.Quads().at(0).IsVisible());
    EXPECT_FALSE(generator.Quads().at(1).IsVisible());
    settings.richText = false;
    EXPECT_EQ(Shown(u"<b>a</b>"), "<b>a</b>");
}

TEST_F(TextGenerators, TagsChangeTheLettersInside) {
    generator.Populate(u"a<color=#00f8><size=20>a</size></color><b>a</b>", settings);
    // Quads are counted with the tags: the first letter is 0, the colour tag takes 1 to 13, the
    // size tag 14 to 22, so the large "a" is 23.
    const auto& quads = generator.Quads();
    const auto& small = quads.at(0);
    const auto& large = quads.at(23);
    // The box of "a" runs from 1 to 5, so it is 4 wide at size 10 and 8 at size 20.
    EXPECT_EQ(large.right - large.left, 2 * (small.right - small.left));
    // The ascent of 9 becomes 18 at size 20, which puts the shared baseline at 82. The boxes reach
    // 1 and 2 below it, to 81 and 80.
    EXPECT_EQ(small.bottom, 100 - 18 - 1);  // both stand on the line of the large one
    EXPECT_EQ(large.bottom, 100 - 18 - 2);
    EXPECT_EQ(small.color, Color32());
    // In the short form each digit counts twice, so 00f8 means 00, 00, ff and 88, the last being
    // alpha.
    EXPECT_EQ(large.color, (Color32{0, 0, 255, 0x88}));
    // Populating also has the glyphs drawn at the size and in the style that the tags ask for, not
    // only those of the settings.
    EXPECT_TRUE(settings.font->HasDrawn(u'a', 20));
    EXPECT_TRUE(settings.font->HasDrawn(u'a', 10, FontStyle::Bold));
}

TEST_F(TextGenerators, TheTextStandsWhereItIsAligned) {
    for (int anchor = 0; anchor < 9; ++anchor) {
        settings.textAnchor = TextAnchor(anchor);
        generator.Populate(u"ai ", settings);  // 8 wide and 12 high; blanks at the end don't count
        // The column is anchor % 3 and the row anchor / 3, divided as integers before the cast.
        // The text leaves 92 free across and 88 down, of which each step takes half: anchor 5
        // gives left = 92 and top = 100 - 44 = 56.
        const float left = 92 * float(anchor % 3) / 2, top = 100 - 88 * float(anchor / 3) / 2;
        const auto& a = generator.Quads().at(0);
        const auto& i = generator.Quads().at(1);
        // The baseline lies 9 below the top of the line, and the box reaches from 7 above it to 1
        // below. For anchor 0 that is 1, 98, 5, 90.
        EXPECT_EQ((std::array{a.left, a.top, a.right, a.bottom}),
                  (std::array{left + 1, top - 9 + 7, left + 5, top - 9 - 1}));
        EXPECT_EQ(a.uv, (Rect{0.5f, 0, 0.5f, 1}));
        // Without a box the quad is as wide as the advance, 2, and 10 high from the top of the
        // line. It starts at 6, where the advance of "a" ends.
        EXPECT_EQ((std::array{i.left, i.top, i.right, i.bottom}),  // it has no box of its own
                  (std::array{left + 6, top, left + 8, top - 10}));
    }
    settings.textAnchor = TextAnchor::UpperLeft;
    // Scaled by 2, the box is 200 by 200 around its centre, so its upper left corner is at (-100,
    // 100) and "i" is 4 wide.
    settings.pivot = {0.5f, 0.5f};
    settings.scaleFactor = 2;
    generator.Populate(u"i", settings);
    EXPECT_EQ(generator.Quads().at(0).left, -100);
    EXPECT_EQ(generator.Quads().at(0).right, -96);
    EXPECT_EQ(generator.Quads().at(0).top, 100);
}

TEST_F(TextGenerators, LinesThatDontFitAreCutOff) {
    // Two lines take 24 of the 30; a third would need 36.
    settings.generationExtents.y = 30;
    EXPECT_EQ(Lines(u"a\na\na"), (Texts{"a\n", "a\n"}));
    // Lines are now 24 apart, so the second no longer ends within 30.
    settings.lineSpacing = 2;
    EXPECT_EQ(Lines(u"a\na\na"), (Texts{"a\n"}));
    settings.generationExtents.y = 5;
    EXPECT_EQ(Lines(u"a\na"), (Texts{"a\n"}));  // a box a little too low doesn't lose its text
    // With overflow the height of the box no longer limits the lines.
    settings.verticalOverflow = VerticalWrapMode::Overflow;
    EXPECT_EQ(Lines(u"a\na"), (Texts{"a\n", "a"}));
}

TEST_F(TextGenerators, ATextFitsTheSizeThatItPrefers) {
    // The newline at the end makes a third, empty line, which counts for the height too.
    const std::u16string text = u"中文 abc<size=13>i</size>\nlonger than all the others, 33.3%\n";
    // Neither 1.1 nor 1.3 is exact in binary. If rounding made the preferred size a hair too
    // small, the text would wrap or lose its last line in the loop below.
    settings.scaleFactor = 1.1f;
    settings.lineSpacing = 1.3f;
    for (int32_t size = 9; size < 50; ++size) {
        settings.fontSize = size;
        // The preferred height depends on where lines wrap, so the box must be wide enough for no
        // wrapping before measuring.
        settings.generationExtents = {1e5f, 1e5f};
        // Preferred sizes come scaled while the extents are unscaled, hence the division.
        const Vector2 preferred{generator.GetPreferredWidth(text, settings) / settings.scaleFactor,
                                generator.GetPreferredHeight(text, settings) / settings.scaleFactor};
        settings.generationExtents = preferred;
        generator.Populate(text, settings);
        EXPECT_EQ(generator.Lines().size(), 3u);
        EXPECT_EQ(generator.CharacterCountVisible(), int32_t(text.size()));
    }
    // All settings but the font go back to their defaults or the values given here, so the scale
    // and spacing from above are gone.
    settings = {.font = settings.font, .fontSize = 10, .generationExtents = {30, 0}};
    // The preferred width ignores wrapping: 18 + 5 + 18 = 41 despite a box of 30. The height does
    // count wrapped lines, here three of 12, and ignores the box's own height of 0.
    EXPECT_EQ(generator.GetPreferredWidth(u"aaa aaa\na", settings), 41);
    EXPECT_EQ(generator.GetPreferredHeight(u"aaa aaa\na", settings), 36);
    EXPECT_EQ(generator.GetPreferredHeight(u"", settings), 0);
}

TEST_F(TextGenerators, BestFitTakesTheLargestSizeThatFits) {
    settings.resizeTextForBestFit = true;
    settings.resizeTextMinSize = 5;
    // A line is 1.2 times the size high and "a" 0.6 times as wide. So a height of 24 allows 20,
    // and a width of 12 allows 20 too. With plenty of room the size stops at 40, a limit this test
    // doesn't set; with too little it stays at the minimum of 5, though that doesn't fit.
    const std::pair<Vector2, int32_t> cases[] = {
        {{100, 24}, 20}, {{100, 1000}, 40}, {{100, 1}, 5}, {{12, 1000}, 20}};  // the last by its width
    for (const auto& [extents, size] : cases) {
        settings.generationExtents = extents;
        generator.Populate(u"a", settings);
        EXPECT_EQ(generator.FontSizeUsedForBestFit(), size);
    }
}

TEST_F(TextGenerators, FontTellsOnlyWhatItsTableLists) {
    const Font& font = *settings.font;
    EXPECT_EQ(font.GetCharacterInfo(u'a', 20)->maxX, 10);
    // The font gives no answer for letters outside its table, even though the generator lays them
    // out.
    EXPECT_FALSE(font.GetCharacterInfo(u'_', 20));
    EXPECT_FALSE(font.Find(u'中'));
}

TEST_F(TextGenerators, FullPictureOfAFontIsMadeAnew) {
    int rebuilt = 0;
    settings.font->textureRebuilt += base::Delegate<void()>([&] { ++rebuilt; });
    std::u16string letters;
    // Three hundred different letters, since one already drawn at a size needs no new room.
    for (char16_t letter = 0x4E00; letter < 0x4E00 + 300; ++letter) letters += letter;
    settings.font->RequestCharacters(letters.substr(0, 2), 100, FontStyle::Normal);
    EXPECT_EQ(rebuilt, 0);
    // These don't fit beside what is there, so the picture is made anew once. Asking again finds
    // them drawn and changes nothing.
    settings.font->RequestCharacters(letters, 100, FontStyle::Normal);
    EXPECT_EQ(rebuilt, 1);
    settings.font->RequestCharacters(letters, 100, FontStyle::Normal);
    EXPECT_EQ(rebuilt, 1);
    settings.font->RequestCharacters(letters, 400, FontStyle::Normal);  // more than it ever holds
    EXPECT_EQ(rebuilt, 2);
    // Making the picture anew drops what was drawn before, so anyone who keeps places in it must
    // ask again after textureRebuilt.
    EXPECT_FALSE(settings.font->HasDrawn(letters[0], 100));
    EXPECT_TRUE(settings.font->HasDrawn(letters[299], 400));
}

}  // namespace
