// What happens to a frame when cameras, features, settings and restarts meet.
#include <random>

#include "delivery/WebGLMemory.h"
#include "render/BaseScriptableRender.h"
#include "render/Cameras.h"
#include "render/RenderTarget.h"
#include "render/RenderTextures.h"
#include "render/RenderWorld.h"

using namespace QelEngine;
using engine::CameraClear;
using engine::Shader;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// A feature whose behaviour a test can change between frames. It runs for each camera it was added
// for, but states its need only for the camera with the tag in needy, so a test can tell the needs
// of one camera from those of the others.
struct Feature : base::Typed, IFeature {
    TYPED(Feature, base::Typed, "Test.Feature")
    void Execute(PassEvent, PipelineContext& context) override {
        ++runs;
        if (onPass) onPass(context);
    }
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& context) override {
        return context.cameraTag == needy ? need : AttributeFlag::None;
    }
    std::function<void(PipelineContext&)> onPass;
    CameraTag needy = CameraTag::MainCamera;
    AttributeFlag need{};
    int runs = 0;
};

// A feature that is an asset and is listed in the settings. Its registered name is what a switch
// in the features profile refers to. The using declaration keeps the other Execute overload
// visible, which overriding only one of them would hide.
class AssetFeature : public BaseScriptableRender {
    TYPED(AssetFeature, BaseScriptableRender, "Test.AssetFeature")
    void Execute(PassEvent, PipelineContext&) override { ++runs; }
    using BaseScriptableRender::Execute;
    int runs = 0;
};

// Destroys its own object in its first pass, while the features are still being run. The counter
// is static because no instance is left to ask afterwards.
class ComponentFeature : public engine::Component, public IFeature {
    TYPED(ComponentFeature, engine::Component, "Test.ComponentFeature")
    void Execute(PassEvent, PipelineContext&) override { engine::DestroyImmediate(&Owner()); }
    void Execute(ProcessStep, PipelineContext&) override { ++steps; }
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return {}; }
    static inline int steps = 0;
};

constexpr auto EveryCamera = CameraTagFlag::Untagged | CameraTagFlag::MainCamera | CameraTagFlag::UICamera |
                             CameraTagFlag::UISceneCamera;

class Frame : public testing::Test {
protected:
    // The returned pointer is the same feature that Features holds, so need, needy and onPass may
    // be changed later. A test may also drop it, since Features keeps the feature alive.
    std::shared_ptr<Feature> Add(PassEvent event, AttributeFlag need = {},
                                 CameraTagFlag cameras = EveryCamera) {
        auto feature = std::make_shared<Feature>();
        feature->need = need;
        Features::Instance().AddFeature(feature, cameras, event, false, nullptr, true);
        return feature;
    }
    // Every test with this fixture also fails if the graphics layer logged an error or an
    // exception was logged, even when its own expectations hold.
    void TearDown() override {
        EXPECT_FALSE(world.Logged("[Graphics]")) << testing::PrintToString(world.log);
        EXPECT_FALSE(world.Logged("[exception]")) << testing::PrintToString(world.log);
    }

    test::RenderWorld world;
};

// ---- where pictures go --------------------------------------------------------------------------

TEST_F(Frame, TwoInterfacesLieAboveTheSameCopy) {
    world.Camera("MainCamera", 0);
    world.Camera("UISceneCamera", 1, CameraClear::Depth);
    world.Camera("UICamera", 2, CameraClear::Depth);
    // Asking for the intermediate texture makes the main camera draw into it, and the scene
    // interface goes into the same picture. The copy to the screen comes once, before UICamera,
    // which then draws on the screen directly.
    Add(PassEvent::AfterRenderingTransparents, AttributeFlag::Intermediate);
    EXPECT_THAT(world.Frame({"camera", "FinalBlit: mesh"}),
                ElementsAre("camera: MainCamera", "camera: UISceneCamera",
                            "FinalBlit: mesh Fullscreen Quad with FinalBlit", "camera: UICamera"));
}

