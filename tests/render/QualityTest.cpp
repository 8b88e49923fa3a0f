// Quality levels switched by the scripts while the game draws.
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "render/HeightFog.h"
#include "render/MirrorReflection.h"
#include "render/QualityConfig.h"
#include "render/RenderWorld.h"
#include "root/LuaBinder.h"
#include "script/DelegateFactory.h"
#include "support/ScriptState.h"
#include "ui/graphics/Shadow.h"

using namespace QelEngine;
using Kestrel::QualityConfig;
using testing::IsEmpty;
using testing::Not;

namespace {

// Two quality levels over one scene: level 0 uses the world's own pipeline asset, level 1 the
// asset "low" with shadows and outlines off and a lodBias of 0.5. Nothing is in force until a test
// calls OnEnable on the config or activates a level itself, so a test can still change the levels
// before that.
class Quality : public testing::Test {
protected:
    Quality() {
        // The level and the listeners are static and would carry over from an earlier test, so
        // both are reset before the config is made.
        QualityConfig::OnGameStop();
        QualityConfig::SetQualityLevel(0);
        config = engine::CreateAsset<QualityConfig>("qualityconfig");
        config->keep = true;
        config->levels.resize(2);
        config->levels[0].androidWebRenderPipeline = world.asset;
        config->levels[1].name = "low";
        config->levels[1].androidWebRenderPipeline = low;
        config->levels[1].enableShadow = config->levels[1].enableOutLine = false;
        config->levels[1].settings.lodBias = 0.5f;
        world.Camera("MainCamera", 0);
        world.Thing("Hut", {0, 0, 5});
    }
    // Half as large as the picture, on the first level alone.
    engine::Ref<SSAO> Occlude() {
        auto ssao = engine::CreateAsset<SSAO>("ssao");
        ssao->useSSAO = true;
        ssao->rtSize = RtDimensionSize::Percent50;
        auto profile = engine::CreateAsset<QelFeaturesProfile>("features");
        // Three parts of the asset have to agree: the profile's component names the feature by its
        // full type name, the feature object itself is in renderFeatures, and its material is
        // among the built-in resources.
        profile->components.push_back(engine::CreateAsset<QelFeaturesComponent>("ssao"));
        profile->components[0]->typeFeatureFullName = "QelEngine.SSAO";
        world.asset->qelFeaturesSetting = profile;
        world.asset->renderFeatures.push_back(ssao);
        world.asset->builtinResources->featureMaterials.ssao = engine::Material::Create(world.Screen("SSAO"));
        return ssao;
    }

