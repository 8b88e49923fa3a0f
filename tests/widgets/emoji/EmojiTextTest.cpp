// From the markup of an emoji text to what it draws and where it can be touched.
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <random>

#include "base/Format.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "widgets/emoji/EmojiTextMesh.h"

using namespace EmojiTextSpace;
using engine::TextGenerator;

namespace {

// The first line is skipped as a heading. The rows also cover what the reader must bear: both
// kinds of line end, an empty line, a column too many, spaces around a number and a last row
// without a line end.
constexpr const char* table =
    "id\tname\tcount\tx\ty\twidth\theight\tkind\r\n"
    "1\tsmile\t1\t0.25\t0.5\t0.125\t0.25\t1\r\n"
    "\n"
    "2\tparty\t0\t0\t0\t0.125\t0.125\t2\tmore\r\n"
    "3\tstill\t1\t0\t0\t0.125\t0.125\t9\n"
    "4\ttrain\t 3 \t0\t0\t0.125\t0.125\t4\n"
    "5\tsnake\t5\t0.75\t0.25\t0.125\t0.125\t4";

// Takes a markup through the steps of a drawn text. Parse stores the marks under the handle and
// returns the plain text, the generator lays that text out, and the mesh combines quads and marks
// in the builder. Marks are found by place in the text, so the generator must get exactly the text
// that was parsed last.
class EmojiTexts : public testing::Test {
protected:
    // Each letter is 5 wide and 10 high, and so is "_".
    EmojiTexts() {
        settings.font = engine::CreateAsset<engine::Font>("font");
        settings.fontSize = 10;
        settings.generationExtents = {1000, 1000};
        // The table is static and some tests replace it, so it is built anew for each one.
        EmojiTextUtil::BuildEmojiLookUp(table);
    }

    // The row width comes from the same extents that the generator gets, so both agree on where a
    // row is full. The text is kept in UTF-16, whose units the marks count, and only the returned
    // copy is UTF-8.
    std::string Parse(const std::u16string& markup) {
        text = EmojiTextUtil::ParseText(markup,
                                        {.fontSize = settings.fontSize,
                                         .emojiScale = emojiScale,
                                         .workingRowWidth = settings.generationExtents.x,
                                         .textGenerator = &generator,
                                         .generationSettings = settings},
                                        handle);
        return base::ToUtf8(text);
    }
    void Build(const std::u16string& markup, bool hasTexture = true) {
        Parse(markup);
        // Without this, the quads of an earlier Build would come first and shift every vertex
        // number that the tests use.
        builder.Clear();
        ASSERT_TRUE(generator.Populate(text, settings));
        mesh.Build(generator, settings, handle, look, hasTexture, builder);
    }
    // A letter for each unit of the text: what `mark` tells of it, or "." for nothing.
    template <class Mark>
    std::string Marks(Mark mark) {
        std::string marks;
        for (int32_t i = 0; i < int32_t(text.size()); ++i) {
            // Set back for each unit, so "-" means a mark without a number and not a number left
            // by the unit before. The strings line up with the text only while numbers have one
            // digit.
            int32_t index = -1;
            marks += mark(handle, i, index) ? (index < 0 ? "-" : std::to_string(index)) : ".";
        }
        return marks;
    }
    std::string Buttons() { return Marks(&EmojiTextUtil::TryGetButtonIndex); }
    std::string Lines() { return Marks(&EmojiTextUtil::TryGetUnderLineIndex); }
    // Gives -1 both where there is no link and where the link has no number.
    int32_t ButtonAt(float x, float y) {
        int32_t index = -1;
        mesh.buttonBuilder.IsClickButton(x, y, 1, 1, index);
        return index;
    }

