/*
 * Runs the render pipeline over small made-up scenes and compares the lines logged for a frame,
 * and the state left behind, with exact expectations. A test fills the world with cameras, things
 * and lights, calls Frame, and matches the lines that begin with the strings it passed. Spies
 * registered through the shared Features instance write their pass numbers into one vector, which
 * shows the order in which passes reached them. Settings and features are changed between frames
 * and read back after the next one. The last test works on the graphics device alone and provokes
 * its complaints.
 */
#include "render/BaseScriptableRender.h"
#include "render/Cameras.h"
#include "render/MainShadowmap.h"
#include "render/RenderTarget.h"
#include "render/RenderTextures.h"
#include "render/RenderWorld.h"
#include "render/WebGLBoundsCullings.h"
#include "root/LuaBinder.h"
#include "support/ScriptState.h"

using namespace QelEngine;
using engine::CameraClear;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Writes down where it runs, and asks for what it is told to.
struct Spy : base::Typed, IFeature {
    TYPED(Spy, base::Typed, "Test.Spy")
    explicit Spy(std::vector<int>& l) : log(l) {}
    // Emptying onPass before calling it makes the callback run a single time, however many passes
    // or frames follow. The event is logged first, so the callback sees its own pass already
    // written down.
    void Execute(PassEvent event, PipelineContext&) override {
        log.push_back(int(event));
        if (auto once = std::exchange(onPass, nullptr)) once();
    }
    // Empty, so that the log holds pass events alone and process steps don't disturb the expected
    // lists.
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return need; }
    // Refers to the test's own vector, so a spy may run only while that vector lives.
    std::vector<int>& log;
    // Handed out afresh on each query, so a test can still set it after the spy has been
    // registered.
    AttributeFlag need{};
    std::function<void()> onPass;
};

class Pipeline : public testing::Test {
protected:
    // Gives the spy back after registering it, so that a test can set its need or onPass, or
    // remove it later. Spies share the fixture's vector, so their entries interleave in the order
    // they ran.
    std::shared_ptr<Spy> AddSpy(PassEvent event, CameraTagFlag cameras = CameraTagFlag::MainCamera) {
        auto spy = std::make_shared<Spy>(events);
        Features::Instance().AddFeature(spy, cameras, event, false, nullptr, true);
        return spy;
    }
    // Runs after the body of each fixture test: a single logged "[Graphics]" text fails the test
    // even if its own checks passed, and the whole log is printed with the failure.
    void TearDown() override {
        EXPECT_FALSE(world.Logged("[Graphics]")) << testing::PrintToString(world.log);
    }

    test::RenderWorld world;
    std::vector<int> events;
};

TEST_F(Pipeline, DrawsACameraInItsFixedOrder) {
    world.Camera("MainCamera", 0);
    for (int event = 0; event < 6; ++event) AddSpy(PassEvent(event));
    // Created in the reverse of the expected order and at the same spot, so neither creation nor
    // distance can explain the result: the Hut comes first, then 2450, then 3000. Behind lies at z
    // = -5, out of the camera's view, and must not appear.
    world.Thing("Glass", {0, 0, 5}, 3000);
    world.Thing("Leaves", {0, 0, 5}, 2450);
    world.Thing("Hut", {0, 0, 5});
    world.Thing("Behind", {0, 0, -5});
    EXPECT_THAT(world.Frame({"draw"}),
                ElementsAre("draw: Hut with HutShader:Forward", "draw: Leaves with LeavesShader:Forward",
                            "draw: Glass with GlassShader:Forward"));
    EXPECT_THAT(events, ElementsAre(0, 1, 2, 3, 4, 5));
}

TEST_F(Pipeline, UserInterfacesDrawTransparentsOnly) {
    world.Camera("UICamera", 0);
    world.Camera("UISceneCamera", 1);
    for (int event = 0; event < 6; ++event)
        AddSpy(PassEvent(event), CameraTagFlag::UICamera | CameraTagFlag::UISceneCamera);
    world.Thing("Hut", {0, 0, 5});
    world.Thing("Glass", {0, 0, 5}, 3000);
    EXPECT_THAT(
        world.Frame({"camera", "draw"}),
        ElementsAre("camera: UICamera", "draw: Glass with GlassShader:Forward", "camera: UISceneCamera",
                    "draw: Hut with HutShader:Forward", "draw: Glass with GlassShader:Forward"));
    // The first five entries are UICamera's: event 1 is missing, just as the Hut is missing from
    // its draws. The other six are UISceneCamera's, which goes through the whole row and does draw
    // the Hut.
    EXPECT_THAT(events, ElementsAre(0, 2, 3, 4, 5, 0, 1, 2, 3, 4, 5));
}