    test::RenderWorld world;
    // Made with the help of world, so it must be declared after it. Members are destroyed in
    // reverse order, which also lets this reference go before the engine does.
    engine::Ref<TarnRenderPipelineAsset> low = world.MakeAsset("low");
    engine::Ref<QualityConfig> config;
};

TEST_F(Quality, ALevelIsInForceFromTheNextFrame) {
    int told = 0;
    QualityConfig::Node once;
    // This listener removes itself while it is being called. The one added after it must still be
    // told, once for the change to level 1 and not again when the same level is set a second time.
    once = QualityConfig::ListenQualityChanged([&] { QualityConfig::UnlistenQualtiy(once); });
    QualityConfig::ListenQualityChanged([&] { ++told; });
    QualityConfig::SetQualityLevel(1);
    QualityConfig::SetQualityLevel(1);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(world.graphics.PipelineAsset(), world.asset);  // until there are levels
    // The level chosen earlier takes effect here without a further call to the listeners: told is
    // still 1 and only rises to 2 with the next change.
    config->OnEnable();
    EXPECT_EQ(world.graphics.PipelineAsset(), low);
    EXPECT_EQ(world.graphics.quality.lodBias, 0.5f);

    EXPECT_FALSE(Shadow::enabledShadow || Outline::enabledOutLine);
    // Full view overrides the level's own switches, which are both off on level 1; leaving it
    // brings them back.
    QualityConfig::SetIsFullView(true);
    EXPECT_TRUE(Shadow::enabledShadow && Outline::enabledOutLine);
    QualityConfig::SetIsFullView(false);
    EXPECT_FALSE(Shadow::enabledShadow || Outline::enabledOutLine);

    // There are only two levels, so 7 has no asset to switch to. Listeners are told all the same,
    // and the pipeline stays as it was.
    QualityConfig::SetQualityLevel(7);
    EXPECT_EQ(told, 2);
    EXPECT_EQ(world.graphics.PipelineAsset(), low);
    // Drops the listeners, so told stays at 2 although the change to level 0 still switches the
    // pipeline.
    QualityConfig::OnGameStop();
    QualityConfig::SetQualityLevel(0);
    EXPECT_EQ(told, 2);
    EXPECT_EQ(world.graphics.PipelineAsset(), world.asset);
}

// What one level leaves behind must not show in the next, nor keep its textures.
TEST_F(Quality, ALevelTakesItsEffectsAlong) {
    Occlude();
    world.asset->shadow.isSupportShadow = true;
    world.Light(engine::LightType::Directional)->shadows = engine::LightShadows::Soft;
    config->OnEnable();
    world.Frame();
    // Half of a 1920 x 1080 picture is 960 x 540. The four passes go back and forth between two
    // textures, as a pass cannot read the one it writes, and the result ends in the second.
    EXPECT_THAT(world.Frame({"SSAO: take", "SSAO: blit"}),
                testing::ElementsAre(
                    "SSAO: take _SSAO_OcclusionTexture1 960 x 540",
                    "SSAO: blit camera to _SSAO_OcclusionTexture1 with SSAO:Screen",
                    "SSAO: blit _SSAO_OcclusionTexture1 to _SSAO_OcclusionTexture2 with SSAO:Second",
                    "SSAO: blit _SSAO_OcclusionTexture2 to _SSAO_OcclusionTexture1 with SSAO:Third",
                    "SSAO: blit _SSAO_OcclusionTexture1 to _SSAO_OcclusionTexture2 with SSAO:Fourth"));
    const auto hasShadows = [&] { return world.graphics.IsKeywordEnabled("_MAIN_LIGHT_SHADOWS"); };
    EXPECT_TRUE(hasShadows());

    // The checks that follow run before another frame is drawn, so the switch itself has to turn
    // the keyword off and give the textures back.
    QualityConfig::SetQualityLevel(1);
    EXPECT_FALSE(hasShadows());
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    EXPECT_THAT(world.Frame({"SSAO"}), IsEmpty());
    EXPECT_THAT(world.Frame({"draw: Hut"}), Not(IsEmpty()));
}

// Solid things are drawn before the frame's own occlusion, and show the last one's.
TEST_F(Quality, OcclusionDarkensItsOwnCamerasPicture) {
    const auto ssao = Occlude();
    config->OnEnable();
    // Queue 3000 puts the fog after the solid things, which have 2000, and so after the point
    // where the frame's occlusion is ready.
    world.Thing("Fog", {0, 0, 5}, 3000);
    world.Camera("UICamera", 1);
    const std::string hut = "draw: Hut with HutShader:Forward", fog = "draw: Fog with FogShader:Forward",
                      on = "SSAO: _SCREEN_SPACE_OCCLUSION on", off = "SSAO: _SCREEN_SPACE_OCCLUSION off";
    const auto frame = [&] { return world.Frame({"draw", "SSAO: _SCREEN_SPACE_OCCLUSION "}); };
    // No earlier occlusion exists in the first frame, so the hut is drawn before the keyword goes
    // on. The last fog belongs to the UI camera, for which the keyword must be off again.
    EXPECT_THAT(frame(), testing::ElementsAre(hut, on, fog, off, fog));
    const auto result = engine::Cast<engine::RenderTexture>(
        world.graphics.GlobalTexture(engine::Shader::PropertyToID("_ScreenSpaceOcclusionTexture")));
    ASSERT_TRUE(result);
    // The result has to outlive its frame, because the solid things of the next one read it.
    EXPECT_FALSE(result->isGivenBack);
    // Now the keyword goes on before the hut, which uses the texture kept from the frame before.
    EXPECT_THAT(frame(), testing::ElementsAre(on, hut, fog, off, fog));

    // What is a frame older may show another place.
    const auto main = engine::Camera::Main();
    main->SetEnabled(false);
    EXPECT_THAT(frame(), testing::ElementsAre(fog));
    // A frame without the main camera gives the kept texture back, so the camera starts again as
    // in its first frame: hut first, then the keyword.
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    main->SetEnabled(true);
    EXPECT_THAT(frame(), testing::ElementsAre(hut, on, fog, off, fog));
    ssao->useSSAO = false;
    world.Step();
    EXPECT_THAT(frame(), testing::ElementsAre(hut, fog, fog));
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
}

// Which would lie over what the mirror shows.
TEST_F(Quality, OcclusionStaysOutOfMirrors) {
    Occlude();
    config->OnEnable();
    engine::SceneObject::Create("Mirror")->AddComponent<ReflectionCom>();
    // Leaves an occlusion texture behind. Without it the keyword would not yet be on when the
    // mirror is drawn, and there would be nothing to switch off and on again around it.
    world.Step();
    EXPECT_THAT(world.Frame({"draw", "SSAO: _SCREEN", "Reflection: _SCREEN"}),
                testing::ElementsAre(
                    "SSAO: _SCREEN_SPACE_OCCLUSION on", "Reflection: _SCREEN_SPACE_OCCLUSION off",
                    "draw: Hut with HutShader:Forward, mirrored", "Reflection: _SCREEN_SPACE_OCCLUSION on",
                    "draw: Hut with HutShader:Forward", "SSAO: _SCREEN_SPACE_OCCLUSION off"));
}

TEST_F(Quality, ThePictureComesBackAfterTheAssetWent) {
    config->OnEnable();
    world.Frame();
    engine::DestroyImmediate(world.asset);
    // The level still refers to the destroyed asset, so nothing is drawn until another level
    // brings a living one.
    EXPECT_THAT(world.Frame({"draw"}), IsEmpty());
    QualityConfig::SetQualityLevel(1);
    EXPECT_THAT(world.Frame({"draw: Hut"}), Not(IsEmpty()));

    QELEngine::DisposeEngine();
    // Level 0 has lost its asset, and the engine is shut down. Going through that level and back
    // to 1 must draw nothing yet, but leave level 1 ready for the restart.
    QualityConfig::SetQualityLevel(0);
    QualityConfig::SetQualityLevel(1);
    EXPECT_THAT(world.Frame({"draw"}), IsEmpty());
    QELEngine::StartUpEngine();
    EXPECT_THAT(world.Frame({"draw: Hut"}), Not(IsEmpty()));
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
}

TEST_F(Quality, EachKindOfPlatformHasItsAsset) {
    using namespace QelEngine::WebGL;
    auto& level = config->levels[0];
    level.iosWebRenderPipeline = world.MakeAsset("ios");
    level.pcWebRenderPipeline = world.MakeAsset("pc");
    level.appRenderPipeline = world.MakeAsset("app");
    WebGLChannelAgent::platSetting = engine::CreateAsset<WebGLPlatSetting>();
    // Each case gives the platform type, the device's platform string and the name of the asset
    // expected; "pipeline" is the one for Android on the web, made by the world. The Android type
    // takes the app's asset even where the device says "ios". The string is compared with its
    // case: "ios" finds the iOS asset, "iOS" falls back to "pipeline".
    const std::tuple<WebGLPlatType, const char*, const char*> cases[] = {
        {WebGLPlatType::Android, "ios", "app"},     {WebGLPlatType::Web, "pcWeb", "pc"},
        {WebGLPlatType::Web, "iosWeb", "ios"},      {WebGLPlatType::Weixin, "ios", "ios"},
        {WebGLPlatType::Weixin, "iOS", "pipeline"}, {WebGLPlatType::Web, "androidWeb", "pipeline"},
    };
    for (auto [type, platform, expected] : cases) {
        WebGLChannelAgent::platSetting->platType = type;
        WebGLDevice::platform = platform;
        level.Active();
        EXPECT_EQ(world.graphics.PipelineAsset()->Name(), expected) << platform;
    }
    // The setting is static, so it is cleared for the tests that come after.
    WebGLChannelAgent::platSetting = nullptr;
}

TEST_F(Quality, ScriptsReachItAtAnyTime) {
    LuaState scripts;
    LuaBinder::Bind(scripts);
    DelegateFactory::Init();
    scripts.Start();
    const std::string noLevel = "error: invalid arguments to method: Kestrel.QualityConfig.GetLevel",
                      noTexture = "error: invalid arguments to method: QelEngine.RenderTextures.GetTemporary";
    const auto check = [&](std::initializer_list<std::pair<const char*, std::string>> cases) {
        for (const auto& [code, expected] : cases) EXPECT_EQ(test::Eval(scripts.L, code), expected) << code;
    };
    // Runs before the config is enabled: Instance is nil, yet levels can be set and listened to.
    // The globals told and node stay in the Lua state from one snippet to the next, which is how
    // the second can remove the listener of the first, twice without harm.
    check({
        {"told = 0 node = QualityConfig.ListenQualityChanged(function() told = told + 1 end) "
         "QualityConfig.QualityLevel = 1 return type(node), told, QualityConfig.Instance",
         "userdata,1,nil"},
        {"QualityConfig.UnlistenQualtiy(node) QualityConfig.UnlistenQualtiy(node) "
         "QualityConfig.QualityLevel = 0 return told",
         "1"},
        {"return type(RenderTextures.GetTemporary({width = 8, height = 4, depthBufferBits = 24}))",
         "userdata"},
        {"return RenderTextures.GetTemporary(8, 4, 0).width, RenderTextures.GetTemporary(8, 4, 0, 7).height",
         "8,4"},
        {"RenderTextures.GetTemporary(8, 4)", noTexture},
        {"RenderTextures.GetTemporary(8, 4, {})", noTexture},
    });
    config->OnEnable();
    // Levels count from 0, so 1 and 'low' are the same level and 2 is already past the end. An
    // unknown name gives nil, an index out of range an error.
    check({
        {"return type(QualityConfig.Instance:GetLevel(1)), type(QualityConfig.Instance:GetLevel('low')), "
         "QualityConfig.Instance:GetLevel('high')",
         "userdata,userdata,nil"},
        {"QualityConfig.Instance:GetLevel(true)", noLevel},
        {"QualityConfig.Instance:GetLevel(2)", "error: no quality level of this index"},
        {"QualityConfig.OpenActorLOD = false return QualityConfig.OpenActorLOD", "false"},
    });
    // The switch is written through to the settings of the asset in force.
    EXPECT_FALSE(world.asset->modulesSetting->actorSetting.useActorLod);
    world.graphics.SetPipelineAsset(nullptr);
    // Without an asset there is nowhere to write to: both assignments are lost, and reading gives
    // the defaults true and false.
    check(
        {{"QualityConfig.OpenActorLOD = false QualityConfig.TerrainDetailsSync = true "
          "return QualityConfig.OpenActorLOD, QualityConfig.TerrainDetailsSync",
          "true,false"}});
    scripts.Dispose();
}

}  // namespace
