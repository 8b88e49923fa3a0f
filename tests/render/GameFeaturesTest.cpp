// The game's own features, each walked through whole frames.
#include "render/GameFeatures.h"

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "engine/Collider.h"
#include "render/BlurFeatures.h"
#include "render/HeightFog.h"
#include "render/LensFlare.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "render/PostEffectHelperK2.h"
#include "render/RenderObjects.h"
#include "render/RenderWorld.h"
#include "render/ShadowProjector.h"
#include "render/UnderWater.h"

using namespace QelEngine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

// googletest builds a new fixture for each test, so every test starts with its own RenderWorld:
// its own log, graphics trace and pipeline asset.
class GameFeatures : public testing::Test {
protected:
    void TearDown() override {
        // A message tagged [Graphics] fails the test that caused it even when the test's own
        // expectations hold, and the whole log is printed to show what led up to it.
        EXPECT_FALSE(world.Logged("[Graphics]")) << testing::PrintToString(world.log);
    }
    engine::Ref<engine::Texture> Global(const char* name) const {
        return world.graphics.GlobalTexture(engine::Shader::PropertyToID(name));
    }
    // With the fields that `set` gives it when it wakes.
    template <class T, class F>
    engine::Ref<T> Component(F set) {
        // The object is inactive while the component is added and filled, and waking comes last.
        // The callback may therefore also add neighbours through Owner(), such as the
        // engine::Projector that the projector tests put beside their component.
        auto object = engine::SceneObject::Create("Object");
        object->SetActive(false);
        auto component = object->AddComponent<T>();
        set(*component);
        object->SetActive(true);
        return component;
    }
    void Allow(const char* feature) {
        // The profile is made at the first call and kept afterwards, so a test can allow several
        // features one after another, as the water test does.
        if (!world.asset->qelFeaturesSetting)
            world.asset->qelFeaturesSetting = engine::CreateAsset<QelFeaturesProfile>();
        auto setting = engine::CreateAsset<QelFeaturesComponent>();
        setting->typeFeatureFullName = feature;
        world.asset->qelFeaturesSetting->components.push_back(setting);
    }

    test::RenderWorld world;
};

TEST_F(GameFeatures, ThePictureIsBlurredThroughSmallerOnes) {
    world.Camera("MainCamera", 0);
    auto shown = engine::RenderTexture::Create({.width = 960, .height = 540}, "Shown");
    auto blur = std::make_shared<BlurNewK2>("UI");
    // The second value is capped: 99 goes in and count reads 10. The next call sets the 2 that the
    // frames below rely on.
    blur->SetValueAll(4, 99);
    EXPECT_EQ(blur->count, 10);
    blur->SetValueAll(4, 2);
    Features::Instance().AddFeature(blur, CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents,
                                    false, nullptr, true);
    EXPECT_THAT(world.Frame({"UIBlur"}), IsEmpty());  // nowhere to put it
    blur->SetOverrideDestRt(shown, RtDimensionSize::Percent50);
    // Half of 1920 x 1080 is 960 x 540, and the next level halves that again to 480 x 270. Each
    // level has a V and an H texture, blurred one into the other. With a count of 2 the picture
    // goes down through levels 0 and 1, comes back up through level 0, and a plain Blit then puts
    // it into the target.
    EXPECT_THAT(world.Frame({"UIBlurNewFeature: take", "UIBlurNewFeature: blit"}),
                ElementsAre("UIBlurNewFeature: take UI_BlurMipV0 960 x 540",
                            "UIBlurNewFeature: take UI_BlurMipH0 960 x 540",
                            "UIBlurNewFeature: blit IntermediateColor1 to UI_BlurMipV0 with Blur",
                            "UIBlurNewFeature: blit UI_BlurMipV0 to UI_BlurMipH0 with Blur",
                            "UIBlurNewFeature: take UI_BlurMipV1 480 x 270",
                            "UIBlurNewFeature: take UI_BlurMipH1 480 x 270",
                            "UIBlurNewFeature: blit UI_BlurMipH0 to UI_BlurMipV1 with Blur",
                            "UIBlurNewFeature: blit UI_BlurMipV1 to UI_BlurMipH1 with Blur",
                            "UIBlurNewFeature: blit UI_BlurMipH1 to UI_BlurMipV0 with Blur",
                            "UIBlurNewFeature: blit UI_BlurMipV0 to UI_BlurMipH0 with Blur",
                            "UIBlurNewFeature: blit UI_BlurMipH0 to Shown with Blit"));
    // With no levels the picture is copied straight to the target. The filter names the feature
    // alone, so a texture taken for nothing would show up here as an extra line.
    blur->count = 0;
    EXPECT_THAT(world.Frame({"UIBlurNewFeature: "}),
                ElementsAre("UIBlurNewFeature: blit IntermediateColor1 to Shown with Blit"));
}

