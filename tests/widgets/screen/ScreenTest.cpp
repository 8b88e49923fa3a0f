// How screens fit the device that shows them, and the spotlight on them.
#include <gtest/gtest.h>

#include "app/JavaSide.h"
#include "core/RunNumber.h"
#include "platform/WebGLChannelAgent.h"
#include "support/UIWorld.h"
#include "ui/canvas/CanvasScaler.h"
#include "widgets/RegisterTypes.h"
#include "widgets/screen/GuideMask.h"
#include "widgets/screen/ResolutionAdapters.h"
#include "widgets/screen/SafeAreaAdpater.h"

using engine::Ref;
using engine::Vector2;

namespace {

// Plays the device to the code under test: the Java side answers with whatever `notch` holds at
// that moment, so a test changes the device by assigning the string. In the values used here the
// first number is the left edge, the third the width, and the last two the size of the screen.
class ScreenTest : public testing::Test, protected test::UIWorld {
protected:
    ScreenTest() {
        widgets::RegisterTypes(world.engine.types);
        java.deviceTool.statics["getNotchScreenInfo"] = [this](const engine::JavaArguments&) {
            ++asked;
            return engine::JavaValue(notch);
        };
        java.Register(*world.engine.java);
    }
    app::JavaSide java;
    std::string notch;
    int asked = 0;
};

TEST_F(ScreenTest, PanelsKeepWithinTheSafeArea) {
    world.engine.device.screenWidth = 2340;
    world.engine.device.screenHeight = 1080;
    root->AddComponent<CanvasScaler>()->referenceResolution = {1334, 750};
    auto panel = SafeAreaAdpater::Bind(Place(engine::SceneObject::Create("panel", root), 0, 0, 0, 0));
    EXPECT_EQ(SafeAreaAdpater::Bind(&panel->Owner()), panel);
    const engine::RectTransform& place = *panel->Transform().AsRect();
    int heard = 0;
    SafeAreaAdpater::SetSafeAreaChangeCallBack(Callback([&] { ++heard; }));
    world.Steps(3);
    EXPECT_EQ(place.OffsetMin(), Vector2());
    EXPECT_EQ(heard, 0) << "a device that knows of no area";
    // Three frames pass with a single question, so the area is not asked for in each frame. That
    // is why a change below gets 70 frames to be noticed.
    EXPECT_EQ(asked, 1);

    notch = "80_0_2180_1090_2340_1080";  // 10 pixels at the bottom are given up
    world.Steps(70);
    // Pixels turn into canvas units by 1334 / 2340, and each number is cut to a whole one by
    // itself: the left edge 80 gives 45.6, so 45, and the width 2180 gives 1242.8, so 1242. The
    // right offset is then 45 + 1242 - 1334 = -47.
    EXPECT_EQ(place.OffsetMin(), (Vector2{45, 0}));
    EXPECT_EQ(place.OffsetMax(), (Vector2{-47, 0}));
    EXPECT_EQ(heard, 1);
    // The new callback is called from within the setter. The one it replaces is not called again,
    // which would make 12.
    SafeAreaAdpater::SetSafeAreaChangeCallBack(Callback([&] { heard += 10; }));
    EXPECT_EQ(heard, 11) << "told at once what it missed";

    notch = "0_0_2180_1090_2340_1080";  // turned around
    world.Steps(70);
    EXPECT_EQ(place.OffsetMin(), Vector2());
    auto later = SafeAreaAdpater::Bind(Place(engine::SceneObject::Create("later", root), 0, 0, 0, 0));
    EXPECT_EQ(later->Transform().AsRect()->OffsetMax(), (Vector2{1242 - 1334, 0}));
}

TEST_F(ScreenTest, ACanvasAgreesWithTheSideThatIsShort) {
    // The reference, 1600 by 900, is about 1.78. A screen of 2000 by 1000 is wider than that, so
    // the height is short and the match is 1; 1600 by 1200 is 1.33, so the width is short and the
    // match is 0.
    struct {
        int width, height;
        float match;
    } cases[] = {{2000, 1000, 1}, {1600, 1200, 0}};
    for (const auto& c : cases) {
        world.engine.device.screenWidth = c.width;
        world.engine.device.screenHeight = c.height;
        auto screen = AddCanvas("screen", nullptr);
        auto scaler = screen->AddComponent<CanvasScaler>();
        scaler->referenceResolution = {1600, 900};
        screen->AddComponent<ResolutionAdapter>();
        world.Step();
        EXPECT_EQ(scaler->matchWidthOrHeight, c.match);
    }
}

TEST_F(ScreenTest, ElementsCoverWhatTheyHangIn) {
    // In the container of 300 by 150, an element of 100 by 100 needs 3 for the width and 1.5 for
    // the height, and the larger one covers both. For 400 by 200 both are 0.75, which is used
    // where `is_limit_scale` is set; without it the scale stays at 1.
    struct {
        Vector2 size;
        bool isLimited;
        float scale;
    } cases[] = {
        {{100, 100}, false, 3}, {{100, 100}, true, 3}, {{400, 200}, false, 1}, {{400, 200}, true, 0.75f}};
    auto container = Place(engine::SceneObject::Create("container", root), 0, 0, 300, 150);
    for (const auto& c : cases) {
        auto tree =
            nlohmann::json::parse(R"({"name": "element", "components": [{"type": "Engine.RectTransform"},
                {"type": "ResolutionAdapterFixHeight"}],
            "children": [{"name": "frame", "components": [{"type": "Engine.RectTransform"},
                {"type": "ResolutionImageAdapter", "rawimage": "frame/picture#1"}],
                "children": [{"name": "picture", "components": [{"type": "Engine.RectTransform"},
                    {"type": "Engine.UI.RawImage"}]}]}]})");
        tree["components"][1]["is_limit_scale"] = c.isLimited;
        tree["children"][0]["components"][1]["is_limit_scale"] = c.isLimited;
        auto element = engine::Instantiate(engine::ReadTree(tree, engine::ResolvePackaged, true), container);
        element->Transform().AsRect()->SetSizeDelta(c.size);
        // Both are looked up before the frame moves, as the paths no longer lead to them from the
        // element afterwards. Directly in the container, the frame is held against the same 300 by
        // 150, so one expected scale serves both.
        auto frame = element->FindChild("frame"), picture = element->FindChild("frame/picture");
        frame->SetParent(container, false);
        frame->Transform().AsRect()->SetSizeDelta({0, 0});
        auto texture = engine::CreateAsset<engine::Texture>();
        texture->width = int32_t(c.size.x);
        texture->height = int32_t(c.size.y);
        picture->Get<RawImage>()->SetTexture(texture);
        world.Step();
        EXPECT_FLOAT_EQ(element->Transform().LocalScale().x, c.scale);
        EXPECT_FLOAT_EQ(picture->Transform().LocalScale().x, c.scale);
    }
}