TEST_F(Frame, APictureThatWandersWithoutNoticeStillReachesTheScreen) {
    world.Camera("MainCamera", 0);
    // The feature changes the target without having stated any need. The final copy must therefore
    // follow the target actually in use: after two changes that is IntermediateColor2, not the
    // first one.
    Add(PassEvent::AfterRenderingOpaques)->onPass = [](PipelineContext& context) {
        RenderTarget& target = RenderTarget::Instance();
        for (const char* name : {"IntermediateColor1", "IntermediateColor2"}) {
            EXPECT_EQ(target.NextIntermediateColorRT(context, RenderBufferAction::ColorOnlyStore())->Name(),
                      name);
            // A change replaces the target on top of the stack and adds none, so nothing has to be
            // popped afterwards.
            EXPECT_EQ(target.Depth(), 1u);
        }
    };
    EXPECT_THAT(world.Frame({"FinalBlit: _MainTex"}),
                ElementsAre("FinalBlit: _MainTex = IntermediateColor2"));
}

TEST_F(Frame, ATargetThatWasNeverPoppedIsAnError) {
    world.Camera("MainCamera", 0);
    // Pushes without a matching pop. The frame has to notice this at its end and log it, under a
    // tag other than the ones that TearDown rejects.
    Add(PassEvent::AfterRenderingOpaques)->onPass = [](PipelineContext& context) {
        RenderTarget::Instance().PushColorRt(context, engine::TargetId::CameraTarget(),
                                             RenderBufferAction::ColorOnlyStore());
    };
    world.Frame({});
    EXPECT_TRUE(world.Logged("pushed and never popped"));
}

TEST_F(Frame, ASmallerCameraKeepsThePictureItDoesNotClear) {
    world.Camera("MainCamera", 0);
    auto interface = world.Camera("UICamera", 1, CameraClear::Depth);
    // Half the size means another target. UICamera clears only depth, so the main camera's picture
    // has to be copied into the new target before anything is drawn over it.
    world.asset->quality.uiCameraResolution = RtDimensionSize::Percent50;
    EXPECT_THAT(
        world.Frame({"BlitInDiffIntermediateColorRT", "FinalBlit: _MainTex"}),
        ElementsAre("BlitInDiffIntermediateColorRT: blit IntermediateColor1 to IntermediateColor2 with Blit",
                    "FinalBlit: _MainTex = IntermediateColor2"));
    // A camera that clears colour covers whatever was there, so the copy would be wasted and must
    // disappear.
    interface->clearFlags = CameraClear::SolidColor;
    EXPECT_THAT(world.Frame({"BlitInDiffIntermediateColorRT"}), IsEmpty());
}

// Neither comes into the other, whatever each of them needs.
TEST_F(Frame, ACameraWithATextureDrawsAPictureOfItsOwn) {
    world.Camera("MainCamera", 0);
    // No tag and a texture of its own, placed between two screen cameras. Although it clears only
    // depth, its picture starts with a full clear, because it has nothing to lie on.
    auto aside = world.Camera("", 1, CameraClear::Depth);
    aside->targetTexture = engine::RenderTexture::Create({.width = 64, .height = 32}, "Aside");
    auto interface = world.Camera("UICamera", 2, CameraClear::Depth);
    // "BlitInDiff" is among the words so that a copy between the cameras would show up; none of
    // the expected lists contains one.
    const test::RenderWorld::Lines words{"camera", "BlitInDiff", "SetRenderTarget: clear",
                                         "FinalBlit: viewport"};
    const std::string fresh = "SetRenderTarget: clear colour and depth to 0 0 0 1";
    auto feature = Add(PassEvent::AfterRenderingTransparents, AttributeFlag::Intermediate);
    EXPECT_THAT(world.Frame(words),
                ElementsAre("camera: MainCamera", fresh, "camera: Camera", fresh, "camera: UICamera",
                            "FinalBlit: viewport 0 0 1920 1080", "SetRenderTarget: clear depth"));
    // Now only the camera with the texture needs the detour. Its final copy goes to its own 64 by
    // 32 pixels, and the main camera draws to the screen without a copy.
    feature->needy = CameraTag::Untagged;
    EXPECT_THAT(world.Frame(words), ElementsAre("camera: MainCamera", fresh, "camera: Camera", fresh,
                                                "FinalBlit: viewport 0 0 64 32", "camera: UICamera",
                                                "SetRenderTarget: clear depth"));
    feature->needy = CameraTag::MainCamera;
    // Without the interface the main camera is the last one for the screen, so its final copy
    // comes right after it and does not wait for the camera with the texture.
    interface->SetEnabled(false);
    EXPECT_THAT(world.Frame(words),
                ElementsAre("camera: MainCamera", fresh, "FinalBlit: viewport 0 0 1920 1080",
                            "camera: Camera", fresh));
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
}

