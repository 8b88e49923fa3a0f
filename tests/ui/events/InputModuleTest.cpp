/*
 * Sends touches and mouse states through a UI world and checks which objects hear of them, and in
 * what order. The components defined here write their name and the event into one shared list,
 * which Heard() hands over and empties between steps. The raycast tests need no listeners: Under()
 * lists what lies at a point, front first. The last test sets the UI against Gestures, where a
 * finger should belong to one of the two.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/UIWorld.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/events/EventTrigger.h"
#include "ui/events/ExecuteEvents.h"
#include "ui/events/Gestures.h"
#include "ui/events/ICanvasRaycastFilter.h"
#include "ui/masks/RectMask2D.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Outside the fixture because the components write to it and know nothing of the test. The
// fixture's constructor empties it, so nothing is carried over from the test before.
std::vector<std::string> heard;

// Notes its name and the event.
class Pressable : public engine::Component,
                  public IPointerEnterHandler,
                  public IPointerExitHandler,
                  public IPointerDownHandler,
                  public IPointerUpHandler,
                  public IPointerClickHandler {
    TYPED(Pressable, engine::Component, "Pressable")

    void OnPointerEnter(const PointerEvent&) override { Note("enter"); }
    void OnPointerExit(const PointerEvent&) override { Note("exit"); }
    void OnPointerDown(const PointerEvent&) override { Note("down"); }
    void OnPointerUp(const PointerEvent&) override { Note("up"); }
    void OnPointerClick(const PointerEvent&) override { Note("click"); }
    void Note(const char* event) { heard.push_back(Name() + " " + event); }
};
class Draggable : public engine::Component,
                  public IBeginDragHandler,
                  public IDragHandler,
                  public IEndDragHandler,
                  public IDropHandler {
    TYPED(Draggable, engine::Component, "Draggable")

    void OnBeginDrag(const PointerEvent&) override { heard.push_back(Name() + " begin"); }
    void OnDrag(const PointerEvent& e) override {
        // The delta is the way since the last move, cut to a whole number.
        heard.push_back(Name() + " by " + std::to_string(int(e->delta.x)));
    }
    void OnEndDrag(const PointerEvent&) override { heard.push_back(Name() + " end"); }
    void OnDrop(const PointerEvent& e) override {
        // Names both sides: this object receives, pointerDrag is the one being dragged. It must
        // still be set when the drop is told.
        heard.push_back(Name() + " gets " + e->pointerDrag->Name());
    }
};
// Lets rays through where x is below 150, which is the left half of the panel that stands at x 100
// to 200.
class LeftHalf : public engine::Component, public ICanvasRaycastFilter {
    TYPED(LeftHalf, engine::Component, "LeftHalf")
    bool IsRaycastLocationValid(engine::Vector2 at, const engine::Ref<engine::Camera>&) override {
        return at.x < 150;
    }
};

class InputModuleTest : public testing::Test, public test::UIWorld {
protected:
    InputModuleTest() {
        auto& types = world.engine.types;
        types.Add<Pressable>();
        types.Add<Draggable>();
        types.Add<LeftHalf>();
        heard.clear();
    }
    ~InputModuleTest() override {  // these outlive the engine
        ExecuteEvents::SetTrackClickActoin({});
        EventSystem::SetIsUseRaycastStopDebug(false);
        EventSystem::SetIsUseRaycastStopOptimize(false);
    }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }

    // The names of all that is hit there, the first one in front.
    std::vector<std::string> Under(float x, float y, int32_t finger = 0) {
        // Casts at once, without a touch or a frame. The finger's id matters to the swipe test,
        // where rays are stopped for single fingers.
        PointerEventData at;
        at.pointerId = finger;
        at.position = {x, y};
        std::vector<RaycastResult> hits;
        EventSystem::RaycastAll(at, hits);
        std::vector<std::string> names;
        for (const auto& hit : hits) names.push_back(hit.sceneObject->Name());
        return names;
    }
};

TEST_F(InputModuleTest, HitsWhatIsDrawnLastFirst) {
    auto back = Add("back", 100, 100, 100, 100), inside = Add("inside", 0, 0, 50, 50, back);
    auto front = Add("front", 100, 100, 100, 100);
    EXPECT_THAT(Under(120, 120), ElementsAre("front", "inside", "back"));
    // "inside" stands in the lower left corner of "back" and ends at 150, so it is missed here.
    EXPECT_THAT(Under(199, 199), ElementsAre("front", "back"));
    // The right edge doesn't belong to the rectangle: 100 + 100 = 200 is already outside.
    EXPECT_THAT(Under(200, 150), IsEmpty());
    // Scaling grows the object from its lower left corner, so it now reaches x 300 while "back"
    // still ends at 200.
    front->Transform().SetLocalScale({2, 2, 2});
    EXPECT_THAT(Under(299, 150), ElementsAre("front"));

    // Canvases: by order, then as they stand in the tree.
    auto popup = AddCanvas("popup", root), other = AddCanvas("other", nullptr);
    Add("on popup", 100, 100, 100, 100, popup);
    Add("on other", 100, 100, 100, 100, other);
    // Neither canvas has an order of its own yet, so the tree decides: "other" stands after the
    // root and everything in it.
    EXPECT_THAT(Under(180, 180), ElementsAre("on other", "on popup", "front", "back"));
    popup->Get<Canvas>()->SetOverrideSorting(true);
    popup->Get<Canvas>()->SetSortingOrder(5);
    EXPECT_THAT(Under(180, 180), ElementsAre("on popup", "on other", "front", "back"));
    // An overlay canvas lies in front of the others whatever their order, so the popup's 5 no
    // longer helps it.
    other->Get<Canvas>()->SetMode(RenderMode::ScreenSpaceOverlay);
    EXPECT_THAT(Under(180, 180), ElementsAre("on other", "on popup", "front", "back"));
}

TEST_F(InputModuleTest, PassesWhatCantBeTouched) {
    auto panel = Add("panel", 100, 100, 100, 100), image = Add("image", 0, 0, 100, 100, panel);
    // Two ways to let rays pass are tried in turn, not being a target and not being rendered;
    // either way the panel behind is hit instead.
    image->Get<Image>()->SetRaycastTarget(false);
    EXPECT_THAT(Under(110, 110), ElementsAre("panel"));
    image->Get<Image>()->SetRaycastTarget(true);
    image->Get<Image>()->SetIsForceRenderingOff(true);
    EXPECT_THAT(Under(110, 110), ElementsAre("panel"));
    image->Get<Image>()->SetIsForceRenderingOff(false);

    // The filter sits on the panel but holds for its children too: at x 160 the image is missed
    // along with it.
    panel->AddComponent<LeftHalf>();
    EXPECT_THAT(Under(110, 110), ElementsAre("image", "panel"));
    EXPECT_THAT(Under(160, 110), IsEmpty());

    // A group that doesn't block rays takes its whole subtree out. The image comes back below with
    // a group of its own that ignores those above, while the panel stays out.
    auto outer = panel->AddComponent<CanvasGroup>();
    outer->SetBlocksRaycasts(false);
    EXPECT_THAT(Under(110, 110), IsEmpty());
    image->AddComponent<CanvasGroup>()->SetIgnoreParentGroups(true);
    EXPECT_THAT(Under(110, 110), ElementsAre("image"));
}

// A canvas of its own order leaves the list's mask, unless it is to be cut off with the list.
TEST_F(InputModuleTest, WhatAMaskHidesCantBeTouched) {
    auto list = Add("list", 100, 100, 100, 100);
    list->AddComponent<RectMask2D>();
    auto canvas = AddCanvas("cell", list);
    canvas->Get<Canvas>()->SetOverrideSorting(true);
    // The button covers x 150 to 250 and the mask ends at 200, so 160 is inside both and 240 is on
    // the hidden half.
    Add("button", 50, 0, 100, 50, canvas);  // half of it is scrolled out
    world.Step();
    EXPECT_THAT(Under(160, 110), ElementsAre("button", "list"));
    EXPECT_THAT(Under(240, 110), ElementsAre("button"));
    canvas->Get<Canvas>()->SetClippedFromOutside(true);
    world.Step();
    EXPECT_THAT(Under(160, 110), ElementsAre("button", "list"));
    EXPECT_THAT(Under(240, 110), IsEmpty());
}

TEST_F(InputModuleTest, ClicksAreBornAndDieOnOneObject) {
    auto button = Add("button", 100, 100, 100, 100), label = Add("label", 0, 0, 50, 50, button);
    button->AddComponent<Pressable>();
    std::string tracked;
    ExecuteEvents::SetTrackClickActoin([&](const auto& object) { tracked = object->Name(); });

    // The label has no handlers, so the events go up to the nearest object that does. The exit
    // follows the click because a lifted finger is over nothing any more.
    Tap(110, 110);  // on the label
    EXPECT_THAT(Heard(),
                ElementsAre("button enter", "button down", "button up", "button click", "button exit"));
    // The tracker is given the object that handled the click, not the label that was hit.
    EXPECT_EQ(tracked, "button");

    Down(110, 110);
    EXPECT_TRUE(EventSystem::IsPointerOverSceneObject(0));
    Move(300, 110);
    EXPECT_FALSE(EventSystem::IsPointerOverSceneObject(0));
    // The up goes to the object that was pressed even though the finger has left it, but a click
    // needs both ends on the same object.
    Up(300, 110);
    EXPECT_THAT(Heard(), ElementsAre("button enter", "button down", "button exit", "button up"));

    Down(110, 110);
    // A cancelled touch releases the button without a click. The two cases below, a finger that
    // vanishes and an event system that is switched off, must look just the same to the button, so
    // that it is never left pressed.
    Touch(engine::TouchPhase::Canceled, 110, 110);
    EXPECT_THAT(Heard(), ElementsAre("button enter", "button down", "button up", "button exit"));
    Down(110, 110);
    world.Step();  // the finger is gone without an end
    EXPECT_THAT(Heard(), ElementsAre("button enter", "button down", "button up", "button exit"));
    Down(110, 110);
    // No frame runs after this, so the release has to happen during the switching off itself.
    events->SetActive(false);
    EXPECT_THAT(Heard(), ElementsAre("button enter", "button down", "button up", "button exit"));
}

TEST_F(InputModuleTest, ADragTakesTheFingerFromTheButton) {
    auto list = Add("list", 0, 0, 300, 300), button = Add("button", 0, 0, 100, 100, list);
    auto bag = Add("bag", 400, 0, 100, 100);
    list->AddComponent<Draggable>();
    bag->AddComponent<Draggable>();
    button->AddComponent<Pressable>();
    Down(50, 50);
    // 5 units are within the slack that a tap is allowed; the 20 units reached by the next move
    // are not.
    Move(55, 50);  // still a tap
    EXPECT_THAT(Heard(), ElementsAre("button enter", "button down"));
    Move(70, 50);
    // The button has no drag handlers, so the drag goes to the list above it and the button is
    // released without a click. The first move tells 15, from 55 to 70, not the 20 since the touch
    // began.
    EXPECT_THAT(Heard(), ElementsAre("list begin", "button up", "list by 15"));
    Move(450, 50);
    Up(450, 50);
    // 450 - 70 = 380. The drop is told to what lies under the finger, and before the end, so the
    // receiver can still see what was dragged.
    EXPECT_THAT(Heard(), ElementsAre("button exit", "list by 380", "bag gets list", "list end"));
}

// A slow frame may hide all of the way but its two ends.
TEST_F(InputModuleTest, AFlickWithinAFrameIsNoTap) {
    auto list = Add("list", 0, 0, 300, 300), button = Add("button", 0, 0, 100, 100, list);
    list->AddComponent<Draggable>();
    button->AddComponent<Pressable>();
    Down(50, 50);
    Heard();
    // The finger was never seen moving, just lifted 40 units away. The module has to make up the
    // begin and the move before it ends the drag, or this would pass for a click. The finger is
    // still over the list, so the list also receives its own drop.
    Up(90, 50);
    EXPECT_THAT(Heard(), ElementsAre("list begin", "button up", "list by 40", "list gets list", "list end",
                                     "button exit"));
    Down(50, 50);
    Heard();
    // The counterpart: 5 units in the same single frame stay a click.
    Up(55, 50);
    EXPECT_THAT(Heard(), ElementsAre("button up", "button click", "button exit"));
}

TEST_F(InputModuleTest, AMouseHoversAndScrolls) {
    Add("button", 100, 100, 100, 100)->AddComponent<Pressable>();
    engine::Mouse& mouse = world.engine.input->mouse;
    // Unlike a finger, a mouse is over things without being pressed, so the enter comes from its
    // position alone.
    mouse = {.present = true, .position = {110, 110}};
    world.Step();
    EXPECT_THAT(Heard(), ElementsAre("button enter"));
    mouse.pressed = true;
    world.Step();
    // The press and the release are flags set for separate frames. After the click there is no
    // exit, as the mouse is still over the button.
    mouse.pressed = false;
    mouse.released = true;
    world.Step();
    EXPECT_THAT(Heard(), ElementsAre("button down", "button up", "button click"));
    // Resets the position along with the flags, which takes the mouse off the button.
    mouse = {.present = true};
    world.Step();
    EXPECT_THAT(Heard(), ElementsAre("button exit"));
}

TEST_F(InputModuleTest, ASwipeCanStopTheRayCasts) {
    Add("image", 0, 0, 100, 100);
    auto module = events->Get<BaseInputModule>();
    EventSystem::UseRaycastStopOptimizeInSwipe(3);
    // A finger's entry takes effect in the second frame after it was made. These frames let that
    // time pass, so the switch is the one thing still missing.
    world.Steps(2);
    EXPECT_THAT(Under(5, 5, 3), ElementsAre("image"));  // the switch is off
    EventSystem::SetIsUseRaycastStopOptimize(true);
    // No further frame is needed: the entry has waited long enough and the switch works at once,
    // for finger 3 alone.
    EXPECT_THAT(Under(5, 5, 3), IsEmpty());
    EXPECT_THAT(Under(5, 5, 2), ElementsAre("image"));
    EXPECT_THAT(Under(5, 5, -1), ElementsAre("image"));  // a free slot is nobody's
    // This question isn't about a certain finger, so finger 3's entry doesn't affect it.
    EXPECT_TRUE(module->IsRaycastHitAny({5, 5}));
    EXPECT_FALSE(module->IsRaycastHitAny({500, 5}));
    // Using it again restarts the wait: after one frame the rays still hit, after the second they
    // are stopped.
    EventSystem::UseRaycastStopOptimizeInSwipe(3);
    world.Step();
    EXPECT_THAT(Under(5, 5, 3), ElementsAre("image"));
    world.Step();
    EXPECT_THAT(Under(5, 5, 3), IsEmpty());
    EventSystem::ClearAllUseRaycastStopOptimizeInSwipe();
    EXPECT_THAT(Under(5, 5, 3), ElementsAre("image"));
    // The two fingers take a slot each. Giving up 1 leaves a free slot ahead of finger 2's, and
    // using 2 again must find its own slot, not take the free one. Otherwise 2 would be entered
    // twice and giving it up once would leave an entry behind, which the check for -1 in all slots
    // would show.
    for (int32_t finger : {1, 2}) EventSystem::UseRaycastStopOptimizeInSwipe(finger);
    EventSystem::UnUseRaycastStopOptimizeInSwipe(1);
    EventSystem::UseRaycastStopOptimizeInSwipe(2);  // goes on in its own slot
    EventSystem::UnUseRaycastStopOptimizeInSwipe(2);
    EXPECT_THAT(EventSystem::s_raycastStopFigerids, testing::Each(-1));
    // The debug switch stops even the question that no finger's entry could affect.
    EventSystem::SetIsUseRaycastStopDebug(true);
    EXPECT_FALSE(module->IsRaycastHitAny({5, 5}));
}

TEST_F(InputModuleTest, AFingerOnTheUIIsNoGesture) {
    auto window = Add("window", 0, 0, 100, 100);
    Gestures::CheckInstance();
    int starts = 0, taps = 0;
    Gestures::On_TouchStart += Gestures::TouchHandler([&](const Gesture&) { ++starts; });
    Gestures::On_SimpleTap += TapHandler([&](const PackageObject&) { ++taps; });
    Down(50, 50);
    // The finger began on the window, so it stays out of the gestures until it is lifted, even
    // though the window is gone by then.
    window->SetActive(false);
    Move(80, 50);
    Up(80, 50);
    EXPECT_EQ(starts + taps, 0);
    // A new finger in the same place finds no window and so counts as a gesture, which shows that
    // the earlier one left nothing blocked.
    Tap(50, 50);
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(taps, 1);
}

}  // namespace
