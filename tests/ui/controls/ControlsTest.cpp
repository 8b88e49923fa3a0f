/*
 * Works buttons, toggles, sliders, input fields and dropdowns mostly by touch and checks what they
 * tell their listeners. Note() makes listeners that write a line into one list, and Heard() hands
 * that list over and empties it, so an expectation covers what was told since the last call.
 * Sequence matters in these lists: several tests are about who is told first, or about nobody
 * being told at all. Positions of the touches follow from the rectangles that each test lays out.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Format.h"
#include "support/UIWorld.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/controls/Button.h"
#include "ui/controls/Dropdown.h"
#include "ui/controls/InputField.h"
#include "ui/controls/Slider.h"
#include "ui/controls/Toggle.h"
#include "ui/text/Text.h"

using engine::Ref;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ControlsTest : public testing::Test, public test::UIWorld {
protected:
    // The exchange leaves an empty list behind, so a call also serves to drop what a test doesn't
    // care about.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    template <class D>
    D Note(const char* name) {
        // Makes a listener of whatever delegate type is asked for. The fold puts a space before
        // every argument, so a toggle gives "first True" and an event without arguments the bare
        // name. Only the pointer to the name is kept, so it must outlive the listener, as a
        // literal does.
        return D([=, this](const auto&... value) {
            heard.push_back(name + (std::string() + ... + base::Format(" {0}", value)));
        });
    }
    std::vector<std::string> heard;
};

TEST_F(ControlsTest, ScriptsCantTakeTheClientsListenersAway) {
    auto button = Add("button", 0, 0, 100, 100)->AddComponent<Button>();
    button->onClick += Note<EventAction>("script");
    // Listeners in "own" are called before the others, even when added later, and the event's
    // Clear() leaves them alone.
    button->onClick.own += Note<EventAction>("client");
    Tap(50, 50);
    EXPECT_THAT(Heard(), ElementsAre("client", "script"));
    button->onClick.Clear();
    Tap(50, 50);
    EXPECT_THAT(Heard(), ElementsAre("client"));
    button->SetInteractable(false);
    Tap(50, 50);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(ControlsTest, OneToggleOfAGroupIsOn) {
    auto group = root->AddComponent<ToggleGroup>();
    Ref<Toggle> toggles[3];
    for (int i = 0; i < 3; ++i) {
        toggles[i] = Add("toggle", float(i) * 100, 0, 100, 100)->AddComponent<Toggle>();
        toggles[i]->SetGroup(group);
        toggles[i]->onValueChanged += Note<EventAction_bool>(i == 0 ? "first" : i == 1 ? "second" : "third");
    }
    Tap(50, 50);
    EXPECT_THAT(Heard(), ElementsAre("first True"));
    Tap(150, 50);
    // The toggle that goes off is told before the one that comes on.
    EXPECT_THAT(Heard(), ElementsAre("first False", "second True"));
    Tap(150, 50);  // one stays on
    EXPECT_THAT(Heard(), IsEmpty());

    // A listener that turns another one on has the last word.
    toggles[1]->onValueChanged += EventAction_bool([&](bool on) {
        if (!on) toggles[2]->SetIsOn(true);
    });
    // The second is on here. Tapping the first puts the second out, and its listener turns the
    // third on from inside that call. The first is then put out again before it has told its True,
    // so just its False is heard, and the third ends as the one that is on.
    Tap(50, 50);
    EXPECT_THAT(Heard(), ElementsAre("second False", "first False", "third True"));
    // From now on a tap on the toggle that is on may leave the group with none.
    group->allowSwitchOff = true;
    Tap(250, 50);
    EXPECT_THAT(Heard(), ElementsAre("third False"));
}

TEST_F(ControlsTest, ASliderFollowsTheFinger) {
    // The bar covers x 100 to 300, so its 200 units stand for the values 0 to 10: x 200 gives 5
    // and x 204 gives 5.2. "handle#0" points at the first component of the handle, its
    // RectTransform.
    auto bar = Load(R"({"name": "bar", "components": [
        {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0],
         "anchoredPosition": [100, 0], "sizeDelta": [200, 20]},
        {"type": "Engine.UI.Image"}, {"type": "Engine.UI.Slider", "handleRect": "handle#0"}],
        "children": [{"name": "handle", "components": [
            {"type": "Engine.RectTransform", "pivot": [0.5, 0], "sizeDelta": [20, 20]}]}]})");
    auto slider = bar->Get<Slider>();
    auto* handle = bar->FindChild("handle")->Transform().AsRect();
    slider->SetMaxValue(10);
    slider->onValueChanged += Note<EventAction_float>("at");
    Down(200, 10);
    EXPECT_THAT(Heard(), ElementsAre("at 5"));
    Move(204, 10);
    EXPECT_FLOAT_EQ(slider->Value(), 5.2f);
    Up(204, 10);
    // The value moves the handle by its anchor: 5.2 of 10 is 0.52 of the bar's width, which puts
    // the handle's middle at x 204.
    EXPECT_FLOAT_EQ(handle->AnchorMin().x, 0.52f);
    Heard();
    Down(208, 10);  // held beside its middle, it stays where it is
    // The handle covers x 194 to 214, so 208 lies on it, 4 from its middle. That distance is kept
    // during the drag; without it the value would jump to 5.4.
    EXPECT_NEAR(slider->Value(), 5.2f, 1e-4f);
    // Far beyond the bar's end the value stops at the maximum.
    Move(900, 10);
    EXPECT_FLOAT_EQ(slider->Value(), 10);
    slider->SetWholeNumbers(true);
    slider->SetValue(3.4f);
    EXPECT_EQ(slider->Value(), 3);
    // NaN compares false with everything and could slip through a range check; here the value has
    // to become 0.
    slider->SetValue(NAN);
    EXPECT_EQ(slider->Value(), 0);
}

TEST_F(ControlsTest, AnInputFieldTellsItsChangesAndItsEnd) {
    auto field = Add("field", 0, 0, 100, 100)->AddComponent<InputField>();
    field->onValueChanged += Note<EventAction_string>("text");
    field->onEndEdit += Note<EventAction_string>("end");
    field->SetCharacterLimit(3);
    // The text is cut to the limit before listeners hear of it, so they are told once and with the
    // short text.
    field->SetText("abcd");
    EXPECT_THAT(Heard(), ElementsAre("text abc"));
    // The emoji is a surrogate pair in UTF-16, which makes 4 units for a limit of 3. Cutting at
    // the third would leave half a character, so the whole pair goes and "ab" remains.
    field->SetText("ab😀");  // two units: it stays or goes whole
    EXPECT_THAT(Heard(), ElementsAre("text ab"));
    EXPECT_FALSE(field->IsFocused());
    Tap(50, 50);
    EXPECT_TRUE(field->IsFocused());
    // A tap outside the field takes the focus away, which is what ends the edit.
    Tap(500, 50);
    EXPECT_THAT(Heard(), ElementsAre("end ab"));
    Tap(50, 50);
    // Hiding the field ends its edit at once, without a frame in between, and must also clear the
    // selection.
    field->Owner().SetActive(false);
    EXPECT_THAT(Heard(), ElementsAre("end ab"));
    EXPECT_FALSE(EventSystem::SelectedObject());
}

// A window above may take the touches for a moment while the user types.
TEST_F(ControlsTest, OnlyTheFieldsOwnSwitchEndsItsEdit) {
    auto field = Add("field", 0, 0, 100, 100)->AddComponent<InputField>();
    field->Owner().AddComponent<Button>();
    auto group = root->AddComponent<CanvasGroup>();
    field->onEndEdit += Note<EventAction_string>("end");
    Tap(50, 50);
    // The group makes the field non-interactable from above. Even after a frame that must neither
    // end the edit nor take the focus, whereas the field's own switch below does both at once.
    group->SetInteractable(false);
    world.Step();
    EXPECT_TRUE(field->IsFocused());
    EXPECT_THAT(Heard(), IsEmpty());
    field->SetInteractable(false);
    EXPECT_THAT(Heard(), ElementsAre("end "));
    EXPECT_FALSE(EventSystem::SelectedObject());
}

TEST_F(ControlsTest, AFieldThatIsSelectedWhileHiddenCanBeTappedLater) {
    auto field = Add("field", 0, 0, 100, 100)->AddComponent<InputField>();
    field->Owner().SetActive(false);
    // Selecting a hidden field must leave nothing behind that would keep the later tap from giving
    // it the focus.
    field->Select();
    field->Owner().SetActive(true);
    Tap(50, 50);
    EXPECT_TRUE(field->IsFocused());
}

TEST_F(ControlsTest, AButtonObeysTheGroupThatItIsMovedTo) {
    auto button = Add("button", 0, 0, 100, 100)->AddComponent<Button>();
    auto group = Add("group", 0, 0, 100, 100);
    group->AddComponent<CanvasGroup>()->SetInteractable(false);
    world.Step();
    // First into the group that is switched off, then back to the root, so both the loss and the
    // return of interactability are checked. The frame before each check lets the move take
    // effect.
    for (const Object& parent : {group, root}) {
        button->Owner().SetParent(parent, false);
        world.Step();
        EXPECT_EQ(button->IsInteractable(), parent == root);
    }
}

TEST_F(ControlsTest, ADropdownShowsItsListUntilOneIsPicked) {
    // The panel hangs from the box's lower edge at y 400 and its rows are 20 high, so the options
    // lie at y 380 to 400, 360 to 380 and 340 to 360. A tap at y 350 therefore hits the third,
    // index 2. "panel#1" is the panel's second component, the ToggleGroup.
    auto box = Load(R"({"name": "box", "components": [
        {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0],
         "anchoredPosition": [100, 400], "sizeDelta": [100, 20]},
        {"type": "Engine.UI.Image"}, {"type": "Engine.UI.Dropdown", "template": "panel"}],
        "children": [{"name": "panel", "components": [
            {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 1],
             "sizeDelta": [100, 20]}, {"type": "Engine.UI.ToggleGroup"}],
            "children": [{"name": "row", "components": [
                {"type": "Engine.RectTransform", "anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1],
                 "sizeDelta": [100, 20]},
                {"type": "Engine.UI.Text"},
                {"type": "Engine.UI.Toggle", "group": "panel#1"}]}]}]})");
    auto dropdown = box->Get<Dropdown>();
    dropdown->AddOptions({"red", "green", "blue"});
    dropdown->onValueChanged += Note<EventAction_int>("picked");
    // Tells from the texts found below the box whether the list is open. The template's row has a
    // Text too, but it isn't found while the list is closed, so an empty result means closed.
    const auto labels = [&] {
        std::vector<std::string> texts;
        for (const auto& text : box->GetInChildren<Text>()) texts.push_back(text->GetText());
        return texts;
    };
    EXPECT_THAT(labels(), IsEmpty());
    Tap(150, 410);
    EXPECT_THAT(labels(), ElementsAre("red", "green", "blue"));
    Tap(150, 350);  // the third one
    EXPECT_THAT(Heard(), ElementsAre("picked 2"));
    EXPECT_THAT(labels(), IsEmpty());
    Tap(150, 410);
    // Picking the option that is already chosen closes the list but tells nobody, since the value
    // stays the same.
    Tap(150, 350);  // the same again
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_THAT(labels(), IsEmpty());
    Tap(150, 410);
    Tap(700, 100);  // elsewhere
    EXPECT_THAT(labels(), IsEmpty());
    Tap(150, 410);
    // Hiding the box closes an open list, so it must not be there when the box comes back.
    box->SetActive(false);
    box->SetActive(true);
    EXPECT_THAT(labels(), IsEmpty());
    EXPECT_THAT(Heard(), IsEmpty());
}

}  // namespace
