/*
 * Checks how the screen's measures are read from Java's answers, and how results from Java
 * listeners reach the main thread. For the measures, a test plants an answer in a static Java
 * method and compares what DeviceTool makes of it. The listeners are called through their Java
 * side, and their callbacks wait in SdkScheduler until world.Step.
 */
#include "platform/DeviceTool.h"

#include <gtest/gtest.h>

#include "app/JavaSide.h"
#include "core/UpdateOrder.h"
#include "platform/JavaListeners.h"
#include "platform/SdkScheduler.h"
#include "support/TestEngine.h"

using namespace Kestrel;

namespace {

class DeviceToolTest : public testing::Test {
protected:
    // Registers the class anew after each change, so that the engine's Java side has the current
    // answer.
    void Answer(const char* method, engine::JavaValue value) {
        java.deviceTool.statics[method] = [value](const engine::JavaArguments&) { return value; };
        java.Register(*world.engine.java);
    }

    app::JavaSide java;
    test::TestEngine world;
    // Starts with ones, so that a zero in the result must have been written by the call.
    engine::Rect area{1, 1, 1, 1};
    int32_t width = 1, height = 1;
};

TEST_F(DeviceToolTest, ReadsTheNotchAnswer) {
    // The fields are x, y, width and height of the area, then width and height of the screen.
    // Fields after the sixth are ignored, and with fewer than six everything becomes zero. A
    // single field that can't be read, such as "x" or a number too large for 32 bits, becomes zero
    // alone, and the others keep their values.
    struct {
        const char* answer;
        engine::Rect area;
        int32_t width, height;
    } cases[] = {{"0_80_1080_2160_1080_2400", {0, 80, 1080, 2160}, 1080, 2400},
                 {"0.5_80_1080_2160_1080_2400_7_8", {0.5f, 80, 1080, 2160}, 1080, 2400},
                 {"0_80_1080_2160_1080", {}, 0, 0},
                 {"", {}, 0, 0},
                 {"x_80_1080_2160_99999999999_2400", {0, 80, 1080, 2160}, 0, 2400}};
    for (const auto& c : cases) {
        Answer("getNotchScreenInfo", std::string(c.answer));
        DeviceTool::GetScreenSafeAreaFix(area, width, height);
        EXPECT_EQ(area, c.area) << c.answer;
        EXPECT_EQ(width, c.width) << c.answer;
        EXPECT_EQ(height, c.height) << c.answer;
    }
}

TEST_F(DeviceToolTest, TakesTheNotchOffBothSides) {
    world.engine.device.screenWidth = 1080;
    world.engine.device.screenHeight = 2400;
    Answer("getNotchScreenHeight", 60.0f);
    DeviceTool::GetScreenSafeArea(area, width, height);
    // The notch comes off left and right: 1080 - 2 * 60 = 960, beginning at 60. The height stays
    // whole, and the two separate results are set to zero.
    EXPECT_EQ(area, (engine::Rect{60, 0, 960, 2400}));
    EXPECT_EQ(width, 0);
    EXPECT_EQ(height, 0);
}

TEST_F(DeviceToolTest, ListenersCallBackOnTheMainThread) {
    world.engine.types.Add<SdkScheduler>(UpdateOrder::SdkScheduler);
    SdkScheduler::CheckInstance();
    std::string heard;

    auto tool = std::make_shared<ImageTool::ImageToolListener>();
    auto toolInJava = AsJava(tool);
    tool->CompleteDelegate = [&](bool ok, const std::string& json) { heard += ok ? json : "no"; };
    toolInJava->Call("onCallback", true, std::string("a"));
    toolInJava->Call("onCallback", true, std::string("b"));  // one shot

    auto network = std::make_shared<NetWorkState::NetWorkStateReceiverListener>();
    AsJava(network)->Call("onComplete", int32_t(2), std::string("wifi"));  // no callback set
    // The state is there before any step, so it is stored during the call and doesn't depend on a
    // callback.
    EXPECT_EQ(NetWorkState::curState(), 2);
    EXPECT_EQ(NetWorkState::curMsg(), "wifi");

    auto path = std::make_shared<engine::JavaObject>();
    path->methods["toString"] = [](const engine::JavaArguments&) { return std::string("/p"); };
    auto picker = std::make_shared<ImagePicker::PickListener>();
    picker->callback = [&](const std::string& picked, const std::string& scaled) {
        heard += "[" + picked + "|" + scaled + "]";
    };
    AsJava(picker)->Call("onPick", std::string("x"), std::string("y"));
    // Java may pass objects instead of strings. The first is read through its toString, and the
    // null one becomes an empty string.
    AsJava(picker)->Call("onPick", path, std::shared_ptr<engine::JavaObject>());

    auto gone = std::make_shared<DialogManager::DialogListener>();
    gone->callback = [&] { heard += "gone"; };
    AsJava(gone)->Call("onPick");
    // Drops the listener while its task is still waiting. The task doesn't keep it alive, so
    // "gone" is never heard.
    gone = nullptr;

    EXPECT_EQ(heard, "");
    world.Step();
    // Only the first image answer counts, then both picks follow in the order of their calls.
    EXPECT_EQ(heard, "a[x|y][/p|]");
}

}  // namespace
