// The pipeline under a game that changes everything between two frames: cameras, lights, features, effects,
// mirrors, projectors, quality, the core's restarts. A short run by default; a long one, or another, with
// SOAK_FRAMES and SOAK_SEED in the environment.
#include <iostream>
#include <random>

#include "engine/Particles.h"
#include "engine/Projector.h"
#include "engine/Volume.h"
#include "render/BackgroundDome.h"
#include "render/BlurFeatures.h"
#include "render/Cameras.h"
#include "render/Effects.h"
#include "render/GPUInstances.h"
#include "render/GameFeatures.h"
#include "render/HeightFog.h"
#include "render/LensFlare.h"
#include "render/MirrorReflection.h"
#include "render/PostEffectHelperK2.h"
#include "render/QELEffect.h"
#include "render/QELScenePlanarReflections.h"
#include "render/QualityConfig.h"
#include "render/RenderTarget.h"
#include "render/RenderTextures.h"
#include "render/RenderWorld.h"
#include "render/ShadowProjector.h"
#include "render/Sky.h"
#include "render/UnderWater.h"
#include "support/Soak.h"

using namespace QelEngine;
using engine::Ref;
using engine::SceneObject;

namespace {

// Plays random changes against one RenderWorld and judges the log after each frame. The choices
// come from one generator seeded in the constructor, so the same build with the same seed and
// frame count repeats the same run.
class RenderSoak {
public:
    explicit RenderSoak(int seed) : random(unsigned(seed)) {
        for (int i = 0; i < 3; ++i) assets.push_back(MakeAsset());
        auto config = engine::CreateAsset<Kestrel::QualityConfig>("qualityconfig");
        config->keep = true;
        for (const auto& asset : assets) {
            Kestrel::QualityLevel level;
            // A level names the same asset for every platform listed here, so the run doesn't
            // depend on which of them the test believes it is on. SetQualityLevel with 0, 1 or 2
            // then switches between three different pipelines.
            level.appRenderPipeline = level.pcWebRenderPipeline = level.androidWebRenderPipeline =
                level.iosWebRenderPipeline = level.editorRenderPipeline = asset;
            config->levels.push_back(level);
        }
        // The config is installed by hand, as no asset file is read here. It must be in place
        // before Change can ask for another quality level.
        Kestrel::QualityConfig::Instance = config;
        material = engine::Material::Create(test::RenderWorld::Screen("Feature"));
    }

    // Below(4) puts 0 to 3 changes before a frame. The loop ends at the first failure, so that one
    // fault isn't reported again in the frames after it. With 1000 frames LetGo runs after frames
    // 499 and 999, and once more at the end.
    void Run(int frames) {
        for (frame = 0; frame < frames && !testing::Test::HasFailure(); ++frame) {
            for (int changes = Below(4); changes > 0; --changes) Change();
            Step();
            if (frame % 500 == 499) LetGo();
        }
        LetGo();
        // With the engine disposed, the pipeline must give back even the textures it keeps for
        // itself while running. That is why the count must be 0 here, where LetGo still allows a
        // few.
        QELEngine::DisposeEngine();
        EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    }

private:
    // ---- chance ----

    int Below(int end) { return int(random() % unsigned(end)); }
    // Below takes the remainder of one draw, so Below(3) gives 0, 1 or 2 and needs an end above
    // zero. OneIn(3) is true for the 0, about one time in three.
    bool OneIn(int count) { return Below(count) == 0; }
    float Between(float a, float b) { return std::uniform_real_distribution<float>(a, b)(random); }
    template <class T>
    T AnyOf(std::initializer_list<T> all) {
        // The list must hold at least one value, because Below(0) would take a remainder by zero.
        return all.begin()[Below(int(all.size()))];
    }
    engine::Vector3 Somewhere() { return {Between(-20, 20), Between(-20, 20), Between(-5, 60)}; }
    // Below(10) gives 0 to 9, which makes the sizes 10, 20 and so on up to 100.
    RtDimensionSize AnySize() { return RtDimensionSize(10 * (1 + Below(10))); }