TEST_F(ScreenTest, TheSpotlightClosesAroundItsTarget) {
    auto material = engine::Material::Create(engine::CreateAsset<engine::Shader>());
    auto value = [&](const char* name) { return material->GetFloat(engine::Shader::PropertyToID(name)); };
    auto target = Add("target", 600, 100, 200, 100), other = Add("other", 0, 0, 100, 100);
    auto dark = Add("dark", 0, 0, 1000, 500);
    // Turned around its middle at (500, 250), the mask covers 0 to 1000 by 0 to 500, so a place in
    // it is the pixel divided by 1000 or 500.
    dark->Transform().AsRect()->SetPivot({0.5f, 0.5f});
    dark->Transform().AsRect()->SetAnchoredPosition({500, 250});
    dark->Get<Image>()->SetMaterial(material);
    auto mask = dark->AddComponent<GuideMask>();
    EXPECT_EQ(GuideMask::Instance, mask);
    mask->cam = camera;
    mask->rootRect = dark->Transform().AsRect();
    mask->uiRect = target->Transform().AsRect();
    mask->DoChangeEffect();  // before it knows its material
    world.Step();
    EXPECT_EQ(value("_Radius"), 2);
    EXPECT_EQ(value("_Center_X"), 0.5f);
    world.Step(0.7f);
    EXPECT_EQ(value("_Radius"), 2) << "it waits";
    world.Step(0.2f);
    EXPECT_FLOAT_EQ(value("_Radius"), 1.98f);
    // 0.2 of the width and of the height, in the middle of (0.7, 0.3); half the short side is 50 pixels.
    EXPECT_NEAR(value("_Center_X"), 0.65f, 1e-4f);
    // The light has two middles, which makes it longer than it is high. Half the target's width is
    // 100 pixels; less 50 that leaves 50, or 0.05 of 1000, to each side of 0.7. Half the height
    // less 50 leaves nothing, so both stand at 0.3.
    EXPECT_NEAR(value("_Center_XR"), 0.75f, 1e-4f);
    EXPECT_NEAR(value("_Center_Y"), 0.3f, 1e-4f);
    EXPECT_NEAR(value("_Center_YR"), 0.3f, 1e-4f);
    world.Steps(400);
    EXPECT_NEAR(value("_Radius"), 2 * std::sqrt(0.2f * 0.2f / 2), 1e-4f);

    mask->DoChangeEffect();
    // A second is longer than the wait, so the first closing is under way when the second one is
    // asked for. If both ran on, the radius would be below 2 after the next frame.
    world.Step(1);
    mask->uiRect = other->Transform().AsRect();
    mask->DoChangeEffect();
    world.Step();
    EXPECT_EQ(value("_Radius"), 2) << "the first one goes on no more";
    world.Step(1);
    engine::DestroyImmediate(other);
    const float radius = value("_Radius");
    world.Steps(3);
    EXPECT_EQ(value("_Radius"), radius);
    EXPECT_EQ(world.CountLogged("[error]"), 0);
}

TEST_F(ScreenTest, AGuideMissesNoMaterialBetweenTwoRuns) {
    // Both guides are made in the same way without a material. The run number alone decides
    // whether that is logged: not between Raise and Begin, but after Begin.
    RunNumber::Raise();
    engine::SceneObject::Create("guide")->AddComponent<GuideMask>();
    world.Step();
    RunNumber::Begin();
    EXPECT_FALSE(world.Logged("GuideMaskShader"));
    engine::SceneObject::Create("guide")->AddComponent<GuideMask>();
    world.Step();
    EXPECT_TRUE(world.Logged("GuideMaskShader"));
}

}  // namespace
