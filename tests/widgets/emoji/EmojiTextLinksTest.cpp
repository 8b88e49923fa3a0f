// Emoji texts on a screen: the rectangle that fits them, and fingers on their links.
#include <gtest/gtest.h>

#include "base/Format.h"
#include "engine/Bind.h"
#include "support/UIWorld.h"
#include "ui/controls/Button.h"
#include "ui/graphics/UIDefaults.h"
#include "widgets/emoji/EmojiText.h"
#include "widgets/emoji/EmojiTextShadow.h"
#include "widgets/events/PassEvent.h"

using namespace EmojiTextSpace;
using engine::Ref;

namespace {

// Letters are 5 wide and 10 high.
class EmojiTextOnScreen : public testing::Test, public test::UIWorld {
protected:
    // The emoji table and the default font are static, so both are set before Make gives the text
    // its component.
    EmojiTextOnScreen() {
        world.engine.types.Add<EmojiText>();
        world.engine.types.Add<EmojiTextShadow>();
        world.engine.types.Add<PenetratEvent>();
        EmojiTextUtil::BuildEmojiLookUp("\n1\tsmile\t1\t0\t0\t0.5\t0.5\t1");
        FontData::SetDefaultFont(engine::CreateAsset<engine::Font>("font"));
        text = Make();
    }
    // These three calls are static and what they reset would outlive the fixture, so the next test
    // would start with what this one left. The body runs before the base UIWorld is taken down, so
    // the scene still exists here.
    ~EmojiTextOnScreen() override {
        EmojiTexts::OnGameStop();
        FontData::SetDefaultFont(nullptr);
        UIDefaults::Clear();
    }
    Ref<EmojiText> Make() {
        auto object = Place(engine::SceneObject::Create("text", root), 100, 100, 50, 50);
        auto made = object->AddComponent<EmojiText>();
        made->Change<&FontData::fontSize>(10);
        return made;
    }

    // Reads as null once its object is destroyed, which the link test uses.
    Ref<EmojiText> text;
};

TEST_F(EmojiTextOnScreen, ItsRectangleFits) {
    using Size = engine::Vector2;
    text->SetText("ab");
    // Two letters need 10, but the width never goes below 20 + 1 here. Sixteen letters take 80 +
    // 1. Seventy would need 350, but a row ends at 200, which is 40 letters, so they make two
    // rows: 200 + 1 by 2 * 10 + 1.
    EXPECT_EQ(text->GetRectSize(), (Size{21, 11}));
    text->SetText(std::string(16, 'a'));
    EXPECT_EQ(text->GetRectSize(), (Size{81, 11}));
    text->SetText(std::string(70, 'a'));
    EXPECT_EQ(text->GetRectSize(), (Size{201, 21}));
    text->SetIconScale(2);
    EXPECT_EQ(text->GetRectSize(), (Size{201, 21}));
    text->SetText("[smile]");
    EXPECT_TRUE(text->HasEmoji());
    // The icon scale of 2 makes the emoji twice the font size, so the height is 20 + 1. The same
    // scale changed nothing for plain letters above.
    EXPECT_EQ(text->GetRectSize(), (Size{21, 21}));
    text->SetNotChangeHeight(true);
    EXPECT_EQ(text->GetRectSize(), (Size{21, 10}));

    text->SetEnabled(false);
    FontData::SetDefaultFont(nullptr);
    text->SetEnabled(true);
    // With no font there is nothing to measure: the height falls to 0 and the width stays at its
    // least.
    EXPECT_EQ(text->GetRectSize(), (Size{21, 0}));

    auto limited = Load(R"({"name": "o", "components": [{"type": "Engine.RectTransform"}, {"type":
        "EmojiTextSpace.EmojiText", "text": "a", "fontSize": 10, "padding": [3, 50], "maxHeight": 40}]})");
    // The default font is still missing here. The width is the least 21 plus 3 of padding, and the
    // 50 of padding alone already exceeds maxHeight, so the height stops at 40.
    EXPECT_EQ(limited->Get<EmojiText>()->GetRectSize(), (Size{24, 40}));
}