    // ---- the assets ----

    Ref<TarnRenderPipelineAsset> MakeAsset() {
        // Shaders, materials and feature settings are filled in once here. Tune later changes
        // switches and sizes alone, so whatever it turns on finds its resources already in the
        // asset.
        auto asset = test::RenderWorld::MakeAsset("pipeline");
        auto& resources = *asset->builtinResources;
        auto& shaders = resources.builtinShaders;
        shaders.copyDepth = test::RenderWorld::Screen("CopyDepth");
        shaders.copyDepthCS = engine::CreateAsset<engine::ComputeShader>("CopyDepthCS");
        shaders.copyDepthCS->kernels = {"CSMain", "CopyDepth"};
        auto& materials = resources.featureMaterials;
        materials.lensFlare = engine::Material::Create(test::RenderWorld::Screen("Flare"));
        materials.ssao = engine::Material::Create(test::RenderWorld::Screen("Occlusion"));
        asset->shadow.screenShadowShader = test::RenderWorld::Screen("ScreenShadow");
        auto& pyramid = asset->cullingSetting->hiz;
        pyramid.genHizMipmap = test::RenderWorld::Screen("Pyramid");
        pyramid.genHizMipmapCS = engine::CreateAsset<engine::ComputeShader>("PyramidCS");
        pyramid.genHizMipmapCS->kernels = {"GenHizMipmap0", "GenHizMipmap"};
        // A mask of -1 has all its bits set, so these entries match whichever asset bit is tested
        // against them.
        asset->modulesSetting->effect.cullings = {{.assetMask = -1}};
        asset->modulesSetting->effect.qualityLods = {
            {.assetMask = -1, .distance = 20, .QualityLevel = QELQualityLevel::Low}};
        asset->qelFeaturesSetting = engine::CreateAsset<QelFeaturesProfile>("features");
        // The template argument is the type of the setting, the name is that of the feature class
        // it belongs to. The two differ, so both have to be given.
        Switch<QELSceneReflectionSetting>(*asset, QELScenePlanarReflections::Info.fullName);
        Switch<QelMatHeightFogSetting>(*asset, QelMatHeightFog::Info.fullName);
        Switch<WaterToolSetting>(*asset, WaterToolFeature::Info.fullName);
        // These features go in with the plain QelFeaturesComponent instead of a setting type of
        // their own.
        for (std::string_view feature : {SSAO::Info.fullName, UnderWater::Info.fullName,
                                         Projection::Info.fullName, ProjectorEx::Info.fullName})
            Switch<QelFeaturesComponent>(*asset, feature);
        auto named = engine::CreateAsset<VellFeaturesSettings>("named");
        named->lensFare.enable = true;
        asset->featuresSetting = named;
        auto occlusion = engine::CreateAsset<SSAO>("occlusion");
        occlusion->useSSAO = true;
        asset->renderFeatures.push_back(occlusion);
        // Tune comes last because it looks for the mirrors' setting in qelFeaturesSetting. Called
        // before Switch had added it, it would leave the mirrors' flags as they were created.
        Tune(*asset);
        return asset;
    }
    // The setting carries the feature's full name twice, as its own name and in
    // typeFeatureFullName. qelFeaturesSetting must exist before the call, since the new component
    // is appended to its list.
    template <class T>
    void Switch(TarnRenderPipelineAsset& asset, std::string_view feature) {
        auto setting = engine::CreateAsset<T>(std::string(feature));
        setting->typeFeatureFullName = feature;
        asset.qelFeaturesSetting->components.push_back(setting);
    }