TEST_F(Frame, ACameraDrawnByItselfLeavesTheFramesRecordAlone) {
    auto main = world.Camera("MainCamera", 0), other = world.Camera("", 1);
    main->Transform().SetPosition({0, 2, 0});
    other->SetEnabled(false);
    world.Step();
    // Draws a single camera outside the frame. The record of the main camera, its being enabled
    // and its position must stay as the last frame left them.
    other->Render();
    EXPECT_TRUE(Cameras::IsMainCameraEnable());
    EXPECT_EQ(Cameras::mainCamera(), main);
    EXPECT_EQ(Cameras::cameraCullingPosition(), (engine::Vector3{0, 2, 0}));
}

TEST_F(Frame, CamerasKnowWhatLaterOnesNeed) {
    world.Camera("MainCamera", 0);
    world.Camera("UISceneCamera", 1);
    world.Camera("UICamera", 2);
    std::vector<std::array<int, 3>> needs;
    auto feature = Add(PassEvent::BeforeEarlyDrawPass, AttributeFlag::DepthMap);
    // The pass runs for all three cameras, but only the last one states a need, so the first two
    // can learn of it only by looking ahead.
    feature->needy = CameraTag::UICamera;
    feature->onPass = [&](PipelineContext& c) {
        // The order is the camera's own needs, those of all cameras, and those of the cameras
        // still to come. For UICamera this gives 3, 3, 0, since none follows it.
        needs.push_back(
            {int(c.curCameraAtrributeFlag), int(c.camerasAttributeFlag), int(c.nextCamerasAttributeFlag)});
    };
    world.Frame();
    // A depth map brings the intermediate texture with it.
    EXPECT_THAT(needs, ElementsAre(std::array{0, 3, 3}, std::array{0, 3, 3}, std::array{3, 3, 0}));
}

TEST_F(Frame, BuffersAreOnlyLoadedAndStoredForAReader) {
    world.Camera("MainCamera", 0);
    Add(PassEvent::AfterRenderingOpaques)->onPass = [](PipelineContext& context) {
        // Sets the target a second time in the middle of the frame, which forces the question of
        // what has to be loaded again and what is still read later.
        RenderTarget::Instance().RevertRenderTarget(context);
    };
    const std::string all = "SetRenderTarget: target camera (load, store)";
    // The final "t" selects the lines that set a target and leaves out the clears. Without the
    // optimization everything is loaded and stored, also right before a clear.
    EXPECT_THAT(world.Frame({"SetRenderTarget: t"}), ElementsAre(all, all + " depth camera (load, store)"));
    // The first target is cleared, so nothing is loaded. After the opaque pass colour and depth
    // are loaded again, but nobody reads the depth later, so it is not stored.
    world.asset->optimizeSetting->useRenderBuffAction = true;
    EXPECT_THAT(
        world.Frame({"SetRenderTarget("}),
        ElementsAre("SetRenderTarget(NoLoad_Store): target camera (no load, store)",
                    "SetRenderTarget(NoLoad_Store): clear colour and depth to 0 0 0 1",
                    "SetRenderTarget(Load_Store, Load_NoStore): target camera (load, store) depth camera "
                    "(load, no store)"));
    // A depth map is a later reader of the depth, so now it has to be stored too.
    Add(PassEvent::AfterRenderingTransparents, AttributeFlag::DepthMap);
    EXPECT_THAT(world.Frame({"SetRenderTarget(Load_Store, Load_Store)"}), testing::SizeIs(1));
}