TEST_F(GameFeatures, APictureIsGrabbedUnderItsName) {
    world.Camera("MainCamera", 0);
    // Blur alone is put on the profile's list; the grab is not, and its lines are expected all the
    // same.
    Allow("QelEngine.Blur");
    auto grab = std::make_shared<GrabK2>("UI");
    grab->rtDimensionSize = RtDimensionSize::Percent50;
    auto blur = std::make_shared<Blur>();
    // Both features are added at the same event, and the expected lines follow the order of this
    // list: the grab copies the picture before Blur changes it.
    for (const FeatureRef& feature : {FeatureRef(grab), FeatureRef(blur)})
        Features::Instance().AddFeature(feature, CameraTagFlag::MainCamera,
                                        PassEvent::AfterRenderingTransparents, false, nullptr, true);
    // The two offsets are one distance in pixels: 0.00585 x 1080 and 0.00329 x 1920 both come to
    // about 6.3, first down the picture and then across it. Their tails are left open because they
    // are floats. Blur ends in the texture it began with and gives its own back within the frame,
    // while the grabbed one has no such line, as others are to read it by name.
    EXPECT_THAT(world.Frame({"UIGrab", "BlurFeature"}),
                ElementsAre("UIGrabK2Feature: take UI_GrabK2Cache 960 x 540",
                            "UIGrabK2Feature: blit IntermediateColor1 to UI_GrabK2Cache with Blit",
                            "BlurFeature: take _BlurTexture 1920 x 1080",
                            testing::StartsWith("BlurFeature: _Offsets = 0 0.00585"),
                            "BlurFeature: blit IntermediateColor1 to _BlurTexture with Blur",
                            testing::StartsWith("BlurFeature: _Offsets = 0.00329"),
                            "BlurFeature: blit _BlurTexture to IntermediateColor1 with Blur",
                            "BlurFeature: give back _BlurTexture"));
}