TEST_F(Pipeline, PicturesReachTheScreenOnce) {
    world.Camera("MainCamera", 0);
    auto spy = AddSpy(PassEvent::AfterRenderingTransparents);
    // The spy's flag asks for an intermediate picture, which then has to be copied to the camera's
    // target by one full-screen quad.
    spy->need = AttributeFlag::Intermediate;
    EXPECT_THAT(world.Frame({"camera", "FinalBlit: target", "FinalBlit: mesh"}),
                ElementsAre("camera: MainCamera", testing::StartsWith("FinalBlit: target camera"),
                            "FinalBlit: mesh Fullscreen Quad with FinalBlit"));

    // An interface above it is drawn after the copy.
    world.Camera("UICamera", 1, CameraClear::Depth);
    // Both cameras see the Button, so it is drawn twice. The copy falls in UICamera's turn, ahead
    // of its clear; as that clears depth alone, the copied colours stay under the interface.
    world.Thing("Button", {0, 0, 5}, 3000);
    EXPECT_THAT(world.Frame({"camera", "draw", "FinalBlit: mesh", "SetRenderTarget: clear"}),
                ElementsAre("camera: MainCamera", "SetRenderTarget: clear colour and depth to 0 0 0 1",
                            "draw: Button with ButtonShader:Forward", "camera: UICamera",
                            "FinalBlit: mesh Fullscreen Quad with FinalBlit", "SetRenderTarget: clear depth",
                            "draw: Button with ButtonShader:Forward"));
}

// A feature of the last camera that draws into a texture of its own leaves the earlier picture alone.
TEST_F(Pipeline, ATextureDrawnAsideIsNotTakenForThePicture) {
    world.Camera("MainCamera", 0);
    AddSpy(PassEvent::AfterRenderingTransparents)->need = AttributeFlag::Intermediate;
    world.Camera("UICamera", 1, CameraClear::Depth);
    auto aside = engine::RenderTexture::Create({.width = 64, .height = 64}, "Aside");
    // Draws nothing itself: setting and clearing its own target is enough to change what was last
    // drawn into. Each push needs its pop, or later passes would go on drawing into the texture.
    struct Painter : Spy {
        using Spy::Spy;
        engine::Ref<engine::RenderTexture> texture;
        void Execute(PassEvent, PipelineContext& context) override {
            RenderTarget::Instance().PushColorRt(context, texture,
                                                 RenderBufferAction::ColorOnlyStoreClearAll());
            RenderTarget::Instance().Pop(context);
        }
    };
    auto painter = std::make_shared<Painter>(events);
    painter->texture = aside;
    Features::Instance().AddFeature(painter, CameraTagFlag::UICamera, PassEvent::BeforeEarlyDrawPass, false,
                                    nullptr, true);
    // The copy must read the main camera's picture, IntermediateColor1, and not Aside, although
    // Aside was a target more recently.
    EXPECT_THAT(world.Frame({"FinalBlit: _MainTex"}),
                ElementsAre("FinalBlit: _MainTex = IntermediateColor1"));
}

TEST_F(Pipeline, IsBlackWhileTheCoreStandsStill) {
    world.Camera("MainCamera", 0);
    world.Frame();
    EXPECT_EQ(world.CountLogged("[TarnRenderPipeline] Initialize"), 1);
    QELEngine::DisposeEngine();
    EXPECT_EQ(world.CountLogged("[TarnRenderPipeline] Dispose"), 1);
    // Disposing has to give back the temporary textures that the earlier frame took.
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    // With the engine disposed, a frame still clears the screen to opaque black but draws no
    // camera.
    EXPECT_THAT(world.Frame(), ElementsAre("ClearColor: target camera (load, store)",
                                           "ClearColor: clear colour and depth to 0 0 0 1"));
}