// ---- settings, ends and restarts ----------------------------------------------------------------

TEST_F(Frame, AnAssetWithoutGroupsAndShadersStillDraws) {
    // Created directly instead of through world.MakeAsset, so it has no groups of settings and no
    // shaders to lean on.
    auto bare = engine::CreateAsset<TarnRenderPipelineAsset>("bare");
    // A reduced resolution forces the main camera through an intermediate texture, so the final
    // copy has to work without a shader from the asset.
    bare->quality.mainCameraResolution = RtDimensionSize::Percent50;
    world.graphics.SetPipelineAsset(bare);
    world.Camera("MainCamera", 0);
    world.Camera("UICamera", 1, CameraClear::Depth);
    world.Thing("Hut", {0, 0, 5});
    EXPECT_THAT(world.Frame({"draw", "FinalBlit: mesh"}),
                ElementsAre(StartsWith("draw: Hut"), StartsWith("FinalBlit: mesh")));
}

TEST_F(Frame, ALevelsFeaturesGoWithIt) {
    world.Camera("MainCamera", 0);
    auto other = world.MakeAsset("other");
    auto feature = engine::CreateAsset<AssetFeature>("old"), next = engine::CreateAsset<AssetFeature>("new");
    for (auto [asset, listed] : {std::pair(world.asset, feature), std::pair(other, next)}) {
        // The empty entry stands before the real one: it must be skipped and must not end the
        // list.
        asset->renderFeatures = {nullptr, listed};
        asset->qelFeaturesSetting = engine::CreateAsset<QelFeaturesProfile>("profile");
        auto component = engine::CreateAsset<QelFeaturesComponent>("switch");
        // The switch finds its feature by this registered type name, so it has to match the one
        // given in TYPED.
        component->typeFeatureFullName = "Test.AssetFeature";
        asset->qelFeaturesSetting->components = {component};
    }
    world.Step();
    // The level changes while a frame is drawn: that frame is finished by the old one.
    auto script = Add(PassEvent::BeforeEarlyDrawPass);
    script->onPass = [&](PipelineContext&) { world.graphics.SetPipelineAsset(other); };
    world.Step();
    // One run from the first step and one from the frame in which the asset was replaced. That
    // frame still belongs to the old asset.
    EXPECT_EQ(feature->runs, 2);
    script->onPass = nullptr;
    world.Steps(2);
    EXPECT_EQ(feature->runs, 2);
    EXPECT_EQ(next->runs, 2);
    // Destroyed while the active asset still lists it, so the next frame meets a dead reference.
    engine::DestroyImmediate(next);
    world.Step();
    // The script was added by hand and belongs to no asset. It outlives the change and runs in
    // each of the four frames since it was added.
    EXPECT_EQ(script->runs, 4);
}

TEST_F(Frame, AFeatureMayEndItselfOrTheWholeCore) {
    world.engine.types.Add<ComponentFeature>();
    world.Camera("MainCamera", 0);
    auto component = engine::SceneObject::Create("Feature")->AddComponent<ComponentFeature>();
    Features::Instance().AddFeature(component, EveryCamera, PassEvent::AfterRenderingOpaques, false, nullptr,
                                    true);
    // Added after the component and for the same pass. When the component destroys itself there,
    // this one must not be skipped in the walk through the features.
    auto after = Add(PassEvent::AfterRenderingOpaques, AttributeFlag::Intermediate);
    world.Step();
    // Taken after the frame in which the component died. If the number grew in the next frame,
    // Features would still be calling a dead feature.
    const int steps = ComponentFeature::steps;
    EXPECT_FALSE(component);
    world.Step();
    EXPECT_EQ(ComponentFeature::steps, steps);
    EXPECT_EQ(after->runs, 2);

    // The core is ended and started again from within a running pass, so the frame must get out
    // without touching what was disposed and must still return its temporary textures.
    after->onPass = [](PipelineContext&) {
        QELEngine::DisposeEngine();
        QELEngine::StartUpEngine();
    };
    world.Step();
    world.Step();
    EXPECT_EQ(after->runs, 3);  // a new run begins without features
    // Once for the first start and once for the restart within the pass; the frame after it must
    // not initialize again.
    EXPECT_EQ(world.CountLogged("[TarnRenderPipeline] Initialize"), 2);
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
}