TEST_F(GameFeatures, CharactersShareOneShadowTexture) {
    // This is set through a static call and TearDown does not put it back, so a test that depends
    // on it states the value itself.
    SystemInfos::SetIsAssetBundle(false);
    world.Camera("MainCamera", 0);
    world.Thing("Hero", {0, 0, 5});
    // Ground has bit 256 besides bit 1. It is expected to be drawn again with the receiving
    // material and not with the casting one; for Hero it is the other way round.
    world.Thing("Ground", {0, -1, 5})->renderingLayerMask = 1 | 256;
    // The engine::Projector and both materials are in place before the ShadowProjector wakes,
    // because Component activates the object after this callback. The size is the one thing in
    // which two of these projectors differ.
    auto add = [&](RtDimensionSize size) {
        return Component<ShadowProjector>([&](ShadowProjector& shadow) {
            auto projector = shadow.Owner().AddComponent<engine::Projector>();
            projector->orthographic = true;
            shadow.shadowCaster = engine::Material::Create(world.Screen("Caster"));
            shadow.shadowReceive = engine::Material::Create(world.Screen("Receiver"));
            shadow.rtDimensionSize = size;
            shadow.offset = 3;
        });
    };
    auto small = add(RtDimensionSize::Percent50);
    auto target = engine::SceneObject::Create("Target");
    small->SetTarget(&target->Transform());
    small->SetLightForward({0, 1, 0});
    // The caster comes before the ordinary draws, since the shadow texture has to be filled before
    // the receiver reads it; the receiver is then laid over the ground that is already there.
    EXPECT_THAT(world.Frame({"draw: "}),
                ElementsAre("draw: Hero with Caster:Screen", "draw: Hero with HeroShader:Forward",
                            "draw: Ground with GroundShader:Forward", "draw: Ground with Receiver:Screen"));
    // The target stands at the origin, the light's direction is (0, 1, 0) and the offset is 3, so
    // the projector ends up at 0 + 3 x (0, 1, 0).
    EXPECT_EQ(small->Transform().Position(), (engine::Vector3{0, 3, 0}));
    EXPECT_LT(small->Transform().Forward().y, -0.99f);  // looks back at what it follows
    EXPECT_EQ(Global("_ProjectionShadowTexture")->width, 960);

    // With two projectors alive the larger request decides the size of the one shared texture: 960
    // for the half-size one becomes 1920.
    auto large = add(RtDimensionSize::Full);
    world.Frame();
    EXPECT_EQ(Global("_ProjectionShadowTexture")->width, 1920);
    engine::DestroyImmediate(&large->Owner());
    world.Frame();
    // After the large one has gone, a single temporary is still lent for the small one. Destroying
    // that as well must return it at once, without another frame in between.
    EXPECT_EQ(world.graphics.TemporariesInUse(), 1u);
    engine::DestroyImmediate(&small->Owner());
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    EXPECT_THAT(world.Frame({"draw: Hero with Caster"}), IsEmpty());

    // This one has neither projector, materials nor target, and it is switched off and destroyed
    // before a frame runs. It must get through that; the check of the log in TearDown is what
    // watches over it.
    auto asleep = engine::SceneObject::Create("Asleep")->AddComponent<ShadowProjector>();
    asleep->SetEnabled(false);
    engine::DestroyImmediate(&asleep->Owner());
}