TEST_F(Pipeline, FeaturesChangeOnlyBetweenFrames) {
    world.Camera("MainCamera", 0);
    auto first = AddSpy(PassEvent::AfterRenderingOpaques), second = AddSpy(PassEvent::AfterRenderingOpaques);
    // Both changes are made in the middle of a pass. The second spy still runs in that frame and
    // the new one waits, giving 1, 1; the next frame gives 1, 3.
    first->onPass = [&] {
        Features::Instance().RemoveFeature(second);
        AddSpy(PassEvent::AfterRenderingTransparents);
    };
    world.Frame();
    EXPECT_THAT(events, ElementsAre(1, 1));
    events.clear();
    world.Frame();
    EXPECT_THAT(events, ElementsAre(1, 3));
    // Adding the same feature to the same pass again is refused with a message, so the following
    // frame gives 1, 3 and not 1, 1, 3.
    Features::Instance().AddFeature(first, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, false,
                                    nullptr, true);
    EXPECT_EQ(world.CountLogged("[Features] AddFeature，不允许重复添加Feature到同个pass中"), 1);
    events.clear();
    world.Frame();
    EXPECT_THAT(events, ElementsAre(1, 3));
}

TEST_F(Pipeline, TheSunIsTheMainLightAndTheRestFillsTheArrays) {
    world.Camera("MainCamera", 0);
    auto bright = world.Light(engine::LightType::Directional),
         sun = world.Light(engine::LightType::Directional);
    bright->intensity = 5;
    // The appointed sun wins over the brighter light, which then takes the first place among the
    // additional ones.
    world.engine.graphics->environment.sun = sun;
    for (int i = 0; i < 40; ++i) world.Light(engine::LightType::Point, {0, 0, 5});
    world.Frame();
    const auto id = &engine::Shader::PropertyToID;
    // The bright light and 40 points make 41 additional lights, of which 32 are kept.
    EXPECT_EQ(world.graphics.GlobalVector(id("_AdditionalLightsCount")), (engine::Vector4{32, 0, 0, 0}));
    EXPECT_EQ(world.graphics.GlobalVectors(id("_AdditionalLightsColor"))[0].x, 5);
    // The fourth number tells the kinds apart: 0 for the directional light, 1 for a point light,
    // whose first three numbers are its position.
    EXPECT_EQ(world.graphics.GlobalVectors(id("_AdditionalLightsPosition"))[0].w, 0);
    EXPECT_EQ(world.graphics.GlobalVectors(id("_AdditionalLightsPosition"))[1],
              (engine::Vector4{0, 0, 5, 1}));
    EXPECT_TRUE(world.graphics.IsKeywordEnabled("_ADDITIONAL_LIGHTS"));
}

TEST_F(Pipeline, ShadowsHaveATileForEachCascade) {
    world.asset->shadow.isSupportShadow = true;
    world.asset->shadow.shadowCascades = ShadowCascadesOption::TwoCascades;
    world.asset->shadow.csSplit1 = 50;
    world.Light(engine::LightType::Directional)->shadows = engine::LightShadows::Hard;
    world.Camera("MainCamera", 0);
    world.Thing("Hut", {0, 0, 5});
    // Two cascades give two tiles of 1024 side by side, so the Hut is drawn once into each. The
    // second tile's scissor is inset by 4 on each side: 1024 + 4 = 1028, and 1024 - 2 * 4 = 1016.
    EXPECT_THAT(
        world.Frame({"Render Main Shadowmap: viewport", "Render Main Shadowmap: scissor 1", "shadow"}),
        ElementsAre("Render Main Shadowmap: viewport 0 0 1024 1024", "shadow: Hut with HutShader",
                    "Render Main Shadowmap: viewport 1024 0 1024 1024",
                    "Render Main Shadowmap: scissor 1028 4 1016 1016", "shadow: Hut with HutShader"));
    EXPECT_TRUE(world.graphics.IsKeywordEnabled("_MAIN_LIGHT_SHADOWS_CASCADE"));
    const auto matrices =
        world.graphics.GlobalMatrices(engine::Shader::PropertyToID("_MainLightWorldToShadow"));
    // Two cascades use entries 0 and 1; the entry after them must be zero and not hold leftovers.
    EXPECT_EQ(matrices[2], engine::Matrix4x4::Zero());

    // Its tile shows the thing where the light sees it.
    const engine::Vector3 seen = matrices[0].Point({0, 0, 5});
    // The first tile covers the left half of the map, so x must stay below 0.5 while y may use the
    // full height.
    EXPECT_TRUE(seen.x > 0 && seen.x < 0.5f && seen.y > 0 && seen.y < 1 && seen.z > 0 && seen.z < 1);

    world.Camera("UICamera", -1);  // the main camera comes second
    world.Frame();
    EXPECT_FALSE(world.graphics.IsKeywordEnabled("_MAIN_LIGHT_SHADOWS"));
}