TEST_F(Frame, ARestartLeavesNoDebtInTheMemoryAccount) {
    auto texture = RenderTextures::GetTemporary(64, 64, 0);
    EXPECT_GT(WebGL::WebGLMemory::graphicMem, 0);
    // The account is closed while the texture is still held. Releasing it after the restart must
    // not subtract it a second time, which would leave a negative sum.
    WebGL::WebGLMemory::OnGameStop();
    QELEngine::DisposeEngine();
    QELEngine::StartUpEngine();
    RenderTextures::ReleaseTemporary(texture);
    world.Steps(3);
    EXPECT_EQ(WebGL::WebGLMemory::graphicMem, 0);
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 0);
}

TEST_F(Frame, FeaturesRunAsTheSettingsSwitchThem) {
    world.Camera("MainCamera", 0);
    BaseFeatureSetting on{.enable = true}, off;
    world.asset->featuresSetting = engine::CreateAsset<FeaturesSettings>("features");
    world.asset->featuresSetting->AddFeatureSetting("On", &on);
    world.asset->featuresSetting->AddFeatureSetting("Off", &off);
    std::vector<std::shared_ptr<Feature>> all;
    // These features are added under a name and follow the setting of that name. A name without a
    // setting counts as switched off.
    for (const char* name : {"On", "Off", "Unknown"}) {
        all.push_back(std::make_shared<Feature>());
        Features::Instance().AddFeature(all.back(), CameraTagFlag::MainCamera,
                                        PassEvent::AfterRenderingOpaques, name, false);
    }
    // Of one type, one runs at a time.
    for (int i = 0; i < 2; ++i)
        all.push_back(Add(PassEvent::AfterRenderingTransparents, AttributeFlag::SingleInPassEvent));
    world.Steps(2);
    std::vector<int> runs;
    for (const auto& feature : all) runs.push_back(feature->runs);
    // The first three are the named ones: only "On" ran in both frames. Of the two features that
    // may run only singly, the one added first wins each time.
    EXPECT_THAT(runs, ElementsAre(2, 0, 0, 2, 0));
}