TEST_F(EmojiTextOnScreen, ItsHeightFollowsTheWidthThatALayoutGivesIt) {
    auto column = Load(R"({"name": "column", "components": [
        {"type": "Engine.RectTransform", "sizeDelta": [400, 100]},
        {"type": "Engine.UI.VerticalLayoutGroup", "childControlHeight": false, "childForceExpandHeight": false}]})");
    text->Owner().SetParent(column, false);
    text->SetText(std::string(70, 'a'));
    world.Step();
    // The layout's width replaces the usual limit of 200: at 400 all 70 letters (350) fit in one
    // row, at 100 only 20 fit in each, which makes four rows and 4 * 10 + 1.
    EXPECT_EQ(text->GetRectSize(), (engine::Vector2{400, 11}));
    column->Transform().AsRect()->SetSizeDelta({100, 100});
    world.Step();
    EXPECT_EQ(text->GetRectSize(), (engine::Vector2{100, 41}));
}

TEST_F(EmojiTextOnScreen, LinksAnswerAndLetTheRestThrough) {
    auto below = Add("below", 0, 0, 500, 500);
    // As the first sibling the button lies under the text, so it gets only the taps that the text
    // lets through.
    below->SetSiblingIndex(0);
    int clicks = 0;
    below->AddComponent<Button>()->onClick += EventAction([&] { ++clicks; });
    text->SetText("<button><3>ab</button>c");
    engine::Vector2 at;
    text->AddClickListener(
        [&](float x, float y) {
            at = {x, y};
            // The listener destroys the very text that is calling it, so the tap has to finish
            // without touching the text again.
            engine::DestroyImmediate(&text->Owner());
        },
        3);
    world.Step();
    // The link "ab" covers x 100 to 110 and "c" covers 110 to 115, so 112 misses the link and
    // reaches the button below.
    Tap(112, 105);
    EXPECT_EQ(clicks, 1);
    Tap(105, 106);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(at, (engine::Vector2{105, 106}));
    EXPECT_FALSE(text);
    Tap(105, 106);
    EXPECT_EQ(clicks, 2);
}

TEST_F(EmojiTextOnScreen, ATapOpensTheLinkThatWasPressed) {
    std::vector<int> opened;
    for (int i : {1, 2}) text->AddClickListener([&, i](float, float) { opened.push_back(i); }, i);
    const char* lines = "<button><1>ab</button>\n<button><2>cd</button>\nef";
    text->SetText(lines);
    const float height = text->GetRectSize().y;
    // Presses on link 1, swaps the text while the finger is down, then releases at the same point.
    // Each text has three lines, so the height stays the same and the first line stays under the
    // finger.
    const auto tap = [&](const char* meanwhile) {
        const float y = 100 + height - 5;  // in the first line
        text->SetText(lines);
        world.Step();
        Down(105, y);
        text->SetText(meanwhile);
        Move(105, y);
        Up(105, y);
        // Hands back what was opened and empties the list for the next tap.
        return std::exchange(opened, {});
    };
    EXPECT_EQ(tap(lines), std::vector{1});
    EXPECT_EQ(tap("<button><1>ab</button>\nnews\n!"), std::vector{1});
    // The first line has gone and "cd" has moved up under the finger. Link 2 was not the one
    // pressed, so nothing opens.
    EXPECT_TRUE(tap("<button><2>cd</button>\nef\n!").empty());
    EXPECT_TRUE(tap("<button><1>cd</button>\nef\n!").empty());  // counted anew

    // Only the click is handed on.
    Add("cover", 0, 0, 500, 500)->AddComponent<PenetratEvent>();
    // The cover keeps the press from the text, so there is no pressed link to compare with, and
    // the click opens what lies there at release.
    EXPECT_EQ(tap("<button><2>cd</button>\nef\n!"), std::vector{2});
}

TEST_F(EmojiTextOnScreen, ALateFontBreaksItsLinesToo) {
    EmojiTextUtil::BuildEmojiLookUp("\n1\ttrain\t3\t0\t0\t0.1\t0.1\t4");
    const auto font = FontData::DefaultFont();
    const std::string letters = std::string(39, 'a') + "[train]";  // 40 letters are a line
    text->SetText(letters);
    const std::u16string broken = text->ShownText();
    EXPECT_EQ(broken[39], u'\n');
    FontData::SetDefaultFont(nullptr);
    // Emptied first, so that setting the same letters again is a real change, made this time
    // without a font to measure them.
    text->SetText("");
    text->SetText(letters);
    EXPECT_NE(text->ShownText(), broken);
    root->SetActive(false);
    FontData::SetDefaultFont(font);
    root->SetActive(true);
    EXPECT_EQ(text->ShownText(), broken);
    EXPECT_EQ(text->GetRectSize().y, 21);
}