    // Settings may change on the live asset.
    void Tune(TarnRenderPipelineAsset& asset) {
        asset.quality.isHDR = OneIn(2);
        asset.quality.mainCameraResolution = AnySize();
        asset.quality.mainCameraTransparentResolution = AnySize();
        asset.quality.uiCameraResolution = AnySize();
        asset.quality.qualityLevel = QELQualityLevel(Below(4));
        asset.shadow.isSupportShadow = !OneIn(4);
        asset.shadow.isSupportSoftShadow = OneIn(2);
        asset.shadow.useScreenShadow = OneIn(3);
        asset.shadow.shadowCascades = ShadowCascadesOption(Below(3));
        asset.shadow.shadowmapResolution = ShadowmapResolution(Below(2));
        asset.depthmap = DepthMapOption(Below(3));
        asset.gpuDrivenFlag = GPUDrivenFlag(Below(4));
        // The chained assignment draws once, so scene and UI get the same flags. Below(32) covers
        // the combinations of the five lowest bits, from none of them to all five.
        asset.postProcessing.scenePostProcessing = asset.postProcessing.uiPostProcessing =
            PipelinePostProcessingSetting::PostProcessingFlag(Below(32));
        asset.postProcessing.bloomPrefilterSize = AnySize();
        // The added 1 keeps the pyramid size at 1 to 8 and never 0.
        asset.postProcessing.bloomPyramidSize = 1 + Below(8);
        asset.cullingSetting->hiz.useHiz = OneIn(3);
        asset.cullingSetting->hiz.isGPUDriven = OneIn(2);
        asset.optimizeSetting->useRenderBuffAction = OneIn(2);
        asset.optimizeSetting->preZSetting.usePreZ = OneIn(3);
        auto& effect = asset.modulesSetting->effect;
        // The effect settings and the mirrors' settings below have a dirty flag, which must be set
        // along with the new values. The other groups are changed without one.
        effect.isDirty = true;
        effect.useOrder = OneIn(2);
        effect.useCulling = OneIn(2);
        effect.useQualityLod = OneIn(2);
        if (auto mirrors = asset.qelFeaturesSetting->GetCom<QELSceneReflectionSetting>()) {
            mirrors->useReflectionTex = OneIn(2);
            mirrors->useRefractionTex = OneIn(2);
            mirrors->useDepthTex = OneIn(2);
            mirrors->isDirty = true;
        }
    }

    // ---- what happens between two frames ----

    void Change() {
        // Cases 2 and 3 both add a thing, and the default takes 9, 10 and 11. Of twelve draws, two
        // therefore add a thing on average and three change or remove an object.
        switch (Below(12)) {
            case 0:
                return AddCamera();
            case 1:
                return AddLight();
            case 2:
            case 3:
                return AddThing();
            case 4:
                return AddFeature();
            case 5:
                return AddComponent();
            case 6:
                // The asset may be the one in use or one of the two others, whose changes show
                // when their quality level is chosen later.
                return Tune(*assets[size_t(Below(int(assets.size())))]);
            case 7:
                // One change in sixty asks for a level (1/12 times 1/5), and it may be the level
                // that is already set.
                if (OneIn(5)) Kestrel::QualityConfig::SetQualityLevel(Below(int(assets.size())));
                return;
            case 8:
                return ChangeWorld();
            default:
                return ChangeObject();
        }
    }

    Ref<SceneObject> Add(const std::string& name) {
        auto object = SceneObject::Create(name);
        object->Transform().SetPlace(Somewhere());
        objects.push_back(object);
        return object;
    }