    // Declared first, so it is built before the members that follow and destroyed after them.
    engine::Engine engine{{std::filesystem::temp_directory_path(), std::filesystem::temp_directory_path()}};
    engine::TextGenerationSettings settings;
    TextGenerator generator;
    int32_t handle = EmojiTextUtil::AllocEmojiTextHandle();
    float emojiScale = 1;
    std::u16string text;
    EmojiTextLook look;
    EmojiTextMesh mesh;
    VertexBuilder builder;
};

TEST_F(EmojiTexts, MarkupBecomesTheTextToLayOut) {
    // Spaces become non-breaking ones, and "[!" writes a name out instead of drawing it. Unknown
    // or unclosed names stay as typed, and a stray "<" or "[" doesn't swallow the emoji behind it.
    // Button, line and flash tags vanish, even an end tag too many, while tags such as color stay
    // for the generator. An emoji of three cells takes three placeholders.
    const std::pair<std::u16string, std::string> cases[] = {
        {u"", ""},
        {u"a b", "a\u00A0b"},
        {u"[smile]", "%"},
        {u"[!smile]", "[smile]"},
        {u"[nobody] [smile", "[nobody]\u00A0[smile"},
        {u"1 < 2[smile]", "1\u00A0<\u00A02%"},
        {u"[a[smile]<b<i>x</i>", "[a%<b<i>x</i>"},
        {u"[train]", "%%%"},
        {u"<button><3>ab</button>", "ab"},
        {u"<button>< -3 >ab</button>", "ab"},
        {u"<button><color=red>ab</color></button>", "<color=red>ab</color>"},
        {u"<line>a</line><flash>b</flash></flash>c", "abc"}};
    for (const auto& [markup, shown] : cases) EXPECT_EQ(Parse(markup), shown);

    emojiScale = 1.55f;
    // The size is 10 * 1.55 = 15.5, cut to 15, and of these three only [smile] is given it.
    // [party] has a count of 0 but still gets one placeholder. Without rich text the tag would
    // show as letters, so it is left out.
    EXPECT_EQ(Parse(u"[smile][party][still]"), "<size=15>%</size>%%");
    settings.richText = false;
    EXPECT_EQ(Parse(u"[smile]"), "%");
}

TEST_F(EmojiTexts, LettersKnowTheirMarks) {
    Parse(u"a<button><3>bc</button><button>d</button>");
    EXPECT_EQ(Buttons(), ".33-");
    Parse(u"<line>ab[smile]c</line>d<line><line>e</line>f</line>g");
    // Each opening tag takes the next number: 0, then 1, then 2 for the inner one, and "f" keeps 2
    // after the inner line has ended. The emoji itself has no line.
    EXPECT_EQ(Lines(), "00.0.22.");
    // What the generator shows literally doesn't move the marks.
    Parse(u"<x>y</x><button><1>[smile]</button>");
    // The generator doesn't know <x>, so its tags count as shown letters: "<x>y</x>" takes places
    // 0 to 7 and the emoji is at 8.
    EXPECT_EQ(Buttons(), "........1");
    EXPECT_EQ(EmojiTextUtil::GetEmojiIndex(handle), std::vector<int32_t>{8});
    EmojiInfo info;
    EXPECT_TRUE(EmojiTextUtil::TryGetEmojiInfo(handle, 8, info));
    EXPECT_EQ(info, (EmojiInfo{0.25f, 0.5f, 0.125f, 0.25f, 1, 1}));
    EXPECT_FALSE(EmojiTextUtil::TryGetEmojiInfo(handle, 9, info));
    // A failed lookup also resets the info, so the values of place 8 don't remain in it.
    EXPECT_EQ(info, EmojiInfo());
    Parse(u"a");
    EXPECT_FALSE(EmojiTextUtil::HasEmoji(handle));
}

TEST_F(EmojiTexts, LongEmojiStayOnOneLine) {
    // A row holds 30 / 5 = 6 places. After "aaaa" the three of [train] would make 7, so a line
    // break goes in front of it, and again after "%%%a". The breaks take up places too, which
    // moves the marks to 5 and 10. "aaa[train]" fills the 6 exactly and needs none.
    settings.generationExtents.x = 30;
    EXPECT_EQ(Parse(u"aaaa[train]a[train][smile]"), "aaaa\n%%%a\n%%%%");
    EXPECT_EQ(EmojiTextUtil::GetEmojiIndex(handle), (std::vector<int32_t>{5, 6, 7, 10, 11, 12, 13}));
    EXPECT_EQ(Parse(u"aaa[train]"), "aaa%%%");
}

TEST_F(EmojiTexts, SizeTagsCanBeLeftOut) {
    // Only a whole tag with nothing but digits is taken out as an opening one, while each
    // "</size>" goes, even without a partner.
    EXPECT_EQ(EmojiTextUtil::WithoutSizeTags(u"a<size=30>%</size><size=><size=3x><b>c</b></size><size=1"),
              u"a%<size=><size=3x><b>c</b><size=1");
}

TEST_F(EmojiTexts, BadTablesEndTheReading) {
    // A column is missing, a count is not a number, and a name comes twice. The same id twice is
    // accepted, as the table below shows.
    for (const char* bad : {"\n1\ta\t1\t0\t0\t1\t1", "\n1\ta\tone\t0\t0\t1\t1\t1",
                            "\n1\ta\t1\t0\t0\t1\t1\t1\n1\ta\t1\t0\t0\t1\t1\t1"})
        EXPECT_THROW(EmojiTextUtil::BuildEmojiLookUp(bad), std::runtime_error);
    EXPECT_EQ(Parse(u"[a]"), "%");  // the last table's first row
    EmojiTextUtil::BuildEmojiLookUp("\n1\ta\t2000000000\t0\t0\t1\t1\t4\n1\tb\t-5\t0\t0\t1\t1\t4");
    // A huge count is held to 1024 placeholders, so a table can't make a text grow without limit,
    // and a negative one still gives a single placeholder.
    EXPECT_EQ(Parse(u"[a]").size(), 1024 + 1u);
    EXPECT_EQ(Parse(u"[b]"), "%");
}

TEST_F(EmojiTexts, HandlesAreUsedAgain) {
    const int32_t second = EmojiTextUtil::AllocEmojiTextHandle(),
                  third = EmojiTextUtil::AllocEmojiTextHandle();
    // The handle released last is given out first, so second comes back before third.
    EmojiTextUtil::ReleaseEmojiTextHandle(third);
    EmojiTextUtil::ReleaseEmojiTextHandle(second);
    EXPECT_EQ(EmojiTextUtil::AllocEmojiTextHandle(), second);
    EXPECT_EQ(EmojiTextUtil::AllocEmojiTextHandle(), third);
    // Neither number belongs to a text. Parsing then returns the markup as it is, even with its
    // plain space, and queries find nothing.
    for (int32_t none : {-1, third + 1}) {
        handle = none;
        EXPECT_EQ(Parse(u"[smile] "), "[smile] ");
        EXPECT_FALSE(EmojiTextUtil::HasEmoji(none) || EmojiTextUtil::IsFlash(none, 0));
    }
}

// ---- what it draws ------------------------------------------------------------------------------

TEST_F(EmojiTexts, EmojiAreDrawnOverTheirPlaceholders) {
    look.textOffect = 4;
    Build(u"a");
    // The offset of 4 applies only when the text holds an emoji: "a" alone stays at 1000, and
    // beside [smile] its top moves to 1004.
    EXPECT_EQ(builder.Vertex(0).position, (engine::Vector3{0, 1000, 0}));
    Build(u"<b>a</b>[smile]<flash>b</flash>");
    ASSERT_EQ(builder.CurrentVertCount(), 3 * 4);
    EXPECT_EQ(builder.Vertex(0).position, (engine::Vector3{0, 1004, 0}));
    EXPECT_EQ(builder.Vertex(0).uv1, engine::Vector4());
    // Corners are drawn in by a 64th of the cell's width, and by the same amount in height,
    // although this cell is 0.25 high.
    const float inset = 0.125f / 64;
    EXPECT_EQ(builder.Vertex(4).position, (engine::Vector3{5, 994, 0}));  // bottom left first
    EXPECT_EQ(builder.Vertex(4).uv1, (engine::Vector4{0.25f + inset, 0.5f + inset, 0, 0}));
    EXPECT_EQ(builder.Vertex(6).position, (engine::Vector3{10, 1004, 0}));
    EXPECT_EQ(builder.Vertex(6).uv1, (engine::Vector4{0.375f - inset, 0.75f - inset, 0, 0}));
    EXPECT_EQ(builder.Vertex(6).color, Color32());
    // A flashing letter is told from a plain one by -1 in uv1, where a plain one has 0.
    EXPECT_EQ(builder.Vertex(8).uv1, (engine::Vector4{-1, -1, 0, 0}));
    Build(u"[smile]", false);
    // Without a texture the emoji keeps its quad but is fully transparent, so vertex numbers don't
    // shift.
    EXPECT_EQ(builder.Vertex(0).color, (Color32{0, 0, 0, 0}));
}

TEST_F(EmojiTexts, LongEmojiGoOnInTheNextRowOfTheTexture) {
    // From x 0.75, two cells of 0.125 reach the texture's edge at 1, and the other three start at
    // 0 in the row from 0.375 to 0.5. So the five placeholders become two quads, 10 and 15 wide.
    // Here v falls from corner 0 to corner 2, the reverse of [smile].
    Build(u"a[snake]b");
    ASSERT_EQ(builder.CurrentVertCount(), 4 * 4);
    const float inset = 0.125f / 64;
    auto corner = [&](int quad, int at) { return builder.Vertex(quad * 4 + at); };
    EXPECT_EQ(corner(1, 0).position.x, 5);
    EXPECT_EQ(corner(1, 2).position.x, 15);
    EXPECT_EQ(corner(1, 2).uv1, (engine::Vector4{1 - inset, 0.25f + inset, 0, 0}));
    EXPECT_EQ(corner(2, 0).position.x, 15);
    EXPECT_EQ(corner(2, 2).position.x, 30);
    EXPECT_EQ(corner(2, 0).uv1, (engine::Vector4{inset, 0.5f - inset, 0, 0}));
    EXPECT_EQ(corner(3, 0).position.x, 30);

    // A cell without a size, or one larger than the texture, is not drawn.
    EmojiTextUtil::BuildEmojiLookUp("\n1\ta\t2\t0\t0\t0\t1\t4\n1\tb\t2\t0\t0\t1.5\t1\t4");
    Build(u"[a][b]c");
    EXPECT_EQ(builder.CurrentVertCount(), 4);
    // The room up to the edge is 2 / 1e-30 cells, far more than an int32 can hold, yet both places
    // still come out as one quad.
    EmojiTextUtil::BuildEmojiLookUp("\n1\ta\t2\t-1\t0\t1e-30\t1\t4");  // numbers beyond all reason
    Build(u"[a]");
    EXPECT_EQ(builder.CurrentVertCount(), 4);
}

TEST_F(EmojiTexts, LinksCanBeTouchedOnEveryLine) {
    settings.generationExtents = {20, 100};
    Build(u"ab<button><7>cdef[smile]</button>g<button><7>h</button>i<button><2>j</button>");
    // abcd / ef%g / hij
    EXPECT_EQ(ButtonAt(5, 95), -1);
    // Rows are 20 wide and 10 high from the top at 100. "c" begins at x 10, so 11 hits it and 5 is
    // still on "b". The link goes on in the next row up to the emoji's end at 15, so 16 is on "g".
    EXPECT_EQ(ButtonAt(11, 95), 7);
    EXPECT_EQ(ButtonAt(1, 85), 7);
    EXPECT_EQ(ButtonAt(14, 85), 7);
    EXPECT_EQ(ButtonAt(16, 85), -1);
    EXPECT_EQ(ButtonAt(4, 75), 7);
    EXPECT_EQ(ButtonAt(7, 75), -1);
    EXPECT_EQ(ButtonAt(14, 75), 2);
    EXPECT_EQ(ButtonAt(14, 69), -1);
    int32_t index = 0;
    // The last row ends at 70, so 69 misses. With 2 as the fourth argument the area reaches
    // further down and 66 is a hit.
    EXPECT_TRUE(mesh.buttonBuilder.IsClickButton(14, 66, 1, 2, index));
    EXPECT_EQ(index, 2);

    Build(u"<button><1>a</button>b<button><1>c</button>");  // one area, with what stands between
    // Links with one number join only within a row. The "g" above stayed free because the next
    // link 7 began a row later.
    EXPECT_EQ(ButtonAt(7, 95), 1);
}

TEST_F(EmojiTexts, LinesAreDrawnBelowTheirLetters) {
    auto line = [&](int quad) {
        const auto &from = builder.Vertex(quad * 4), &to = builder.Vertex(quad * 4 + 2);
        return std::array{from.position.x, from.position.y, to.position.x, to.position.y};
    };
    Build(u"<line>ab</line>");
    EXPECT_EQ(builder.CurrentVertCount(), 2 * 4);  // the font has no "_"

    settings.font = engine::Cast<engine::Font>(engine::ReadAsset(
        nlohmann::json::parse(
            R"({"type": "Engine.Font", "characters": [{"index": 95, "advance": 5, "minY": -2, "maxY": 0}]})"),
        engine::ResolvePackaged));
    settings.generationExtents = {20, 100};
    look.textOffect_line = 50;  // plays no part without emoji
    Build(u"a<line><color=red>b</color>cde</line>f<line>g</line>");
    // abcd / efg, each letter a quad, each line one behind its letters
    ASSERT_EQ(builder.CurrentVertCount(), (7 + 3) * 4);
    // The row's letters are quads 0 to 3, so its line is quad 4. It runs from "b" at 5 to the
    // row's end at 20, and its top is the bottom of the row, 90.
    EXPECT_EQ(line(4), (std::array{5.f, 90.f, 20.f, 89.f}));
    EXPECT_EQ(line(6), (std::array{0.f, 80.f, 5.f, 79.f}));
    EXPECT_EQ(line(9), (std::array{10.f, 80.f, 15.f, 79.f}));
    // This is the line under "e", which is not red itself: a line that wraps keeps the colour it
    // began with.
    EXPECT_EQ(builder.Vertex(6 * 4).color, (Color32{255, 0, 0, 255}));  // of the first letter
    EXPECT_EQ(builder.Vertex(9 * 4).color, Color32());

    look = {.lineMode = LineMode::Middle, .lineScale = 1, .lineOffset = 1, .textOffect_line = 2};
    Build(u"<line>a[smile]b</line>");  // parted by the emoji
    ASSERT_EQ(builder.CurrentVertCount(), (3 + 2) * 4);
    // The row spans 90 to 100. Its middle at 95, plus the offsets 1 and 2, gives 98, and the
    // thickness of 2 is the height of "_" at scale 1.
    EXPECT_EQ(line(1), (std::array{0.f, 98.f, 5.f, 96.f}));
    EXPECT_EQ(line(4), (std::array{10.f, 98.f, 15.f, 96.f}));
}

TEST_F(EmojiTexts, OnlyLettersHaveAShadow) {
    Build(u"a[snake][smile]b");
    std::vector<UIVertex> stream;
    builder.GetUIVertexStream(stream);
    const std::vector<UIVertex> before = stream;
    ASSERT_EQ(before.size(), 5 * 6u);
    // Each letter's shadow takes over the letter's old place and the letter itself moves to the
    // end, so it is drawn later. Five quads become seven: the three emoji quads stay at 6 to 23,
    // and "a" and "b" follow at 30 and 36.
    mesh.ApplyShadow(stream, {0, 0, 0, 128}, {1, -1}, true);
    ASSERT_EQ(stream.size(), 7 * 6u);
    EXPECT_EQ(stream[0].position, before[0].position + (engine::Vector3{1, -1, 0}));
    EXPECT_EQ(stream[0].color, (Color32{0, 0, 0, 128}));
    for (size_t i = 6; i < 24; ++i) EXPECT_EQ(stream[i], before[i]);
    EXPECT_EQ(stream[30], before[0]);  // on top
    EXPECT_EQ(stream[36], before[24]);
}

// Players write the texts. Whatever they type, emoji stand where their placeholders do.
TEST_F(EmojiTexts, AnyChatLineIsHarmless) {
    const std::u16string pieces[] = {u"<",
                                     u">",
                                     u"[",
                                     u"]",
                                     u"/",
                                     u"[smile]",
                                     u"[snake]",
                                     u"[train]",
                                     u"!",
                                     u" ",
                                     u"<b>",
                                     u"</b>",
                                     u"<size=30>",
                                     u"</size>",
                                     u"<color=red>",
                                     u"</color>",
                                     u"<size=999999999>",
                                     u"<button>",
                                     u"<3>",
                                     u"</button>",
                                     u"<line>",
                                     u"</line>",
                                     u"a",
                                     u"中",
                                     u"😀",
                                     u"\xD83D",
                                     u"\n",
                                     u"\t",
                                     u"%",
                                     u"\""};
    // A fixed seed with plain remainders gives the same markups on each run, so a failure can be
    // repeated. The standard's distributions may differ between libraries.
    std::mt19937 random(1);
    auto upTo = [&](size_t count) { return random() % count; };
    emojiScale = 1.5f;
    for (int round = 0; round < 3000; ++round) {
        std::u16string markup;
        for (size_t i = upTo(30); i > 0; --i) markup += pieces[upTo(std::size(pieces))];
        // Extents run from 0 to 59, so some rows are too narrow for even one letter.
        settings.generationExtents = {float(upTo(60)), float(upTo(60))};
        settings.textAnchor = engine::TextAnchor(upTo(9));
        settings.resizeTextForBestFit = upTo(4) == 0;
        Build(markup);
        // A place beyond the end makes at() throw, and one that has slipped finds another
        // character.
        for (int32_t place : EmojiTextUtil::GetEmojiIndex(handle))
            ASSERT_EQ(text.at(size_t(place)), EmojiTextUtil::emojiChar) << base::ToUtf8(markup);
        ASSERT_LE(generator.Quads().size(), text.size());
        // Looks for a line that starts at or before the one above it. Starts of 0, 5, 5 would
        // fail, so each line must begin further on in the text.
        ASSERT_EQ(std::ranges::adjacent_find(generator.Lines(), std::greater_equal(),
                                             &TextGenerator::Line::startCharIdx),
                  generator.Lines().end());
    }
}

}  // namespace