TEST_F(EmojiTextOnScreen, StandsOnWholePixelsWhereThatIsAsked) {
    root->Get<Canvas>()->SetMode(RenderMode::ScreenSpaceCamera);
    const auto draw = [&](const char* canvas, float x) {
        auto page = Load(base::Format(R"({"name": "page", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.Canvas"{0}}]})",
                                      canvas)
                             .c_str());
        text->Owner().SetParent(Place(page, 0, 0, 100, 100), false);
        text->Transform().AsRect()->SetAnchoredPosition({x, 20});
        text->SetVerticesDirty();
        world.Step();
        return text->renderer.Mesh()->vertices;
    };
    text->SetText("<button><3>ab</button>[smile]");
    const auto left = [&](const std::vector<UIVertex>& drawn) {
        return text->Transform().TransformPoint(drawn[0].position).x;
    };
    // Tests a point 4 in from the top left corner of the rectangle, which is inside the "a" of the
    // link.
    const auto hasLink = [&] {
        int32_t index = -1;
        EmojiTextButtonBuilder links = text->Mesh().buttonBuilder;
        const engine::Rect& area = text->Transform().AsRect()->Rect();
        return links.IsClickButton(area.x + 4, area.y + area.height - 4, 1, 1, index);
    };
    const float first = left(draw("", 30));
    // Positions are compared with the first drawing at 30. Where pixelPerfect has to move the
    // text, 30.3 to 30 or 30.7 to 31, the test expects the letters moved but neither link nor
    // emoji coordinates. At exactly 30 nothing moves and both are there.
    struct {
        const char* canvas;
        float x, shownAt;
        bool isWhole;
    } cases[] = {{"", 30.3f, 30.3f, true},
                 {R"(,"pixelPerfect":true)", 30, 30, true},
                 {R"(,"pixelPerfect":true)", 30.3f, 30, false},
                 {R"(,"pixelPerfect":true)", 30.7f, 31, false}};
    for (const auto& [canvas, x, shownAt, isWhole] : cases) {
        const auto drawn = draw(canvas, x);
        ASSERT_EQ(drawn.size(), 12u);
        EXPECT_NEAR(left(drawn) - first, shownAt - 30, 0.01f) << canvas << x;
        EXPECT_EQ(hasLink(), isWhole) << canvas << x;
        // The emoji's cell starts at 0 in the texture, but its corners are set slightly inwards,
        // so x is above 0 for an emoji and 0 for a plain letter.
        EXPECT_EQ(drawn.back().uv1.x != 0, isWhole) << "the emoji, " << canvas << x;
    }
}

// Each text has marks of its own, whether it ever woke or not.
TEST_F(EmojiTextOnScreen, MarksAreNeverShared) {
    text->SetText("[smile]");
    // Under an inactive root the new text never wakes, yet it has to parse, and later be
    // destroyed, without touching the marks of the first.
    root->SetActive(false);
    auto asleep = Make();
    asleep->SetText("plain");
    EXPECT_TRUE(text->HasEmoji());
    EXPECT_FALSE(asleep->HasEmoji());
    engine::DestroyImmediate(&asleep->Owner());
    root->SetActive(true);
    EXPECT_TRUE(text->HasEmoji());
}

TEST_F(EmojiTextOnScreen, ClearedTextsCanBeSetEmpty) {
    text->Owner().AddComponent<EmojiTextShadow>();
    text->SetText("ab[smile]");
    world.Step();
    EXPECT_EQ(text->renderer.Mesh()->vertices.size(), (2 * 2 + 1) * 6u);  // letters with shadows
    text->Clear();
    world.Step();
    // Clear alone leaves the old mesh in place. The empty text set next must still cause a redraw,
    // even though the text was cleared just before.
    EXPECT_FALSE(text->renderer.Mesh()->vertices.empty());
    text->SetText("");
    world.Step();
    EXPECT_TRUE(text->renderer.Mesh()->vertices.empty());
}

}  // namespace