    void AddCamera() {
        auto camera = world.Camera(AnyOf<const char*>({"", "MainCamera", "UICamera", "UISceneCamera"}),
                                   float(Below(5)), engine::CameraClear(Below(4)));
        camera->orthographic = OneIn(3);
        if (OneIn(4))
            camera->targetTexture = engine::RenderTexture::Create({.width = 64, .height = 32}, "screen");
        camera->isPreview = OneIn(10);
        if (OneIn(2)) AddVolume(camera->Owner());
        objects.push_back(&camera->Owner());
        // New objects are appended, so index 0 is the oldest. The length is looked at here alone
        // and one object goes at a time, so 40 is no hard limit: lights, things and carriers can
        // take the list beyond it.
        if (objects.size() > 40) Remove(0);
    }
    void AddLight() {
        auto light = world.Light(engine::LightType(Below(3)), Somewhere());
        light->shadows = engine::LightShadows(Below(3));
        light->baking = engine::LightBaking(Below(4));
        objects.push_back(&light->Owner());
        // Remove may later destroy this light, and nothing in this class resets the sun. The
        // pipeline has to cope with a sun that is gone.
        if (OneIn(2)) world.graphics.environment.sun = light;
    }
    void AddThing() {
        auto thing = world.Thing("Thing", Somewhere(), AnyOf({1000, 2000, 2450, 3000}),
                                 {"Forward", "ShadowCaster", "BaseOnly", "DepthOnly"});
        // The mask runs from 0 to 511, so its nine lowest bits come in any combination, including
        // none, when the thing belongs to no rendering layer.
        thing->renderingLayerMask = Below(1 << 9);
        thing->Owner().layer = Below(int(world.engine.layers.size()));
        objects.push_back(&thing->Owner());
    }

    // Features gets the new feature, and the list here keeps a shared pointer to it so that
    // RemoveFeature can name it again. Above six, one picked at random goes, which may be the one
    // just added.
    void AddFeature() {
        std::shared_ptr<PictureFeature> feature;
        switch (Below(4)) {
            case 0:
                feature = std::make_shared<Blur>();
                break;
            case 1:
                feature = std::make_shared<Grab>();
                break;
            case 2:
                // The K2 blur below is given the same name, so several features called "soak" can
                // be registered at once.
                feature = std::make_shared<GrabK2>("soak");
                break;
            default:
                auto blur = std::make_shared<BlurNewK2>("soak");
                blur->SetValueAll(Between(0, 5), Below(15));
                blur->SetIsUseOverrideIntermediate(OneIn(2));
                feature = blur;
        }
        if (OneIn(3))
            feature->SetOverrideDestRt(engine::RenderTexture::Create({.width = 64, .height = 32}, "copy"));
        // Below(5) gives 0 to 4, so events 1 to 5 come up and 0 doesn't.
        const auto event = PassEvent(1 + Below(5));  // there is no picture before
        // The two ways to register are tried in turn: for the main camera of this moment, or for
        // cameras by tag. The tag mask has six bits and may be 0, which names no tag at all.
        if (OneIn(3))
            Features::Instance().AddFeature(feature, Cameras::mainCamera(), event, false);
        else
            Features::Instance().AddFeature(feature, CameraTagFlag(Below(64)), event, false, nullptr, true);
        features.push_back(feature);
        if (features.size() > 6) RemoveFeature();
    }
    void RemoveFeature() {
        // ChangeWorld may come here when there are no features, and Below(0) would take a
        // remainder by zero.
        if (features.empty()) return;
        const auto one = features.begin() + Below(int(features.size()));
        // The feature is unregistered first, because the iterator is no longer valid after the
        // erase.
        Features::Instance().RemoveFeature(*one);
        features.erase(one);
    }