// The corner of what a projector lights is the corner of its picture.
TEST_F(GameFeatures, ProjectorsFitTheirPictureToTheirLight) {
    SystemInfos::SetIsAssetBundle(false);
    // The size is left at its default. The corner tested below implies a half height of 10, which
    // an aspect ratio of 2 turns into a half width of 20, and the depth runs from 1 to 9.
    auto set = [](engine::Component& beside) {
        auto projector = beside.Owner().AddComponent<engine::Projector>();
        projector->orthographic = true;
        projector->aspectRatio = 2;
        projector->nearClipPlane = 1;
        projector->farClipPlane = 9;
        return projector;
    };
    const auto corner = [](const engine::Ref<engine::Material>& material) {
        // The point (20, 10, 9) is the far corner of the lit box for a projector at the origin
        // that looks along z. A fitting matrix takes it to (1, 1, 1), the corner of the picture.
        return material->matrices["_ProjectionMatrix"].Point({20, 10, 9});
    };
    world.Camera("MainCamera", 0);
    world.Thing("Hut", {0, 0, 5});
    // Far stands at a depth of 15, beyond the far plane at 9, so the picture falls on Hut alone,
    // while both are drawn in the ordinary way.
    world.Thing("Far", {0, 0, 15});
    auto picture = std::make_shared<Projection>();
    auto projector = set(engine::SceneObject::Create("Projector")->Transform());
    projector->material = engine::Material::Create(world.Screen("Picture"));
    picture->SetProjector(projector);
    Features::Instance().AddFeature(picture, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques,
                                    false, nullptr, true);
    EXPECT_THAT(world.Frame({"draw"}),
                ElementsAre("draw: Hut with HutShader:Forward", "draw: Far with FarShader:Forward",
                            "draw: Hut with Picture:Screen"));
    EXPECT_LT((corner(projector->material) - engine::Vector3{1, 1, 1}).Length(), 1e-5f);
    // The feature stays added although its projector is gone. It must then draw nothing, which
    // leaves the two ordinary draws.
    engine::DestroyImmediate(&projector->Owner());
    EXPECT_EQ(world.Frame({"draw"}).size(), 2u);

    // A character in the interface throws a shadow, but its ground is drawn by the interface itself.
    engine::DestroyImmediate(engine::Camera::Main());
    world.Camera("UICamera", 0);
    world.Thing("Doll", {0, 0, 5}, 3000)->Owner().layer = world.engine.LayerByName("UI3D");
    auto receiver = engine::Material::Create(world.Screen("Receiver"));
    // No target is set here, so this projector stays at the origin and the same corner can be used
    // for its matrix.
    auto projected = Component<ShadowProjector>([&](ShadowProjector& shadow) {
        set(shadow);
        shadow.isUIProjector = true;
        shadow.shadowCaster = engine::Material::Create(world.Screen("Caster"));
        shadow.shadowReceive = receiver;
    });
    EXPECT_THAT(world.Frame({"draw"}),
                ElementsAre("draw: Doll with Caster:Screen", "draw: Doll with DollShader:Forward"));
    // No draw with the receiver appears in the trace, yet its matrix has to be filled in, because
    // the interface uses this material by itself.
    EXPECT_LT((corner(receiver) - engine::Vector3{1, 1, 1}).Length(), 1e-5f);
    // At a height of 15 Wing lies outside the half height of 10 and throws no shadow. A size of 20
    // takes it in, which shows that SetProjectorSize changes what is picked for drawing.
    world.Thing("Wing", {0, 15, 5}, 3000)->Owner().layer = world.engine.LayerByName("UI3D");
    EXPECT_THAT(world.Frame({"draw: Wing with Caster"}), IsEmpty());
    projected->SetProjectorSize(20);
    EXPECT_EQ(world.Frame({"draw: Wing with Caster"}).size(), 1u);
}

TEST_F(GameFeatures, AMovingPictureWaitsForItsCamera) {
    Allow("QelEngine.ProjectorEx");
    world.Thing("Hut", {0, 0, 5});
    Component<ProjectorStartup>([&](ProjectorStartup& startup) {
        auto projector = startup.Owner().AddComponent<engine::Projector>();
        projector->orthographic = true;
        projector->material = engine::Material::Create(world.Screen("Picture"));
    });
    // The startup component wakes and goes through a step while there is no camera at all. It must
    // neither fail nor give up, since the camera is added afterwards and the picture is expected
    // in that camera's first frame.
    world.Step();
    world.Camera("MainCamera", 0);
    EXPECT_THAT(world.Frame({"draw"}),
                ElementsAre("draw: Hut with HutShader:Forward", "draw: Hut with Picture:Screen"));
}

TEST_F(GameFeatures, FogIsSentOnceAndOnForTheMainCameraAlone) {
    Allow("QelEngine.QelMatHeightFog");
    world.Camera("MainCamera", 0);
    auto fog = engine::SceneObject::Create("Fog")->AddComponent<QelMatHeightFog>();
    // The first frame sends three vectors and then turns the keyword on and off again, which makes
    // five lines. The switching off at the end keeps the fog away from whatever is rendered later.
    EXPECT_THAT(world.Frame({"SetHeightfog"}),
                ElementsAre("SetHeightfog: _FogHightColor = 0 0 0 0",
                            "SetHeightfog: _HightFogParam1 = 1 0.5 1.8 2.36",
                            "SetHeightfog: _HightFogParam2 = 212.5 360.9 50 473.13",
                            "SetHeightfog: ENABLE_HEIGHT_FOG on", "SetHeightfog: ENABLE_HEIGHT_FOG off"));
    // In a quiet frame the two keyword lines are left, because the values have already been sent.
    // SetDirt makes them go out once more, which gives five lines again.
    EXPECT_EQ(world.Frame({"SetHeightfog"}).size(), 2u);
    fog->SetDirt();
    EXPECT_EQ(world.Frame({"SetHeightfog"}).size(), 5u);
    // The second fog takes over during the step. Destroying it must make the first one send its
    // values anew, since those of the second are still set on the graphics side.
    auto other = engine::SceneObject::Create("Other")->AddComponent<QelMatHeightFog>();
    world.Step();
    engine::DestroyImmediate(other);
    EXPECT_EQ(world.Frame({"SetHeightfog: _HightFogParam1"}).size(), 1u);  // the first fog is back
    engine::DestroyImmediate(fog);
    EXPECT_THAT(world.Frame({"SetHeightfog"}), IsEmpty());
}