TEST_F(Pipeline, SizesFollowTheResolution) {
    world.engine.device.screenWidth = 2000;
    world.engine.device.screenHeight = 1000;
    world.Camera("MainCamera", 0);
    world.asset->quality.mainCameraResolution = RtDimensionSize::Percent80;
    world.Frame();
    EXPECT_EQ(Cameras::mainCameraWidth(), 1599);  // 0.8 as a 32-bit float lies just below
    world.asset->quality.mainCameraResolution = RtDimensionSize::Full;
    world.Frame();
    int32_t width, height;
    RenderTextures::GetRenderTextureSize(RtDimensionSize::Percent80, width, height);
    EXPECT_EQ(width, 1599);  // a texture for it, too
    world.asset->quality.mainCameraResolution = RtDimensionSize::Percent70;
    world.Frame();
    // 70 percent of 2000 is 1400; the pixel width below keeps the screen's full 2000.
    EXPECT_EQ(Cameras::mainCameraWidth(), 1400);
    EXPECT_EQ(Cameras::mainCameraPixelWidth(), 2000);
    Cameras::SetMainCameraScale(1.5f);
    world.Frame();
    // A scale above 1 doesn't enlarge the picture past the screen: the width stops at 2000.
    EXPECT_EQ(Cameras::mainCameraWidth(), 2000);
}

TEST_F(Pipeline, TemporaryTexturesLeaveTheAccountOneByOne) {
    auto a = RenderTextures::GetTemporary(64, 64, 0), b = RenderTextures::GetTemporary(32, 32, 16);
    // The account goes by textures that exist, not by those on loan: both still count after their
    // release, until enough steps have gone by.
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 2);
    RenderTextures::ReleaseTemporary(a);
    RenderTextures::ReleaseTemporary(b);
    EXPECT_EQ(RenderTextures::GetTemporary(64, 64, 0), a);  // handed out again, counted once
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 2);
    RenderTextures::ReleaseTemporary(a);
    // After two steps one of the two idle textures is gone, and a third step removes the other,
    // bringing the size to zero as well.
    world.Step(2);
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 1);
    world.Step();
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 0);
    EXPECT_EQ(RenderTextures::GetTotalRtSize(), 0);
}

TEST_F(Pipeline, ScriptsTakeTexturesAsTheCamerasDo) {
    world.Camera("MainCamera", 0);
    world.Step();
    const auto context = std::make_shared<PipelineContext>(world.asset);
    context->AssemblySetting();
    // Spells out the values that the script below leaves to the defaults. If the two descriptions
    // differed, the script's GetTemporary would return another texture and its first result would
    // be false.
    const auto texture = RenderTextures::GetTemporary(
        RenderTextures::GetHDRColorDepthRtDescriptor(*context, RtDimensionSize::Full, false, 24));
    RenderTextures::ReleaseTemporary(texture);  // handed out again for the same description

    LuaState state;
    LuaBinder::Bind(state);
    // The context travels as a shared pointer in the second member, the texture further down as an
    // untyped reference in the first.
    state.Push(state.L, ScriptObject{{}, context});
    lua_setglobal(state.L, "context");
    state.Push(state.L, ScriptObject{texture.Untyped(), nullptr});
    lua_setglobal(state.L, "texture");
    EXPECT_EQ(test::Eval(state.L,
                         "local textures = RenderTextures "
                         "local whole = textures.GetHDRColorDepthRtDescriptor(context) "
                         "local half = textures.GetHDRColorDepthRtDescriptor(context, 50, true, 0) "
                         "return textures.GetTemporary(whole) == texture, half.width * 2 == "
                         "whole.width, half.depthBufferBits"),
              "true,true,0");
    // A missing context must surface as a script error with a readable message.
    EXPECT_EQ(test::Eval(state.L, "RenderTextures.GetHDRColorDepthRtDescriptor(nil)"),
              "error: the object is missing or has been destroyed");
}