    // Made inactive, so that its fields are there when it wakes.
    void AddComponent() {
        // The carrier is a drawn thing and not an empty object, since Equip uses its renderer as a
        // culling entry, as the source of a mesh and as the target of a shadow.
        auto thing = world.Thing("Carrier", Somewhere(), 3000);
        SceneObject& object = thing->Owner();
        objects.push_back(&object);
        object.SetActive(false);
        Equip(object, thing);
        object.SetActive(true);
    }
    // The object must still be inactive when it comes here. Where two components work together,
    // the engine's own is added first: ParticleSystem before QELEffect, Projector before
    // ShadowProjector and ProjectorStartup. Effects and shadow projectors have two of the fifteen
    // numbers each, the rest one.
    void Equip(SceneObject& object, const Ref<engine::Renderer>& renderer) {
        switch (Below(15)) {
            case 0:
            case 1: {
                object.AddComponent<engine::ParticleSystem>();
                auto effect = object.AddComponent<QELEffect>();
                effect->cullingRendererList = {{renderer, Between(0, 2)}};
                break;
            }
            case 2: {
                auto mirrors = object.AddComponent<QELScenePlanarReflections>();
                mirrors->planars = {&object};
                mirrors->isRealtimeSkyReflection = OneIn(2);
                break;
            }
            case 3: {
                auto mirror = object.AddComponent<ReflectionCom>();
                mirror->isUIReflection = OneIn(2);
                mirror->rtSise = AnySize();
                break;
            }
            case 4:
                object.AddComponent<PlaneReflection>()->renderTextureScale = Between(0, 1);
                break;
            case 5:
            case 6: {
                object.AddComponent<engine::Projector>()->orthographic = OneIn(2);
                auto shadow = object.AddComponent<ShadowProjector>();
                shadow->isUIProjector = OneIn(2);
                shadow->shadowReceive = shadow->shadowCaster = material;
                shadow->rtDimensionSize = AnySize();
                // The target is the carrier itself, so a shadow projector and what it follows are
                // destroyed together.
                shadow->target = &renderer->Transform();
                break;
            }
            case 7: {
                object.AddComponent<engine::Projector>()->material = material;
                auto picture = object.AddComponent<ProjectorStartup>();
                picture->fps = 10;
                picture->frames = {engine::RenderTexture::Create({.width = 8, .height = 8}, "frame")};
                break;
            }
            case 8: {
                auto flare = object.AddComponent<LensFareCom>();
                flare->lightData.asset = engine::CreateAsset<LensFlareAsset>("flare");
                flare->lightData.asset->spriteBlocks.resize(2);
                flare->lightData.asset->flareSprite =
                    engine::RenderTexture::Create({.width = 8, .height = 8}, "flares");
                flare->lightData.directional = OneIn(2);
                break;
            }
            case 9:
                object.AddComponent<QelMatHeightFog>();
                object.AddComponent<WaterToolFeature>();
                break;
            case 10:
                object.AddComponent<BackgroundDome>()->Shader = test::RenderWorld::Screen("Dome");
                break;
            case 11:
                object.AddComponent<Sky>()->SkyboxShader = test::RenderWorld::Screen("Sky");
                break;
            case 12: {
                QELScene::InstancingDrawItem batch{.mesh = renderer->DrawnMesh(), .material = material};
                // From 0 to 1999 instances, so an empty batch comes up as well as large ones.
                batch.matrices.resize(size_t(Below(2000)));
                object.AddComponent<QELScene>()->SetInstances({batch});
                break;
            }
            case 13:
                object.AddComponent<UnderWaterStartup>()->material = material;
                break;
            default: {
                AddVolume(object);
                object.AddComponent<PostEffectHelperK2>();
            }
        }
    }

    // Used for cameras and for carriers. Each call creates its own profile and bloom, so no two
    // volumes share settings.
    static void AddVolume(SceneObject& object) {
        auto volume = object.AddComponent<engine::Volume>();
        volume->profile = engine::CreateAsset<engine::VolumeProfile>("volume");
        auto bloom = engine::CreateAsset<Bloom>("bloom");
        bloom->intensity.value = 1;
        bloom->intensity.overrideState = true;
        volume->profile->components.push_back(bloom);
    }