TEST_F(GameFeatures, AFlareFadesWhileItsLightIsHidden) {
    auto settings = engine::CreateAsset<VellFeaturesSettings>();
    settings->OnEnable();
    settings->lensFare.enable = true;
    world.asset->featuresSetting = settings;
    world.asset->builtinResources->featureMaterials.lensFlare =
        engine::Material::Create(world.Screen("Flare"));
    world.Camera("MainCamera", 0);
    Component<LensFareCom>([](LensFareCom& flare) {
        flare.Transform().SetPosition({0, 0, 20});
        flare.lightData.asset = engine::CreateAsset<LensFlareAsset>();
        flare.lightData.asset->flareSprite = engine::CreateAsset<engine::Texture>();
        flare.lightData.asset->spriteBlocks.resize(2);
        // Despite its name, this mask holds the layers that hide the flare: a wall on its first
        // layer leaves the flare visible, and the same wall on layer 3 makes it fade.
        flare.lightData.ignoreLayers = 1 << 3;
    });
    // Asking this question runs a whole frame, so each call also moves the fade on by one step.
    const auto isDrawn = [&] { return !world.Frame({"LensFlare: mesh"}).empty(); };
    world.Step();
    EXPECT_TRUE(isDrawn());
    world.Steps(10);

    // The wall stands at a depth of 10, between the camera at the origin and the flare at 20.
    auto wall = engine::SceneObject::Create("Wall");
    wall->Transform().SetPosition({0, 0, 10});
    wall->AddComponent<engine::BoxCollider>();
    EXPECT_TRUE(isDrawn());
    world.Steps(10);
    EXPECT_TRUE(isDrawn());  // not of the layers that hide
    wall->layer = 3;
    // One frame after the wall begins to hide it, the flare is still there, as it fades and does
    // not vanish. Six further steps are enough for it to be gone.
    EXPECT_TRUE(isDrawn());
    world.Steps(6);
    EXPECT_FALSE(isDrawn());
    engine::DestroyImmediate(wall);
    EXPECT_TRUE(isDrawn());
    // The setting works at once, without a fade: the very next frame has no flare.
    settings->lensFare.enable = false;
    EXPECT_FALSE(isDrawn());
}

