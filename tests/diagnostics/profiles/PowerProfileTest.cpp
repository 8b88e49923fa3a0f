// The bench for power and load, by its buttons.
#include <gmock/gmock.h>

#include "diagnostics/profiles/Profiles.h"
#include "diagnostics/profiles/WebGLPowerProfile.h"
#include "render/Cameras.h"
#include "support/ProfileWorld.h"
#include "ui/RegisterTypes.h"
#include "ui/controls/Button.h"

using namespace QelEngine::WebGL;

namespace {

class PowerProfile : public test::ProfileWorld {
protected:
    // The battery and the pixel ratio are static so that lambdas without captures can reach them.
    // They outlive a test, which is why they are set again here.
    PowerProfile() {
        ui::RegisterTypes(world.engine.types);
        diagnostics::ConnectProfiles();
        Registry::OpenProfile();
        battery = 80;
        pixelRatio = 2;
        Registry::SetSystemBatteryAsyncAction([](const auto& callback) { callback(battery); });
        Registry::SetPixelRatioAction([] { return pixelRatio; }, [](float value) { pixelRatio = value; });
        panel = engine::SceneObject::Create("panel");
        const auto button = engine::SceneObject::Create("template", panel);
        button->AddComponent<Button>();
        engine::SceneObject::Create("label", button)->AddComponent<Text>();
        console = engine::SceneObject::Create("console")->AddComponent<Text>();
        const auto profile = ProfileOf<WebGLPowerProfile>();
        // The template button and this object are the panel's first two children, so ButtonAt
        // starts counting at 2.
        profile->SetView(button, console, engine::SceneObject::Create("Power", panel));
        profile->Start();
    }

    // In a row: scene, effect, role, UI, pixel ratio, camera scale, override, overdraw, script GC, download,
    // load, test.
    engine::SceneObject& ButtonAt(size_t place) { return *panel->Children()[2 + place]; }
    void Click(size_t place) { ButtonAt(place).Get<Button>()->OnSubmit({}); }
    std::string Label(size_t place) { return ButtonAt(place).GetInChildren<Text>(true)[0]->GetText(); }

    static inline int32_t battery;
    static inline float pixelRatio;
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<Text> console;
};

// The ratio moves in steps of 0.2 between 2.0 and 0.2 and turns round at both ends. Clicks 1 to 9
// go down to step 1, clicks 10 to 18 climb back to step 10, and click 19 goes down to step 9.
TEST_F(PowerProfile, SteppersGoDownAndUpAgain) {
    EXPECT_EQ(Label(4), "PixelRatio(2.0)");
    for (int click = 1; click <= 19; ++click) {
        Click(4);
        const int step = click <= 9 ? 10 - click : click <= 18 ? click - 8 : 9;
        EXPECT_NEAR(pixelRatio, 0.2f * float(step), 1e-5f) << click;
    }
    Click(5);
    EXPECT_EQ(Label(5), "CameraScale 0.95");
    EXPECT_FLOAT_EQ(QelEngine::Cameras::mainCameraScale(), 0.95f);
}

// A failed upload keeps the test's data, and the same button then sends it again instead of
// starting a new test.
TEST_F(PowerProfile, ATestIsReportedAgainUntilItArrives) {
    Click(11);
    EXPECT_EQ(Label(11), "停止并上报");
    Frame(90);
    EXPECT_EQ(console->GetText(), "当前收集时间:90s");
    Click(0);
    Click(3);
    battery = 77;
    host->isWorking = false;
    Click(11);
    EXPECT_EQ(Label(11) + console->GetText(), "继续上报上传失败");
    host->isWorking = host->isSlow = true;
    Click(11);
    // The answer to the click before is still pending, so this one sends nothing: the two names
    // are the failed report and its repetition.
    Click(11);
    EXPECT_EQ(host->names.size(), 2u);
    // The charge went from 80 to 77, a change of -3. Over 90 s, or 1.5 minutes, that is -2 a
    // minute, although the minutes are written as 1.
    EXPECT_THAT(host->files["hero_power.csv"],
                testing::EndsWith(", 80, 77, 1, -3, -2, PixelRatio:2; 隐藏场景; 隐藏UI; \n"));
    host->Answer();
    EXPECT_EQ(Label(11), "开始Testing");
}

// The limit is one hour: at 3599 s nothing has been sent, and the next second sends the report
// without a click.
TEST_F(PowerProfile, ALongTestEndsByItself) {
    Click(11);
    Frame(3599);
    EXPECT_TRUE(host->names.empty());
    Frame(1);
    EXPECT_EQ(host->names.size(), 1u);
}

}  // namespace