// Whatever is switched between two frames: nothing is drawn wrongly, copied twice or kept.
TEST_F(Frame, EndsCleanlyWhateverChanges) {
    // The fixed seed gives the same sequence in every run, so a failure at a certain frame can be
    // repeated. The remainder is used instead of a standard distribution, whose results may differ
    // between libraries.
    std::mt19937 random(7);
    auto below = [&](int n) { return int(random() % unsigned(n)); };
    const std::array assets{world.asset, world.MakeAsset("other")};
    for (const auto& asset : assets) asset->shadow.screenShadowShader = world.Screen("ScreenShadow");
    std::vector<engine::Ref<engine::Camera>> cameras;
    for (const char* tag : {"MainCamera", "UISceneCamera", "UICamera", "UICamera", ""})
        cameras.push_back(world.Camera(tag, 0));
    auto sun = world.Light(engine::LightType::Directional);
    world.Thing("Hut", {0, 0, 5});
    std::shared_ptr<Feature> feature;
    for (int frame = 0; frame < 1500; ++frame) {
        // May be the asset that is not in use at the moment, so some changes show only after a
        // later switch.
        TarnRenderPipelineAsset& asset = *assets[size_t(below(2))];
        asset.shadow.isSupportShadow = below(2);
        asset.shadow.useScreenShadow = below(2);
        asset.shadow.shadowCascades = ShadowCascadesOption(below(3));
        asset.depthmap = DepthMapOption(below(3));
        // Gives the steps 10, 20 and so on up to 100.
        asset.quality.mainCameraResolution = RtDimensionSize(10 + 10 * below(10));
        asset.quality.uiCameraResolution = below(2) ? RtDimensionSize::Full : RtDimensionSize::Percent50;
        asset.quality.isHDR = below(2);
        asset.optimizeSetting->useRenderBuffAction = below(2);
        sun->shadows = engine::LightShadows(below(3));
        const auto& camera = cameras[size_t(below(5))];
        // Any value but 0 enables, so a camera is on in two of three draws. Cameras may all be
        // off, and their depths may be equal.
        camera->SetEnabled(below(3));
        camera->depth = float(below(5));
        camera->clearFlags = CameraClear(below(4));
        if (below(10) == 0) world.graphics.SetPipelineAsset(assets[size_t(below(2))]);
        if (below(10) == 0) {
            // After a restart this feature may no longer be registered, as a new run begins
            // without features; removing it must still be harmless.
            if (feature) Features::Instance().RemoveFeature(feature);
            feature = Add(PassEvent(below(6)), AttributeFlag(below(128)));
            // Any combination of the lowest seven bits, also ones that no real feature would ask
            // for.
            feature->needy = CameraTag(below(6));
            feature->onPass = [](PipelineContext& context) {
                // The texture can only be changed in a frame that has one, that is, when some
                // camera needs it.
                if (Has(context.camerasAttributeFlag, AttributeFlag::Intermediate))
                    RenderTarget::Instance().NextIntermediateColorRT(context,
                                                                     RenderBufferAction::ColorOnlyStore());
            };
        }
        if (below(50) == 0) {
            QELEngine::DisposeEngine();
            // Half of the restarts have a frame in between, which has to pass without a core.
            if (below(2)) world.Step();
            QELEngine::StartUpEngine();
        }
        // Several cameras may share the screen, but their common picture is copied there at most
        // once.
        EXPECT_LE(world.Frame({"FinalBlit: mesh"}).size(), 1u) << frame;
        // Stops at the first failure, so that the log ends with the frame that caused it and is
        // not buried under later ones.
        if (HasFailure() || world.Logged("[Graphics]") || world.Logged("[exception]")) return;
    }
    // Disposing comes first, because textures may rightly be held between frames while the core is
    // running.
    QELEngine::DisposeEngine();
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
}

// ---- lights and shadows -------------------------------------------------------------------------

TEST_F(Frame, ObjectsCountTheirLightsWithoutTheMainOne) {
    world.Camera("MainCamera", 0);
    world.Light(engine::LightType::Point, {0, 0, 5});
    // The second light made, so its index is 1, which is expected as mainLightIndex below.
    auto sun = world.Light(engine::LightType::Directional);
    sun->baking = engine::LightBaking::Subtractive;
    for (int i = 0; i < 39; ++i) world.Light(engine::LightType::Point, {0, 0, 5});
    std::vector<int32_t> map;
    int32_t mainLight = 0;
    Add(PassEvent::AfterRenderingOpaques)->onPass = [&](PipelineContext& context) {
        mainLight = context.mainLightIndex;
        map = context.cullingResults->lightIndexMap;
    };
    world.Step();
    EXPECT_EQ(mainLight, 1);
    // Objects count their lights without the main one: light 0 keeps 0, the sun at index 1 gets -1
    // and the lights after it move down by one. Numbers end at 31, so 2 + 31 = 33 entries are
    // filled and the last 8 of the 41 lights get -1.
    std::vector<int32_t> expected{0, -1};
    for (int i = 1; i < 32; ++i) expected.push_back(i);
    expected.resize(41, -1);
    EXPECT_EQ(map, expected);
    // Subtractive baking alone is not enough; the keyword waits until the sun casts shadows.
    EXPECT_FALSE(world.graphics.IsKeywordEnabled("_MIXED_LIGHTING_SUBTRACTIVE"));
    sun->shadows = engine::LightShadows::Hard;
    world.Step();
    EXPECT_TRUE(world.graphics.IsKeywordEnabled("_MIXED_LIGHTING_SUBTRACTIVE"));
    // A light without intensity is no main light. The index becomes -1 and the direction is reset,
    // so that no value of the frame before lingers.
    sun->intensity = 0;
    world.Step();
    EXPECT_EQ(mainLight, -1);
    EXPECT_EQ(world.graphics.GlobalVector(Shader::PropertyToID("_MainLightDirection")), engine::Vector4());
}

