/*
 * Loads small objects from JSON text, switches their buttons and toggles by touch or by call, and
 * checks what the components beside them change: gray levels, shown objects, colours, sprites and
 * an animator's parameter. The fixture registers the widget types first, because the JSON names
 * components by type. In that text "off#2" points at a component of the child "off", counted from
 * 0 with the transform as number 0, and "#2" at one of the object itself. Some results are checked
 * right after the call and others after a step of the world, and that difference is part of what
 * is tested.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/AnimatorController.h"
#include "support/UIWorld.h"
#include "ui/canvas/CanvasGroup.h"
#include "widgets/RegisterTypes.h"
#include "widgets/controls/ButtonEx.h"
#include "widgets/controls/ControlExtensions.h"
#include "widgets/controls/ToggleReactions.h"
#include "widgets/effects/UIGrayscale.h"

using engine::Ref;
using namespace Kestrel;

namespace {

class ReactionsTest : public testing::Test, protected test::UIWorld {
protected:
    ReactionsTest() { widgets::RegisterTypes(world.engine.types); }
};

TEST_F(ReactionsTest, AButtonIsGreyedByItsStates) {
    auto button = Load(R"({"name": "button", "components": [
        {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0]},
        {"type": "Engine.UI.Image"}, {"type": "UIGrayscale"},
        {"type": "Kestrel.ButtonEx"}, {"type": "Kestrel.ButtonActivator", "objects": ["shown", "hidden"]},
        {"type": "Kestrel.ButtonTransition", "gryascale": "#2", "normalGray": 0,
         "pressedGray": 100, "disabledGray": 255}],
        "children": [{"name": "shown"}, {"name": "hidden", "active": false}]})");
    const auto gray = button->Get<UIGrayscale>();
    EXPECT_EQ(gray->GrayScale(), 0);
    Down(50, 50);
    EXPECT_EQ(gray->GrayScale(), 100);
    Up(50, 50);
    // The children are named for the state they start in, and the click flips both.
    EXPECT_FALSE(button->FindChild("shown")->IsActive());
    EXPECT_TRUE(button->FindChild("hidden")->IsActive());
    button->Get<ButtonEx>()->SetInteractable(false);
    EXPECT_EQ(gray->GrayScale(), 255);
    button->SetActive(false);
    // The gray is changed from outside while the button is inactive. Enabling it must apply the
    // current state again, here disabled with 255, and not keep this 0.
    gray->SetGrayScale(0);
    button->SetActive(true);
    EXPECT_EQ(gray->GrayScale(), 255);
}

// The tap selects it, and a selected button shows no state.
TEST_F(ReactionsTest, ATappedButtonGetsItsColourBack) {
    auto button = Load(R"({"name": "button", "components": [
        {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0]},
        {"type": "Engine.UI.Image"}, {"type": "UIGrayscale"}, {"type": "Kestrel.ButtonEx"},
        {"type": "Kestrel.ButtonTransition", "gryascale": "#2", "normalGray": 0, "highlightedGray": 0,
         "disabledGray": 255}]})");
    const auto gray = button->Get<UIGrayscale>();
    const auto control = button->Get<ButtonEx>();
    const auto group = root->AddComponent<CanvasGroup>();
    // Two ways to switch the button off: its own flag, which acts within the call, and a canvas
    // group above it, which gets a step before the result is checked.
    const std::function<void(bool)> switches[] = {[&](bool isOn) { control->SetInteractable(isOn); },
                                                  [&](bool isOn) {
                                                      group->SetInteractable(isOn);
                                                      world.Step();
                                                  }};
    for (const auto& turn : switches) {
        Tap(50, 50);
        EXPECT_EQ(EventSystem::SelectedObject(), button);
        turn(false);
        EXPECT_EQ(gray->GrayScale(), 255);
        // Losing its interactability takes the selection away from the button as well.
        EXPECT_FALSE(EventSystem::SelectedObject());
        control->Select();
        turn(true);
        EXPECT_EQ(gray->GrayScale(), 0);
    }
}

TEST_F(ReactionsTest, AToggleInItsOwnListsEnds) {
    EXPECT_TRUE(Load(R"({"name": "toggle", "components": [{"type": "Engine.UI.Toggle", "isOn": false},
        {"type": "Kestrel.ToggleActivator", "actives": [""], "deactives": [""]}]})")
                    ->IsActive());
}

TEST_F(ReactionsTest, AToggleSetsOffAllThatStandBesideIt) {
    auto object = Load(R"({"name": "toggle", "components": [{"type": "Engine.RectTransform"},
        {"type": "Engine.UI.Image"}, {"type": "Engine.UI.Toggle"},
        {"type": "Kestrel.ToggleActivator", "actives": ["on"], "deactives": ["off"],
         "activesOnly": ["only"]},
        {"type": "Kestrel.ToggleInteractable", "deactives": ["off#2"]},
        {"type": "Kestrel.ToggleColor", "graphic": "off#1", "toggledColor": [1, 0, 0, 0], "transitTime": 1},
        {"type": "Kestrel.UIToggleSprite"}],
        "children": [{"name": "on"}, {"name": "only", "active": false},
                     {"name": "off", "components": [{"type": "Engine.RectTransform"},
                      {"type": "Engine.UI.Image"}, {"type": "Engine.UI.Button"}]}]})");
    const auto toggle = object->Get<Toggle>();
    const auto graphic = object->FindChild("off")->Get<Image>();
    int heard = 0;
    ToggleExtensions::AddClickListener(*toggle, [&](bool) { ++heard; });
    const auto marked = engine::CreateAsset<engine::Sprite>();
    object->Get<UIToggleSprite>()->toggledSprite = marked;
    // The toggle starts off and its reactions have applied that on loading: "on" isn't marked
    // inactive in the JSON, yet it is hidden already.
    EXPECT_FALSE(object->FindChild("on")->IsActive());
    EXPECT_TRUE(graphic->Get<Selectable>()->Interactable());

    world.Steps(2);
    toggle->SetIsOn(true);
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(object->Get<Image>()->ActiveSprite(), marked);
    EXPECT_TRUE(object->FindChild("on")->IsActive());
    EXPECT_FALSE(object->FindChild("off")->IsActive());
    EXPECT_FALSE(graphic->Get<Selectable>()->Interactable());
    // A quarter of the transit time of 1 takes alpha from 1 to 0.75. The colour moves on although
    // "off" is inactive by now, since the component that drives it sits on the toggle.
    world.Step(0.25f);
    EXPECT_FLOAT_EQ(graphic->Color().a, 0.75f);
    toggle->SetIsOn(false);  // from the colour reached so far
    // The "activesOnly" list works one way: turning on showed this child, and turning off leaves
    // it shown.
    EXPECT_TRUE(object->FindChild("only")->IsActive());
    world.Step(0.25f);
    // The way back starts at 0.75 and takes the full time again: 0.75 + 0.25 * 0.25 = 0.8125.
    EXPECT_FLOAT_EQ(graphic->Color().a, 0.8125f);
    toggle->SetIsOn(true);
    // Five steps make 1.25, more than the transit time, so the colour arrives. At alpha 0 the
    // graphic is switched off, and the way back has to switch it on again.
    for (int i = 0; i < 5; ++i) world.Step(0.25f);
    EXPECT_FALSE(graphic->IsEnabled());
    toggle->SetIsOn(false);
    for (int i = 0; i < 5; ++i) world.Step(0.25f);
    EXPECT_TRUE(graphic->IsEnabled());
    EXPECT_EQ(graphic->Color(), engine::Color());
}

TEST_F(ReactionsTest, AColourThatHidesCanBeTakenBackAtOnce) {
    auto object = Load(R"({"name": "toggle", "components": [{"type": "Engine.RectTransform"},
        {"type": "Engine.UI.Image"}, {"type": "Engine.UI.Toggle"},
        {"type": "Kestrel.ToggleColor", "graphic": "#1", "toggledColor": [1, 1, 1, 0], "transitTime": 0}]})");
    // With a transit time of 0 the colour is set within the call, so no step is needed between the
    // two switches.
    object->Get<Toggle>()->SetIsOn(true);
    EXPECT_EQ(object->Get<Image>()->Color().a, 0);
    object->Get<Toggle>()->SetIsOn(false);
    EXPECT_EQ(object->Get<Image>()->Color().a, 1);
    EXPECT_TRUE(object->Get<Image>()->IsEnabled());
}

// The image's own sprite may come while another one is shown.
TEST_F(ReactionsTest, AToggledSpriteCoversTheImagesOwn) {
    auto object = Load(R"({"name": "toggle", "components": [{"type": "Engine.RectTransform"},
        {"type": "Engine.UI.Image"}, {"type": "Engine.UI.Toggle", "isOn": true}]})");
    auto own = engine::CreateAsset<engine::Sprite>("own");
    // The component is added while the object is inactive, so that it has its sprite before it is
    // first enabled. The toggle is on already, and enabling alone must show the sprite.
    object->SetActive(false);
    auto reaction = object->AddComponent<UIToggleSprite>();
    reaction->toggledSprite = engine::CreateAsset<engine::Sprite>("toggled");
    object->SetActive(true);
    const auto image = object->Get<Image>();
    image->SetSprite(own);
    EXPECT_EQ(image->ActiveSprite()->Name(), "toggled");
    object->Get<Toggle>()->SetIsOn(false);
    EXPECT_EQ(image->ActiveSprite(), own);
}

TEST_F(ReactionsTest, AnAnimatorHearsOfTheToggleOnceItRuns) {
    // Must come before Load, which has to find the animator by the type name in the JSON.
    world.engine.types.Add<engine::Animator>();
    auto object = Load(R"({"name": "toggle", "components": [{"type": "Engine.UI.Toggle"},
        {"type": "Kestrel.ToggleAnimator", "animator": "door#1", "stateName": "open"}],
        "children": [{"name": "door", "active": false, "components": [{"type": "Engine.Animator"}]}]})");
    const auto door = object->FindChild("door")->Get<engine::Animator>();
    auto controller = engine::CreateAsset<engine::AnimatorController>();
    controller->parameters = {{"open", engine::AnimatorParameterType::Bool}};
    controller->OnEnable();
    door->SetController(controller);
    world.Step();
    // The door is inactive, so its animator doesn't take the value yet. It arrives with the first
    // step after the door is shown, not at the moment of showing.
    object->Get<Toggle>()->SetIsOn(true);
    world.Step();
    door->Owner().SetActive(true);
    EXPECT_FALSE(door->GetBool("open"));
    world.Step();
    EXPECT_TRUE(door->GetBool("open"));
    object->Get<Toggle>()->SetIsOn(false);
    // Once the animator runs, a switch reaches it within the call.
    EXPECT_FALSE(door->GetBool("open"));
}

}  // namespace
