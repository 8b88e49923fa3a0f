// What sets a text's letters elsewhere, and what limits a typed text.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Format.h"
#include "support/UIWorld.h"
#include "ui/graphics/UIDefaults.h"
#include "ui/text/Text.h"
#include "widgets/tables/UIEventBind.h"
#include "widgets/text/TextInputLimitChar.h"
#include "widgets/text/TextSpacing.h"
#include "widgets/text/VirticalText.h"

namespace {

// Loads texts that carry one effect and reads back where their letters stand. The default font is
// shared by the whole program, so the destructor takes it away again before the next test.
class TextEffects : public testing::Test, public test::UIWorld {
protected:
    TextEffects() {
        world.engine.types.Add<TextInputLimitChar>();
        world.engine.types.Add<TextSpacing>();
        world.engine.types.Add<VirticalText>();
        FontData::SetDefaultFont(engine::CreateAsset<engine::Font>("font"));
    }
    ~TextEffects() override {
        FontData::SetDefaultFont(nullptr);
        UIDefaults::Clear();
    }
    // Letters are 5 wide and 10 high.
    engine::Ref<Text> Make(const char* effect, int height = 100) {
        // Format needs an opening brace doubled to print one. {0} is the height, and {1} is the
        // inside of the effect's JSON object, without its braces.
        const std::string tree = base::Format(
            R"({{"name": "o", "components": [{{"type": "Engine.RectTransform", "sizeDelta": [100, {0}]},
                {{"type": "Engine.UI.Text", "fontSize": 10, "verticalOverflow": 1}, {{{1}}]})",
            height, effect);
        return Load(tree.c_str())->Get<Text>();
    }
    std::vector<engine::Vector2> Middles(const engine::Ref<Text>& text, const char* letters) {
        text->SetText(letters);
        world.Step();
        std::vector<engine::Vector2> middles;
        const auto& vertices = text->renderer.Mesh()->vertices;
        // Four vertices make a letter. The first and the third are opposite corners, so half their
        // sum is the middle.
        for (size_t i = 0; i < vertices.size(); i += 4) {
            const auto sum = vertices[i].position + vertices[i + 2].position;
            middles.push_back({sum.x / 2, sum.y / 2});
        }
        return middles;
    }
};

TEST_F(TextEffects, SpacingGrowsWithEachLetter) {
    const auto plain = Middles(Make(R"("type": "TextSpacing", "textSpacing": 0)"), "abcde");
    const auto wide = Middles(Make(R"("type": "TextSpacing", "textSpacing": 2)"), "abcde");
    ASSERT_EQ(wide.size(), 5u);
    // Held against the same text with a spacing of 0, so that the alignment drops out: "e", the
    // fifth letter, moves by 2 * 4 = 8.
    for (size_t i = 0; i < 5; ++i) EXPECT_EQ(wide[i].x, plain[i].x + 2 * float(i));
}

TEST_F(TextEffects, LettersStandInColumns) {
    const auto text = Make(R"("type": "VirticalText")");
    using Place = std::pair<float, float>;  // column and row
    // Ten letters fill a column of 100, so the twelfth, "l", is in column 1 at row 1. A line break
    // begins a new column, but right after a full one it adds no empty column. Two breaks in a row
    // leave column 1 empty.
    const std::pair<const char*, Place> lastLetters[] = {
        {"a", {0, 0}},      {"abcdefghij", {0, 9}},    {"abcdefghijkl", {1, 1}},
        {"abc\nd", {1, 0}}, {"abcdefghij\nk", {1, 0}}, {"abc\n\nd", {2, 0}}};
    for (const auto& [letters, place] : lastLetters) {
        const auto at = Middles(text, letters).back();
        // The box is 100 by 100 around 0, so the first letter has its middle at (-45, 45), and
        // columns and rows are 10 apart.
        EXPECT_EQ((Place{(at.x + 45) / 10, (45 - at.y) / 10}), place) << letters;
    }
    // No letter of 10 fits a height of 5, yet each column takes one. With this orientation the
    // columns run from the right, so "c" is at 45 - 20 = 25.
    const auto low = Make(R"("type": "VirticalText", "orientation": 1)", 5);
    EXPECT_EQ(Middles(low, "abc").back().x, 45 - 2 * 10);
}

TEST_F(TextEffects, NarrowLettersCountLess) {
    auto object = Add("name", 0, 0, 100, 20);
    auto field = object->AddComponent<InputField>();
    object->AddComponent<TextInputLimitChar>();
    // With a wide letter counted as 1, the limit is at least 6 and below 7. Nine narrow letters
    // fit and ten do not, so a narrow one counts between 0.6 and 0.78. The emoji counts more than
    // a wide letter and is kept or dropped whole.
    const std::pair<const char*, const char*> cases[] = {{"abcdefghij", "abcdefghi"},
                                                         {"一二三四五六七", "一二三四五六"},
                                                         {"ab一二三四五六", "ab一二三四"},
                                                         {"一二三四五😀", "一二三四五"},
                                                         {"一二三四😀", "一二三四😀"}};
    for (const auto& [typed, kept] : cases) {
        field->SetText(typed);
        field->onEndEdit.Raise(std::string(typed));
        EXPECT_EQ(field->GetText(), kept);
    }
}

TEST_F(TextEffects, ScriptsHearTheTrimmedText) {
    world.engine.types.Add<Kestrel::UIEventTable>();
    world.engine.types.Add<Kestrel::UIEventBindInputField>();
    const auto object = Load(R"({"name": "name", "components": [{"type": "Engine.RectTransform"},
        {"type": "Kestrel.UIEventTable", "events": ["end"]}, {"type": "Engine.UI.InputField"},
        {"type": "Kestrel.UIEventBindInputField", "eventTable": "#1", "endEditEventName": "end"},
        {"type": "TextInputLimitChar"}]})");
    const auto field = object->Get<InputField>();
    std::vector<std::string> heard;
    field->onEndEdit += EventAction_string([&](const std::string& text) { heard.push_back(text); });
    const auto listening = object->Get<Kestrel::UIEventTable>()->ListenEvent(
        "end", [&](const auto& args) { heard.push_back(std::any_cast<std::string>(args.at(0))); });
    field->Select();
    field->SetText("abcdefghij");
    // Turning off a selected field ends the edit. Both listeners must get the nine letters that
    // are kept, although the event binding comes before the limiter among the components.
    field->SetInteractable(false);
    EXPECT_THAT(heard, testing::ElementsAre("abcdefghi", "abcdefghi"));
}

}  // namespace