TEST_F(Frame, ShadowsMayBeCastOnTheFinishedPicture) {
    auto& shadow = world.asset->shadow;
    shadow.isSupportShadow = shadow.isSupportSoftShadow = shadow.useScreenShadow = true;
    // One cascade at 1024 gives a map of 1024 by 1024, which the size vector further down repeats
    // together with its reciprocals.
    shadow.shadowCascades = ShadowCascadesOption::NoCascades;
    shadow.shadowmapResolution = ShadowmapResolution::Resolution1024;
    shadow.screenShadowShader = world.Screen("ScreenShadow");
    auto sun = world.Light(engine::LightType::Directional);
    sun->shadows = engine::LightShadows::Soft;
    auto main = world.Camera("MainCamera", 0);
    world.Thing("Hut", {0, 0, 5});
    // The hut is drawn first and the shadow is laid over the finished picture afterwards. This
    // reads one intermediate texture and writes the other, so the final copy has to take the
    // second.
    EXPECT_THAT(
        world.Frame({"shadow", "draw", "ResolveScreenSpaceShadow: blit", "FinalBlit: _MainTex"}),
        ElementsAre(
            "shadow: Hut with HutShader", "draw: Hut with HutShader:Forward",
            "ResolveScreenSpaceShadow: blit IntermediateColor1 to IntermediateColor2 with ScreenShadow",
            "FinalBlit: _MainTex = IntermediateColor2"));
    auto on = [&](const char* keyword) { return world.graphics.IsKeywordEnabled(keyword); };
    EXPECT_TRUE(on("_MAIN_LIGHT_SHADOWS_SCREEN") && on("_SHADOWS_SOFT"));
    // The colour has moved to the second texture but the depth has not. What is drawn later must
    // still be tested against the depth of the first.
    EXPECT_EQ(
        world.Frame({"SetRenderTarget: target"}).back(),  // what the hut hides stays hidden
        "SetRenderTarget: target IntermediateColor2 (load, store) depth IntermediateColor1 (load, store)");
    EXPECT_FALSE(on("_MAIN_LIGHT_SHADOWS") || on("_MAIN_LIGHT_SHADOWS_CASCADE"));
    EXPECT_EQ(world.graphics.GlobalVector(Shader::PropertyToID("_MainLightShadowmapSize")),
              (engine::Vector4{1 / 1024.f, 1 / 1024.f, 1024, 1024}));

    shadow.shadowCascades = ShadowCascadesOption::TwoCascades;  // needs a texture of another size
    shadow.csSplit1 = 50;
    world.Step();
    // Two cascades need only half the height, 512 instead of 1024, so the texture of the frame
    // before cannot be used again.
    EXPECT_EQ(engine::Cast<engine::RenderTexture>(
                  world.graphics.GlobalTexture(Shader::PropertyToID("_MainLightShadowmapTexture")))
                  ->height,
              512);
    // They end with the first frame without a main camera.
    auto other = world.Camera("UISceneCamera", 1);
    // Drawing one camera by itself is not a new frame, so the shadows of the main camera must
    // still be there afterwards.
    other->Render();
    EXPECT_TRUE(on("_SHADOWS_SOFT"));
    main->SetEnabled(false);
    world.Step();
    EXPECT_FALSE(on("_MAIN_LIGHT_SHADOWS_SCREEN") || on("_SHADOWS_SOFT"));
    main->SetEnabled(true);
    world.Step();
    EXPECT_TRUE(on("_SHADOWS_SOFT"));
    // The other way to end them: the main camera stays, but its light casts none.
    sun->shadows = engine::LightShadows::None;
    world.Step();
    EXPECT_FALSE(on("_MAIN_LIGHT_SHADOWS_SCREEN") || on("_SHADOWS_SOFT"));
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
}

// ---- rules of the settings ----------------------------------------------------------------------