TEST_F(Pipeline, BoxesAreLookedAtInTurn) {
    struct Observer : IBoundsCullingObserver {
        std::vector<std::pair<int, bool>> told;
        int32_t OnCullingInvoke(bool active, int32_t param) override {
            told.emplace_back(param, active);
            return 0;
        }
        bool IsActive() const override { return true; }
    } observer;
    world.Camera("MainCamera", 0);
    auto& cullings = WebGLBoundsCullings::Instance();
    std::vector<int32_t> slots;
    // Box 119 alone lies behind the camera, and its index doubles as the param by which the
    // observer recognises it.
    for (int i = 0; i < 120; ++i)
        slots.push_back(
            cullings.AddCullingBounds({0, 0, i == 119 ? -9.0f : 9}, {1, 1, 1}, 100, 0, &observer, i));
    world.Frame();
    world.Frame();
    // Two frames don't get through 120 boxes; the last one is reached in the third.
    EXPECT_THAT(observer.told, IsEmpty());
    world.Frame();
    // Boxes in view are not reported, so a new box counts as visible until it is found otherwise.
    // Further rounds stay silent because nothing changes.
    EXPECT_THAT(observer.told, ElementsAre(std::pair(119, false)));
    for (int i = 0; i < 4; ++i) world.Frame();
    EXPECT_EQ(observer.told.size(), 1u);
    cullings.RemoveCullingBounds(7);
    // The second removal must have no effect. Were slot 7 freed twice, the two additions below
    // would both get 7; instead they get 7 and then the fresh slot 120.
    cullings.RemoveCullingBounds(7);
    EXPECT_EQ(cullings.AddCullingBounds({}, {}, 0, 0, nullptr, 0), 7);
    EXPECT_EQ(cullings.AddCullingBounds({}, {}, 0, 0, nullptr, 0), 120);
    // The observer is a local object while the cullings are shared, so its boxes must go before it
    // does.
    for (int32_t slot : slots) cullings.RemoveCullingBounds(slot);
}

// Stands outside the fixture, whose closing check of the log would otherwise also apply to the
// complaints provoked here.
TEST(GraphicsDevice, PunishesWhatARealOneWould) {
    test::RenderWorld world;
    auto texture = world.graphics.GetTemporary({.width = 8, .height = 8});
    texture->SetName("Lent");
    auto material = engine::Material::Create(world.Screen("Screen"));
    // The inner block ends the commands before the log is read. The count covers the whole log so
    // far, so a text must belong to one case alone.
    const auto fails = [&](const char* text, auto use) {
        {
            engine::Commands commands("Test");
            use(*commands);
        }
        EXPECT_EQ(world.CountLogged(text), 1) << text;
    };
    fails("Lent is read while it is drawn into", [&](auto& c) { c.Blit(texture, texture, material, 0); });
    fails("Screen has no pass 4",
          [&](auto& c) { c.Blit(texture, engine::TargetId::CameraTarget(), material, 4); });
    fails("nothing can't be read", [&](auto& c) { c.Blit(engine::TargetId(), texture, material); });
    // Leaves the texture set as target and then returns it, so the next case fails on drawing
    // without setting a target itself. The case after that fails on setting it anew.
    engine::Commands("Test")->SetRenderTarget(texture);
    world.graphics.ReleaseTemporary(texture);
    fails("Lent is drawn into after its return",
          [&](auto& c) { c.DrawMesh(engine::CreateAsset<engine::Mesh>("Quad"), {}, material); });
    fails("Lent was given back", [&](auto& c) { c.SetRenderTarget(texture); });
    fails("_Gone was not taken", [&](auto& c) { c.ReleaseTemporary(engine::Shader::PropertyToID("_Gone")); });
}

}  // namespace