TEST_F(GameFeatures, WaterChangesWithTheCamera) {
    auto camera = world.Camera("MainCamera", 0);
    auto lake = world.Thing("Lake", {0, 0, 5});
    auto plain = lake->SharedMaterial(), fine = engine::Material::Create(world.Screen("Fine"));
    auto water = Component<SceneWaterDepthCom>([&](SceneWaterDepthCom& w) {
        // Each area is a centre and a size. The first spans -1 to 1 along x and the second 0 to 2,
        // so together they cover -1 to 2.
        w.areas = {{{0, 0, 0}, {2, 2, 2}}, {{1, 0, 0}, {2, 2, 2}}};
        w.waterItems = {{lake, plain, fine}};
    });
    // Both ends of the covered range count as inside: 2 and -1 give the fine material, 2.01 the
    // plain one. The plain case stands in the middle so that the change is seen in both
    // directions.
    for (auto [x, expected] : {std::pair(0.0f, fine), {2.0f, fine}, {2.01f, plain}, {-1.0f, fine}}) {
        camera->Transform().SetPosition({x, 0, 0});
        world.Step();
        EXPECT_EQ(lake->SharedMaterial(), expected) << x;
    }
    // The camera was left at -1, inside an area, so the lake still wears the fine material here.
    // Destroying the component has to put the plain one back.
    engine::DestroyImmediate(water);
    EXPECT_EQ(lake->SharedMaterial(), plain);

    Allow("UnderWater");
    camera->SetEnabled(false);  // it may come later
    auto below = Component<UnderWaterStartup>(
        [&](UnderWaterStartup& u) { u.material = engine::Material::Create(world.Screen("Below")); });
    camera->SetEnabled(true);
    // The effect reads one intermediate texture and writes the other, so the final copy has to
    // follow it to IntermediateColor2. Taking the first one would show the picture without the
    // effect.
    EXPECT_THAT(world.Frame({"Under Water", "FinalBlit: _MainTex"}),
                ElementsAre("Under Water: blit IntermediateColor1 to IntermediateColor2 with Below:Screen",
                            "FinalBlit: _MainTex = IntermediateColor2"));

    // After another such effect, the picture is back where the solid things left their depth.
    Allow("QelEngine.ScriptableRenderFeature");
    auto tint = engine::CreateAsset<ScriptableRenderFeature>();
    tint->renderType = ScriptableRenderFeature::RenderType::ProcessIRT;
    tint->material = engine::Material::Create(world.Screen("Tint"));
    world.asset->renderFeatures.push_back(tint);
    world.asset->MarkDirty();
    world.asset->optimizeSetting->useRenderBuffAction = true;
    const auto bound = world.Frame({"SetRenderTarget"});
    // There is exactly one clear in the frame. When rendering returns to the first texture its
    // depth has to be loaded and kept, because another clear would lose what the solid things
    // wrote.
    EXPECT_THAT(bound, testing::Contains(testing::HasSubstr("clear colour and depth")).Times(1));
    EXPECT_THAT(bound, testing::Contains(testing::EndsWith("target IntermediateColor1 (no load, store) depth "
                                                           "IntermediateColor1 (load, store)")));
    engine::DestroyImmediate(below);
    EXPECT_THAT(world.Frame({"Under Water"}), IsEmpty());
}

TEST_F(GameFeatures, BubblesRiseAndGo) {
    // Builds an object tree from JSON text, in the form in which content is stored. The callback
    // that looks up references yields null, which is enough because these two trees refer to
    // nothing outside themselves.
    auto read = [](const char* text) {
        return engine::ReadTree(
            nlohmann::json::parse(text), [](auto&, auto&) { return nullptr; }, true);
    };
    auto bubble = read(R"({"name": "Bubble", "components": [{"type": "VellBubbleBehaviour"}]})");
    bubble->Get<VellBubbleBehaviour>()->smallBubble =
        read(R"({"name": "Drop", "components": [{"type": "VellSmallBubbleBehaviour"}]})");
    auto source = Component<UnderWaterStartup>([&](UnderWaterStartup& u) {
        u.bubble = bubble;
        u.spawnBubbles = true;
    });
    // Two hundred steps of 0.1 are 20 seconds, which leaves time for random spawning to put
    // something into the container.
    for (int i = 0; i < 200; ++i) world.Step(0.1f);
    auto container = world.engine.Find("Bubble Container");
    ASSERT_TRUE(container);
    EXPECT_FALSE(container->Children().empty());
    // Spawning stops but the bubbles already there live on, so 30 more seconds pass before the
    // container has to be empty.
    source->spawnBubbles = false;
    for (int i = 0; i < 300; ++i) world.Step(0.1f);
    EXPECT_TRUE(container->Children().empty());
    engine::DestroyImmediate(source);
    world.Step();
    // The reference turns false once its object is destroyed, so this shows that the container
    // goes away with its source.
    EXPECT_FALSE(container);
}