TEST(PipelineSettings, CascadesEndInOrder) {
    // Each split is kept at least 0.1 away from the next, from 0.01 at the bottom to 50 at the
    // top. In the first case 5 is not below 4 and becomes 3.9; three zeros become 0.01, 0.11 and
    // 0.21. Splits that the option does not use are set to 0, and without cascades the first is 1.
    struct {
        ShadowCascadesOption option;
        float before[3], after[3];
    } const cases[] = {{ShadowCascadesOption::FourCascades, {5, 4, 30}, {3.9f, 4, 30}},
                       {ShadowCascadesOption::FourCascades, {0, 0, 0}, {0.01f, 0.11f, 0.21f}},
                       {ShadowCascadesOption::FourCascades, {1, 2, 90}, {1, 2, 50}},
                       {ShadowCascadesOption::TwoCascades, {80, 4, 30}, {50, 0, 0}},
                       {ShadowCascadesOption::NoCascades, {80, 4, 30}, {1, 0, 0}}};
    for (const auto& c : cases) {
        PipelineShadowSetting setting{.shadowCascades = c.option,
                                      .csSplit1 = c.before[0],
                                      .csSplit2 = c.before[1],
                                      .csSplit3 = c.before[2]};
        setting.Update();
        // The steps of 0.1 are not exact as floats, so the values are compared with a small
        // tolerance.
        EXPECT_THAT((std::array{setting.csSplit1, setting.csSplit2, setting.csSplit3}),
                    testing::Pointwise(testing::FloatNear(1e-4f), c.after));
    }
}

TEST(PipelineSettings, EarlyDepthKeepsNothingThatSizeCullingRemoves) {
    test::TestEngine world;
    auto cluster = engine::CreateAsset<ClusterSetting>("cluster");
    cluster->earlyZ.sizeSetting = {1, 10, 2, 80};
    cluster->earlyZ.useSizeCulling = true;
    cluster->MarkDirty();
    // As long as size culling itself is off, early depth keeps its own numbers.
    EXPECT_EQ(cluster->earlyZ.sizeSetting.nearSize, 10);
    cluster->cullingSize.useSizeCulling = true;
    cluster->MarkDirty();
    const auto& size = cluster->earlyZ.sizeSetting;
    // With size culling on, 1, 10 and 2 are raised to 200, 25 and 1000, while the far size stays
    // at 80. Otherwise early depth would draw objects that are culled afterwards and leave their
    // depth behind.
    EXPECT_THAT((std::array{size.nearDistance, size.nearSize, size.farDistance, size.farSize}),
                ElementsAre(200, 25, 1000, 80));
}

TEST(PipelineSettings, FormatsFallBackToWhatTheDeviceHas) {
    test::RenderWorld world;
    // Each case names the format wanted, whether alpha is needed, the number expected on a full
    // device and the one expected when formats are missing. Asking for alpha can change the choice
    // even on a full device: RGB565 gives 4 without it and 7 with it.
    struct {
        ColorRtForamt wanted;
        bool needsAlpha;
        int supported, fallback;
    } const cases[] = {
        {ColorRtForamt::RGB565, false, 4, 7},          {ColorRtForamt::RGB565, true, 7, 7},
        {ColorRtForamt::RGB111110Float, false, 22, 9}, {ColorRtForamt::RGB111110Float, true, 2, 7},
        {ColorRtForamt::DefaultHDR, true, 2, 7},       {ColorRtForamt::RHalf, false, 15, 14}};
    for (const auto& c : cases)
        EXPECT_EQ(int(RenderTextures::GetRenderTextureFormat(c.wanted, c.needsAlpha)), c.supported);
    // Takes away the first choices 2, 4, 15 and 22 but leaves 7, so the one case that chose 7 at
    // once must not change.
    world.engine.device.missingRenderFormats = {2, 4, 15, 22};
    // The device is asked during Initialize, so the missing formats are noticed only after a new
    // start.
    RenderTextures::Dispose();
    RenderTextures::Initialize();
    for (const auto& c : cases)
        EXPECT_EQ(int(RenderTextures::GetRenderTextureFormat(c.wanted, c.needsAlpha)), c.fallback);
}

}  // namespace
