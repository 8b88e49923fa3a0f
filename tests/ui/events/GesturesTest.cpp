/*
 * Feeds frames of raw touches into the engine and checks the gestures made of them: starts, ends,
 * cancels, swipes, pinches and taps. The fixture listens to the static events of Gestures and
 * writes each one down as a line. Frame() sets the fingers, runs one step and returns the lines
 * from that step, so the tests read as a sequence of frames. Both distance and time matter: how
 * far a finger went and how long it stayed tell a tap from a swipe.
 */
#include "ui/events/Gestures.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Format.h"
#include "support/TestEngine.h"
#include "ui/RegisterTypes.h"

using engine::TouchPhase;
using testing::ElementsAre;

namespace {

class GesturesTest : public testing::Test {
protected:
    GesturesTest() {
        ui::RegisterTypes(world.engine.types);
        Gestures::CheckInstance();
        world.Step();
        // Makes a listener that writes the finger's index and the touch count after the event's
        // name, such as "start1 of 2".
        const auto touch = [this](const char* what) {
            return Gestures::TouchHandler([=, this](const Gesture& g) {
                heard.push_back(base::Format("{0}{1} of {2}", what, g.fingerIndex, g.touchCount));
            });
        };
        Gestures::On_TouchStart += touch("start");
        Gestures::On_TouchUp += touch("up");
        Gestures::On_TouchCancel += touch("cancel");
        Gestures::On_SwipeStart +=
            SwipeBeganHandler([this](const PackageObject&) { heard.push_back("swipe"); });
        Gestures::On_Swipe += SwipeMovedHandler(Note("by"));
        Gestures::On_SwipeEnd += SwipeEndedHandler(Note("end"));
        Gestures::On_Pinch += PinchChangedHandler([this](const PackageObject& object) {
            heard.push_back(base::Format("pinch {0}", dynamic_cast<Gesture&>(*object).deltaPinch));
        });
        Gestures::On_SimpleTap += TapHandler([this](const PackageObject& object) {
            heard.push_back(base::Format("tap {0}", dynamic_cast<Gesture&>(*object).position.x));
        });
    }
    // The events are static and outlive the fixture, while their listeners hold a pointer to it.
    // Without the clearing, the next test would call into a destroyed object; it also removes
    // listeners that a test added itself.
    ~GesturesTest() override {
        for (auto* event : {&Gestures::On_TouchStart, &Gestures::On_TouchUp, &Gestures::On_TouchCancel})
            event->Clear();
        Gestures::On_SwipeStart.Clear();
        Gestures::On_Swipe.Clear();
        Gestures::On_SwipeEnd.Clear();
        Gestures::On_Pinch.Clear();
        Gestures::On_SimpleTap.Clear();
    }
    // The listener keeps the bare pointer to the name, so it has to be a literal or something else
    // that lives as long.
    std::function<void(const PackageObject&)> Note(const char* what) {
        return [=, this](const PackageObject& object) {
            const auto& by = dynamic_cast<Gesture&>(*object).swipeVector;
            heard.push_back(base::Format("{0} {1} {2}", what, by.x, by.y));
        };
    }
    // A frame with these fingers; returns what was heard in it.
    std::vector<std::string> Frame(std::vector<engine::Touch> touches, float seconds = 0.1f) {
        heard.clear();
        // The new list replaces the old one, so a finger that is left out has vanished without an
        // end.
        world.engine.input->touches = std::move(touches);
        world.Step(seconds);
        return heard;
    }
    static engine::Touch Finger(int32_t id, float x, float y, TouchPhase phase = TouchPhase::Moved) {
        return {.fingerId = id, .position = {x, y}, .phase = phase};
    }

    test::TestEngine world;
    std::vector<std::string> heard;
};

TEST_F(GesturesTest, TellTapsFromSwipes) {
    EXPECT_THAT(Frame({Finger(0, 5, 5, TouchPhase::Began)}), ElementsAre("start0 of 1"));
    // 3 units away from the start is still no swipe, so nothing is told and a tap remains
    // possible.
    EXPECT_THAT(Frame({Finger(0, 8, 5)}), ElementsAre());
    // The lifted finger no longer counts, hence "of 0". The tap comes after the up and carries the
    // last position, 7, not the 5 where it began.
    EXPECT_THAT(Frame({Finger(0, 7, 5, TouchPhase::Ended)}), ElementsAre("up0 of 0", "tap 7"));
    EXPECT_EQ(Gestures::Current()->touchCount, 0);

    Frame({Finger(0, 5, 5, TouchPhase::Began)});
    EXPECT_THAT(Frame({Finger(0, 5, 5, TouchPhase::Ended)}, 1), ElementsAre("up0 of 0"));  // too long

    Frame({Finger(3, 5, 5, TouchPhase::Began)});
    // 20 units are enough for a swipe. It starts and moves in the same frame, and the first move
    // holds the whole way since the touch began.
    EXPECT_THAT(Frame({Finger(3, 25, 5)}), ElementsAre("swipe", "by 20 0"));
    // A move tells the way since the last frame, from (25, 5) to (5, 6).
    EXPECT_THAT(Frame({Finger(3, 5, 6)}), ElementsAre("by -20 1"));
    // The end tells the whole way from the start, (5, 6) - (5, 5). Though the finger is nearly
    // back where it began, what was once a swipe gives no tap.
    EXPECT_THAT(Frame({Finger(3, 5, 6, TouchPhase::Ended)}), ElementsAre("up3 of 0", "end 0 1"));
}

TEST_F(GesturesTest, FollowSeveralFingers) {
    Frame({Finger(0, 0, 0, TouchPhase::Began)});
    EXPECT_THAT(Frame({Finger(0, 0, 0), Finger(1, 100, 0, TouchPhase::Began)}), ElementsAre("start1 of 2"));
    // The distance between the fingers grew from 100 to 105. With two fingers down this is a pinch
    // and no swipe.
    EXPECT_THAT(Frame({Finger(0, 0, 0), Finger(1, 105, 0)}), ElementsAre("pinch 5"));
    // Finger 1 is cancelled by its phase; finger 0 is missing from the frame and is cancelled as
    // well, each with the count of those still left.
    EXPECT_THAT(Frame({Finger(1, 105, 0, TouchPhase::Canceled)}),
                ElementsAre("cancel1 of 1", "cancel0 of 0"));
    EXPECT_THAT(Frame({Finger(1, 0, 0, TouchPhase::Ended)}), ElementsAre());  // never began
}

TEST_F(GesturesTest, SurviveTheirListeners) {
    // The exception has to end up in the log without breaking the gesture: the up and the tap of
    // the same finger must still be told in the next frame.
    Gestures::On_TouchStart +=
        Gestures::TouchHandler([](const Gesture&) { throw std::runtime_error("broken"); });
    Frame({Finger(0, 5, 5, TouchPhase::Began)});
    EXPECT_TRUE(world.Logged("broken"));
    EXPECT_THAT(Frame({Finger(0, 5, 5, TouchPhase::Ended)}), ElementsAre("up0 of 0", "tap 5"));
}

}  // namespace
