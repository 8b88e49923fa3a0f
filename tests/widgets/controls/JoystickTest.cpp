/*
 * Puts fingers on a joystick widget and checks where its parts stand and what its listeners are
 * told. Make() builds the widget from authored data and adds listeners that write into one list,
 * so the order of different events can be compared as well. The tests then press, move and lift
 * fingers through the test world or, in one case, through the text messages of a web page. Heard()
 * returns the list and empties it, so each check sees what has come since the last one.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Format.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLTouch.h"
#include "support/UIWorld.h"
#include "ui/events/Gestures.h"
#include "widgets/RegisterTypes.h"
#include "widgets/controls/UIJoystick.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// 200 pixels wide, around (150, 150).
class JoystickTest : public testing::Test, public test::UIWorld {
protected:
    // The fields are put in directly after the last member of the joystick's data, so they have to
    // begin with a comma.
    void Make(const char* fields = "") {
        widgets::RegisterTypes(world.engine.types);
        Gestures::CheckInstance();
        const std::string tree = base::ReplaceAll(R"({"name": "area", "components": [
            {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
            {"type": "UIJoystick", "visibleRoot": "stick", "thumb": "stick/thumb#0", "bg": "stick/bg#0" FIELDS}],
            "children": [{"name": "stick", "components": [
                {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0],
                 "anchoredPosition": [150, 150], "sizeDelta": [200, 200]}],
                "children": [
                    {"name": "thumb", "components": [{"type": "Engine.RectTransform"}]},
                    {"name": "bg", "components": [{"type": "Engine.RectTransform"}]}]}]})",
                                                  "FIELDS", fields);
        stick = Load(tree.c_str())->Get<UIJoystick>();
        // Begin and end are told with the thumb's offset, rounded here to whole numbers. Updates
        // are merely counted, as their number depends on time.
        const auto note = [this](const char* what) {
            return Callback_float_float([=, this](float x, float y) {
                heard.push_back(base::Format("{0} {1:0} {2:0}", what, x, y));
            });
        };
        stick->AddDragBeginListener(note("begin"));
        stick->AddDragEndListener(note("end"));
        stick->AddDragUpdateListener([this](float, float) { ++updates; });
        // The finger is -1 when the touch is over.
        stick->AddIsTouchedListener([this](bool isTouched, int32_t finger) {
            heard.push_back(base::Format("{0} {1}", isTouched, finger));
        });
        world.Step();
    }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    engine::Transform& Part(const char* path) { return stick->Owner().FindChild(path)->Transform(); }

    engine::Ref<UIJoystick> stick;
    std::vector<std::string> heard;
    int updates = 0;
};

TEST_F(JoystickTest, TheThumbStaysOnItsCircle) {
    Make(R"(, "rotateBG": true)");
    // 150 from the middle, while the stick reaches 100 to each side.
    Down(300, 150);
    EXPECT_THAT(Heard(), IsEmpty());  // beside it
    Up(300, 150);
    Down(150, 150);
    Move(310, 150);
    // The finger is 160 to the right; the thumb stops at 80.
    EXPECT_NEAR(Part("stick/thumb").Place().x, 80, 1e-3f);
    EXPECT_NEAR(Part("stick/bg").LocalRotation().z, std::sin(M_PI / 4), 1e-4f);  // 90 degrees
    for (int i = 0; i < 30; ++i) Move(310, 150);
    // Thirty moves bring about five updates: listeners are told at intervals, not at each move.
    EXPECT_NEAR(updates, 5, 1);
    Up(310, 150);
    // The release is told before the end of the drag, and the end still carries the last offset,
    // although the thumb then returns to 0.
    EXPECT_THAT(Heard(), ElementsAre("True 0", "begin 0 0", "False -1", "end 80 0"));
    EXPECT_EQ(Part("stick/thumb").Place().x, 0);
}

TEST_F(JoystickTest, ItsBackgroundTurnsBack) {
    root->Get<Canvas>()->SetMode(RenderMode::ScreenSpaceOverlay);
    Make(R"(, "rotateBG": true)");
    Down(150, 150);
    Move(200, 150);
    // Back in the middle there is no direction to turn to, so the quarter turn from the move
    // before must be undone exactly.
    Move(150, 150);
    Up(150, 150);
    EXPECT_EQ(Part("stick/bg").LocalRotation(), engine::Quaternion());
}

TEST_F(JoystickTest, ItComesToTheFingerWithinItsRegion) {
    Make(R"(, "mode": 2)");
    // In this mode the whole stick moves under the finger and returns when it lifts. 380 is the
    // last x at which it does so; 381 is already outside.
    Down(380, 100);
    EXPECT_NEAR(Part("stick").Position().x, 380, 1e-3f);
    Up(380, 100);
    EXPECT_NEAR(Part("stick").Position().x, 150, 1e-3f);
    Heard();
    Down(381, 100);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(JoystickTest, AfterAResizeItGoesHomeToItsCorner) {
    Make(R"(, "mode": 2)");
    Down(300, 100);
    Up(300, 100);
    root->Transform().AsRect()->SetSizeDelta({1400, 500});
    world.Step();
    Down(300, 100);
    Up(300, 100);
    // Anchored 150 from the lower left corner, so a wider canvas must not shift its home.
    EXPECT_NEAR(Part("stick").Position().x, 150, 1e-3f);
}

TEST_F(JoystickTest, FadedAwayItComesBackToTheFinger) {
    Make();
    // Takes the place of the stick made above and has no listeners, so only its state is checked.
    stick = Load(R"({"name": "stick", "components": [
        {"type": "Engine.RectTransform", "sizeDelta": [200, 200]},
        {"type": "UIJoystick", "visibleRoot": "", "mode": 1, "isAutoFade": true}],
        "children": [{"name": "thumb", "components": [{"type": "Engine.RectTransform"}]}]})")
                ->Get<UIJoystick>();
    const engine::Vector3 home = stick->Transform().Position();
    for (const float x : {700.0f, 800.0f}) {
        // Inactive while untouched, yet it has to notice the finger and come back to it. The
        // second round checks that it has faded again and still knows its home.
        EXPECT_FALSE(stick->Owner().IsActive());
        Down(x, 300);
        EXPECT_TRUE(stick->Owner().IsActive());
        EXPECT_NEAR(stick->Transform().Position().x, x, 1e-3f);
        Move(x + 10, 300);
        Up(x + 10, 300);
        EXPECT_NEAR(stick->Transform().Position().x, home.x, 1e-3f);
    }
}

TEST_F(JoystickTest, ListenersMayEndItAtOnce) {
    Make();
    // Added after the noting listener, so "True 0" is noted before the reset. After it no drag may
    // begin, and the release is told once.
    stick->AddIsTouchedListener([this](bool isTouched, int32_t) {
        if (isTouched) stick->ResetJoystick();
    });
    Down(150, 150);
    EXPECT_THAT(Heard(), ElementsAre("True 0", "False -1"));
}

// A page may lose a finger's end.
TEST_F(JoystickTest, AFingerThatBeginsAgainElsewhereLeavesIt) {
    WebGLChannelAgent::platSetting = engine::CreateAsset<WebGLPlatSetting>();
    WebGLChannelAgent::platSetting->platType = WebGLPlatType::Weixin;
    Make();
    // Finger number, x and y. The second start of finger 1 comes without an end of the first,
    // which counts as its end: the stick lets go, and the move that follows belongs to a touch
    // outside it.
    WebGLTouch::OnWebTouchStart("1,150,150");
    WebGLTouch::OnWebTouchStart("1,600,150");
    WebGLTouch::OnWebTouchMove("1,610,150");
    EXPECT_EQ(Part("stick/thumb").Place().x, 0);
    EXPECT_THAT(Heard(), ElementsAre("True 1", "begin 0 0", "end 0 0", "False -1"));

    Tap(900, 400);  // the gestures know of no finger since
    WebGLTouch::OnWebTouchStart("1,150,150");
    Heard();
    // After 2.9 seconds without news of the finger the stick still holds on; a few steps later it
    // gives up. It then tells the release but no end of a drag.
    for (int i = 0; i < 29; ++i) world.Step(0.1f);
    EXPECT_THAT(Heard(), IsEmpty());
    world.Steps(10);
    EXPECT_THAT(Heard(), ElementsAre("False -1"));

    // The stick is destroyed from within its own notification, so neither the release nor a new
    // touch may be told after "end".
    stick->AddDragEndListener([this](float, float) { engine::DestroyImmediate(&stick->Owner()); });
    WebGLTouch::OnWebTouchStart("1,150,150");
    WebGLTouch::OnWebTouchStart("1,150,150");
    EXPECT_THAT(Heard(), ElementsAre("True 1", "begin 0 0", "end 0 0"));
}

TEST_F(JoystickTest, HiddenOrBelowAWindowItIsDeaf) {
    Make();
    stick->Owner().SetActive(false);
    Tap(150, 150);
    stick->Owner().SetActive(true);
    // Covers the stick, so the tap belongs to the window.
    auto window = Add("window", 0, 0, 1000, 500);
    Tap(150, 150);
    EXPECT_THAT(Heard(), IsEmpty());
    window->SetActive(false);
    Down(150, 150);
    // A canceled touch tells the release, but, unlike a lifted finger, no end of the drag.
    Touch(engine::TouchPhase::Canceled, 150, 150);
    EXPECT_THAT(Heard(), ElementsAre("True 0", "begin 0 0", "False -1"));
}

}  // namespace