    void ChangeObject() {
        if (objects.empty()) return;
        const size_t index = size_t(Below(int(objects.size())));
        const Ref<SceneObject> object = objects[index];
        // An entry whose object is already gone is dropped from the list at once. For a living one
        // the odds are even: a third are removed, and half of the remaining two thirds are
        // switched on or off, which leaves a third to be moved.
        if (!object || OneIn(3)) return Remove(index);
        if (OneIn(2)) return object->SetActive(!object->IsActive());
        object->Transform().SetPlace(Somewhere());
    }
    // The object is destroyed while the list still holds its handle, then the entry goes. As
    // ChangeObject passes dead entries too, Destroy has to accept them. The erase keeps the order
    // of the rest, which AddCamera needs to find the oldest.
    void Remove(size_t index) {
        engine::Destroy(objects[index]);
        objects.erase(objects.begin() + ptrdiff_t(index));
    }

    void ChangeWorld() {
        // The default takes 3, 4 and 5, so half of these draws remove a feature. A restart comes
        // in one change of 144: 1/12 for this method, 1/6 for the case and 1/2 for the coin.
        switch (Below(6)) {
            case 0:
                // Width and height are drawn apart, 100 to 2099 by 100 to 1099, so the screen may
                // turn out upright as well as wide.
                world.engine.device.screenWidth = 100 + Below(2000);
                world.engine.device.screenHeight = 100 + Below(1000);
                break;
            case 1:
                Cameras::SetMainCameraScale(Between(0.1f, 1.5f));
                break;
            case 2:
                if (OneIn(2)) Restart();
                break;
            default:
                RemoveFeature();
        }
    }
    // At once, or after a few frames without the core.
    void Restart() {
        QELEngine::DisposeEngine();
        // Up to two frames run between the end of the core and its new start, and Step judges
        // their log like any other. Objects and features aren't touched, so they have to live
        // through the restart.
        for (int wait = Below(3); wait > 0; --wait) Step();
        QELEngine::StartUpEngine();
    }

    // ---- what must hold ----

    static bool IsTrouble(const std::string& line) {
        // A mirror's surface whose material isn't of the client's tables says so, and has no picture.
        if (line.find("[MaterialData] GetCloneMaterial") != line.npos) return false;
        // A line is judged by the tag it starts with. Warnings and plain notes pass, and so does a
        // line that has one of these words further in.
        return line.starts_with("[error]") || line.starts_with("[exception]");
    }

    void Step() {
        // Cleared just before the frame, so that a line found afterwards belongs to the frame
        // named in the message.
        world.log.clear();
        world.Step(Between(0.005f, 0.1f));
        for (const std::string& line : world.log)
            EXPECT_FALSE(IsTrouble(line)) << "frame " << frame << ": " << line;
    }

    // Without anything to draw, nothing stays taken but what the pipeline keeps for itself.
    void LetGo() {
        while (!objects.empty()) Remove(0);
        while (!features.empty()) RemoveFeature();
        // Two frames pass before the count, so that textures given back a frame after their owner
        // went aren't taken for lost ones.
        Step();
        Step();
        constexpr size_t OfThePipeline = 4;
        EXPECT_LE(world.graphics.TemporariesInUse(), OfThePipeline) << "frame " << frame;
    }

    // Declared first, so the world is built before the assets and handles below and destroyed
    // after them.
    test::RenderWorld world;
    std::mt19937 random;
    // A member and not a local of Run, because Step and LetGo name it in their messages.
    int frame = 0;
    std::vector<Ref<TarnRenderPipelineAsset>> assets;  // a quality level each
    Ref<engine::Material> material;
    std::vector<Ref<SceneObject>> objects;
    std::vector<std::shared_ptr<PictureFeature>> features;
};

// The seed is printed before the run begins, so a failure can be repeated by setting SOAK_SEED to
// it. Without the variables the run takes seed 1 and 1000 frames.
TEST(RenderSoak, LeavesNothingBehind) {
    const int seed = test::FromEnvironment("SOAK_SEED", 1);
    std::cout << "SOAK_SEED=" << seed << "\n";
    RenderSoak(seed).Run(test::FromEnvironment("SOAK_FRAMES", 1000));
}

}  // namespace