TEST_F(GameFeatures, ProfilesFadeIntoEachOther) {
    auto camera = world.Camera("MainCamera", 0);
    auto helper = camera->Owner().AddComponent<PostEffectHelperK2>();
    helper->EnablePostEffect(false);  // without a volume
    auto volume = camera->Owner().AddComponent<engine::Volume>();
    auto first = engine::CreateAsset<engine::VolumeProfile>(),
         second = engine::CreateAsset<engine::VolumeProfile>();
    volume->profile = first;
    helper->volumeProfiles = {second};
    // Number 0 is the profile that the volume itself came with, and 1 is the first entry of
    // volumeProfiles. A change shows the new profile at once with a weight of 0 and then raises
    // the weight.
    helper->FadeChangeProfile(1, 1.5f);
    EXPECT_EQ(volume->profile, second);
    EXPECT_EQ(volume->weight, 0);
    world.Steps(10);
    EXPECT_TRUE(volume->weight > 0 && volume->weight < 1);
    // Number 2 lies past the end of the list; the call is ignored and the current profile stays.
    helper->FadeChangeProfile(2, 0);  // there is none
    EXPECT_EQ(volume->profile, second);
    helper->FadeChangeProfile(0, 0);
    EXPECT_EQ(volume->profile, first);
    world.Steps(90);
    EXPECT_EQ(volume->weight, 1);
    helper->EnablePostEffect(false);
    EXPECT_FALSE(volume->IsActiveAndEnabled());
}

TEST_F(GameFeatures, EffectsAreBitsOfOneProperty) {
    using Keywords = OptimizeShaderKeywordAsset;
    const int32_t id = engine::Shader::PropertyToID("_PostEffectType");
    auto material = engine::Material::Create(world.Screen("Actor"));
    int32_t mask = 0;
    EXPECT_FALSE(Keywords::TryGetMask("Dissolve", mask));
    auto table = engine::CreateAsset<Keywords>();
    // The value 4 is given twice and the first name keeps it. Reading also stops there: "Late"
    // comes after the duplicate and is therefore unknown, with a mask of 0.
    table->keywords = {{1, "NormalGray"}, {4, "Dissolve"}, {4, "Again"}, {8, "Late"}};
    table->OnEnable();
    EXPECT_TRUE(world.Logged("Again = 4 stands there twice"));
    EXPECT_EQ(table->GetKeyword(4), "Dissolve");
    EXPECT_EQ(table->GetKeywordMask("Late"), 0);

    // A material without the property is left as it is; enabling an effect does not add the
    // property.
    Keywords::EnableKeyword(material, "Dissolve", false);
    EXPECT_FALSE(material->HasProperty(id));
    material->SetFloat(id, 1);
    // Without the last argument the bit is added to those that are set: 1 | 4 = 5. With it the bit
    // replaces them, which leaves 4.
    Keywords::EnableKeyword(material, "Dissolve", false);
    EXPECT_EQ(material->GetFloat(id), 5);
    Keywords::EnableKeyword(material, "Dissolve", true);
    EXPECT_EQ(material->GetFloat(id), 4);
    // Bit 1 is no longer set, so taking it away must change nothing. Plain subtraction would give
    // 3.
    Keywords::DisableKeyword(material, "NormalGray");
    EXPECT_EQ(material->GetFloat(id), 4);
    Keywords::DisableKeyword(material, "Gone");
    EXPECT_TRUE(world.Logged("DisableKeyword Fail! Not Exist Key:Gone"));
    // A float keeps 24 significant bits, so the low bits of 0x40000001 would be rounded away and
    // the mask has to be kept as an integer. Traced through: 4 | 0x40000001 | 2 = 0x40000007.
    Keywords::EnableKeyword(material, 0x40000001, false);  // more than a float holds
    Keywords::EnableKeyword(material, 2, false);
    EXPECT_EQ(material->GetInt(id), 0x40000007);
    Keywords::DisablePostEffect(material);
    // A null material is accepted and does nothing.
    Keywords::DisablePostEffect(nullptr);
    EXPECT_EQ(material->GetFloat(id), 0);
}

}  // namespace
