/*
 * Draws small scenes with water surfaces and mirrors, and checks from the trace of a frame what
 * was drawn mirrored, by which camera and into what picture. Three ways to reflect are covered:
 * planar reflections of a scene, which need a setting in the pipeline asset's profile, and the two
 * components for a mirror and for a plane, which work without one. A surface gets its picture
 * through a texture of its material, so many checks look there. Others count the temporary
 * textures in use, which must fall back once a reflection is switched off or destroyed.
 */
#include "render/MirrorReflection.h"

#include "engine/Visuals.h"
#include "render/QELScenePlanarReflections.h"
#include "render/RenderWorld.h"
#include "render/UnderWater.h"

using namespace QelEngine;
using engine::Ref;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

// Stands in for a scene's sky and counts how often it is drawn. A test can hang one action on the
// next draw.
struct Dome : base::Typed, ISkybox {
    TYPED(Dome, base::Typed, "Test.Dome")
    bool Draw(PipelineContext&) override {
        // The hook is cleared before it is called, so it runs once even if it leads to another
        // draw.
        if (auto once = std::exchange(onDraw, nullptr)) once();
        return ++draws > 0;
    }
    int draws = 0;
    std::function<void()> onDraw;
};

class Reflections : public testing::Test {
protected:
    Reflections() {
        camera = world.Camera("MainCamera", 0);
        // Two units above the ground, so that surfaces at height 0 are seen from above.
        camera->Transform().SetPosition({0, 2, 0});
    }
    // Runs after each test of this fixture, so that a graphics message in the log fails it even if
    // the trace was as expected.
    void TearDown() override {
        EXPECT_FALSE(world.Logged("[Graphics]")) << testing::PrintToString(world.log);
    }
    // The scene's setting, in a profile that lets the feature run.
    Ref<QELSceneReflectionSetting> Allow() {
        // Works on whatever world.asset is at the time; a test with several assets has to call it
        // for each one that should reflect.
        auto setting = engine::CreateAsset<QELSceneReflectionSetting>("reflection");
        setting->typeFeatureFullName = "QelEngine.QELScenePlanarReflections";
        setting->useReflectionTex = true;
        auto profile = engine::CreateAsset<QelFeaturesProfile>("profile");
        profile->components = {setting};
        world.asset->qelFeaturesSetting = profile;
        return setting;
    }
    Ref<engine::Renderer> Reflected(const std::string& name, engine::Vector3 at) {
        auto renderer = world.Thing(name, at, 2000, {"Forward", "BaseOnly"});
        // Adds a bit to the 1 | 4 that Thing sets, giving 7. Together with the BaseOnly pass this
        // makes the object one that water reflects; mirrors and planes use the Forward pass
        // instead.
        renderer->renderingLayerMask |= 2;
        return renderer;
    }

    test::RenderWorld world;
    Ref<engine::Camera> camera;
};

// A pond shows what stands above it, and nothing of what swims below.
TEST_F(Reflections, OfASceneAreDrawnForEachSurfaceInView) {
    auto setting = Allow();
    auto pond = world.Thing("Pond", {0, 0, 8}), pool = world.Thing("Pool", {0, 0, -8});
    Reflected("Tree", {0, 1.5f, 8});
    Reflected("Fish", {0, -2, 8});
    auto object = engine::SceneObject::Create("Water");
    object->SetActive(false);
    auto water = object->AddComponent<QELScenePlanarReflections>();
    // The list holds a pool behind the camera, an empty entry and the pond ahead. Only the pond
    // may cause a mirrored draw, and the empty entry must do no harm.
    water->planars = {&pool->Owner(), nullptr, &pond->Owner()};
    world.Step();
    // Counted while the water is inactive, as the number to which the textures in use must return
    // at the end.
    const size_t before = world.graphics.TemporariesInUse();
    object->SetActive(true);
    // The fish, at height -2, lies below the pond's surface at 0 and so is drawn straight only;
    // the tree at 1.5 appears both ways.
    const std::vector<std::string> expected{
        "draw: Tree with TreeShader:BaseOnly, mirrored", "draw: Pond with PondShader:Forward",
        "draw: Tree with TreeShader:Forward", "draw: Fish with FishShader:Forward"};
    EXPECT_THAT(world.Frame({"draw"}), testing::UnorderedElementsAreArray(expected));
    const auto& seen = pond->SharedMaterial()->textures["_WaterRefelctionTexture"];
    ASSERT_TRUE(seen);
    EXPECT_EQ(seen->Name(), "_ReflectionTexture1");
    EXPECT_EQ(seen->width, 960);

    // New settings: the surfaces are made anew; so they are after a pause, and after a restart.
    setting->reflectionRtSize = RtDimensionSize::Percent10;
    setting->isDirty = true;
    EXPECT_THAT(world.Frame({"draw"}), testing::UnorderedElementsAreArray(expected));
    EXPECT_EQ(pond->SharedMaterial()->textures["_WaterRefelctionTexture"]->width, 191);  // cut from 191.99
    object->SetActive(false);
    EXPECT_EQ(world.graphics.TemporariesInUse(), before);
    // Asks with contains, because the index operator would itself add an empty entry.
    EXPECT_FALSE(pond->SharedMaterial()->textures.contains("_WaterRefelctionTexture"));
    object->SetActive(true);
    QELEngine::DisposeEngine();
    world.Step();
    QELEngine::StartUpEngine();
    EXPECT_THAT(world.Frame({"draw"}), Not(Contains(expected[0])));  // features begin anew, too
    // The restart has dropped the surfaces, and the component makes them again only when it is
    // switched on anew.
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_THAT(world.Frame({"draw"}), testing::UnorderedElementsAreArray(expected));
    engine::DestroyImmediate(&pond->Owner());
    EXPECT_THAT(world.Frame({"draw"}), Not(Contains(expected[0])));
    engine::DestroyImmediate(object);
    EXPECT_EQ(world.graphics.TemporariesInUse(), before);
}

// An opened scene gets its materials and meshes later.
TEST_F(Reflections, BeginWhenTheSurfaceHasLoaded) {
    Allow();
    auto lake = world.Thing("Lake", {0, 0, -8});  // only its far shore is in view
    const auto mesh = lake->Get<engine::MeshFilter>()->SharedMesh();
    const auto material = lake->SharedMaterial();
    // The lake's middle is behind the camera, but its bounds reach ahead of it, so a check of the
    // position alone would miss it.
    mesh->SetBounds({{}, {20, 0, 20}});
    lake->Get<engine::MeshFilter>()->SetSharedMesh(nullptr);
    lake->SetSharedMaterial(nullptr);
    auto object = engine::SceneObject::Create("Water");
    object->AddComponent<QELScenePlanarReflections>()->planars = {&lake->Owner()};
    world.Step();
    // Material and mesh return one at a time with a frame between, so the feature also meets a
    // surface that is only half loaded.
    lake->SetSharedMaterial(material);
    world.Step();
    lake->Get<engine::MeshFilter>()->SetSharedMesh(mesh);
    world.Step();
    EXPECT_TRUE(lake->SharedMaterial()->textures["_WaterRefelctionTexture"]);
}

TEST_F(Reflections, StayOnWaterThatChangesItsMaterial) {
    Allow();
    auto pond = world.Thing("Pond", {0, 0, 8});
    const auto plain = pond->SharedMaterial();
    const auto fine = engine::Material::Create(world.Shader("Fine", 2000, {"Forward"}));
    auto object = engine::SceneObject::Create("Water");
    object->AddComponent<QELScenePlanarReflections>()->planars = {&pond->Owner()};
    auto depth = object->AddComponent<SceneWaterDepthCom>();
    depth->areas = {{{0, 0, 0}, {10, 10, 10}}};
    depth->waterItems = {{pond, plain, fine}};
    // At 0 the camera is inside the area and the water takes the fine material; 50 units back it
    // is outside and the plain one returns. It moves backwards so that the pond stays in view.
    for (const auto& [at, shown] : {std::pair(0.f, fine), {50.f, plain}, {0.f, fine}}) {
        camera->Transform().SetPosition({0, 2, -at});
        world.Step();
        // The second frame gives the reflection time to follow the material that the first one
        // swapped.
        world.Step();
        EXPECT_EQ(pond->SharedMaterial(), shown);
        EXPECT_TRUE(shown->textures["_WaterRefelctionTexture"]) << shown->Name();
    }
    object->SetActive(false);
    EXPECT_EQ(pond->SharedMaterial(), plain);
    // Both materials have carried the picture by now, so it must be gone from the one not in use
    // as well.
    for (const auto& material : {plain, fine})
        EXPECT_FALSE(material->textures.contains("_WaterRefelctionTexture"));
}

TEST_F(Reflections, FollowTheQualityLevel) {
    Allow();
    const auto high = world.asset;
    auto pond = world.Thing("Pond", {0, 0, 8});
    auto object = engine::SceneObject::Create("Water");
    object->SetActive(false);
    object->AddComponent<QELScenePlanarReflections>()->planars = {&pond->Owner()};
    object->SetActive(true);
    const auto widthAt = [&](const Ref<TarnRenderPipelineAsset>& level) {
        world.graphics.SetPipelineAsset(level);
        world.Step();
        const Ref<engine::Texture> picture = pond->SharedMaterial()->textures["_WaterRefelctionTexture"];
        // Zero means that the surface has no picture at this level.
        return picture ? picture->width : 0;
    };
    // Making "low" the world's asset directs the next call of Allow to it. "none" gets no profile,
    // so nothing may reflect there.
    const auto low = world.asset = world.MakeAsset("low"), none = world.MakeAsset("none");
    Allow()->reflectionRtSize = RtDimensionSize::Percent10;
    // The levels are visited more than once, so that a picture left over from the one before would
    // show by its width: half of 1920 is 960, a tenth is cut to 191.
    for (const auto& [level, width] :
         {std::pair(high, 960), {low, 191}, {high, 960}, {none, 0}, {low, 191}, {none, 0}})
        EXPECT_EQ(widthAt(level), width) << level->Name();
}

// The sky of a scene's dome is drawn once, and again after whatever gave the picture back.
TEST_F(Reflections, OfTheSkyAreKept) {
    auto setting = Allow();
    setting->useRefractionTex = true;
    auto dome = std::make_shared<Dome>();
    Features::Instance().SetOverrideSkybox(dome);
    auto water = engine::SceneObject::Create("Water")->AddComponent<QELScenePlanarReflections>();
    // Draws one frame and returns how often the dome was drawn for the reflection: 1 if its
    // picture was made anew, 0 if the kept one was used again.
    auto drawn = [&] {
        dome->draws = 0;
        const auto lines = world.Frame({"RefractionPass"});
        EXPECT_THAT(lines, ElementsAre("RefractionPass: take _GrabTexture 960 x 540",
                                       StartsWith("RefractionPass: blit camera to _GrabTexture")));
        return dome->draws - 1;  // the camera's own
    };
    EXPECT_EQ(drawn(), 1);
    EXPECT_EQ(drawn(), 0);
    setting->isDirty = true;
    EXPECT_EQ(drawn(), 1);
    // With this on, the kept picture no longer counts and the sky is drawn again although nothing
    // is marked dirty.
    water->isRealtimeSkyReflection = true;
    EXPECT_EQ(drawn(), 1);

    // Switched off in the middle of its own work.
    dome->onDraw = [&] { water->SetEnabled(false); };
    EXPECT_THAT(world.Frame({"RefractionPass"}), IsEmpty());
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    water->SetEnabled(true);
    EXPECT_EQ(drawn(), 1);
    // Features is a shared instance, and the dome must not stay in it for the next test.
    Features::Instance().WithdrawOverrideSkybox(dome);
}

TEST_F(Reflections, OfAMirrorBelongToItsClassOfCameras) {
    world.Camera("UICamera", 1, engine::CameraClear::Depth);
    world.Thing("Tree", {0, 1.5f, 8});
    auto object = engine::SceneObject::Create("Mirror");
    object->SetActive(false);
    auto mirror = object->AddComponent<ReflectionCom>();
    object->SetActive(true);
    const std::string once = "draw: Tree with TreeShader:Forward, mirrored";
    EXPECT_THAT(
        world.Frame({"camera", "draw"}),
        ElementsAre("camera: MainCamera", once, "draw: Tree with TreeShader:Forward", "camera: UICamera"));
    // The flag decides which camera the mirror belongs to, so it is changed while the mirror is
    // off and read when it comes on again.
    object->SetActive(false);
    mirror->isUIReflection = true;
    object->SetActive(true);
    EXPECT_THAT(
        world.Frame({"camera", "draw"}),
        ElementsAre("camera: MainCamera", "draw: Tree with TreeShader:Forward", "camera: UICamera", once));
    engine::DestroyImmediate(object);
    EXPECT_THAT(world.Frame({"draw"}), ElementsAre("draw: Tree with TreeShader:Forward"));
}

TEST_F(Reflections, OfAPlaneHaveACameraForEachThatSeesIt) {
    auto plane = world.Thing("Plane", {0, 0, 8});
    world.Thing("Tree", {0, 1.5f, 8});
    // On layer 4 it is left out of the plane's picture: only the tree has a mirrored draw, while
    // the main camera draws both, in an order left open here.
    world.Thing("Water", {0, 1.5f, 8})->Owner().layer = 4;
    auto reflection = plane->Owner().AddComponent<PlaneReflection>();
    const std::string mirrored = "draw: Tree with TreeShader:Forward, mirrored";
    auto lines = world.Frame({"camera", "draw: Tree", "draw: Water"});
    EXPECT_THAT(lines, ElementsAre(StartsWith("camera: reFlectCamera"), mirrored, "camera: MainCamera",
                                   testing::_, testing::_));
    const auto picture = plane->SharedMaterial()->textures["_MainTex"];
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 960);
    reflection->renderTextureScale = 0.25f;  // of the next one
    auto second = world.Camera("", 1);
    second->Transform().SetPosition({0, 2, 0});
    EXPECT_THAT(world.Frame({"draw: Tree with TreeShader:Forward, mirrored"}), testing::SizeIs(2));
    EXPECT_EQ(picture->width, 960);
    // Counts the second camera and what was made for it. One camera goes and another comes, so the
    // number stays the same only if the old mirror goes as the new one is made.
    const size_t objects = world.engine.Roots().size();
    engine::DestroyImmediate(&second->Owner());  // its mirror goes when another one is made
    world.Camera("", 1)->Transform().SetPosition({0, 2, 0});
    world.Step();
    EXPECT_EQ(world.engine.Roots().size(), objects);

    reflection->SetEnabled(false);
    // The test still holds this reference, so false means that the texture itself was destroyed.
    EXPECT_FALSE(picture);
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    // The main camera and the last one added; the mirrors' own cameras are gone.
    EXPECT_EQ(world.engine.visuals.cameras.size(), 2u);
    EXPECT_THAT(world.Frame({"camera: reFlect"}), IsEmpty());
    reflection->SetEnabled(true);
    world.Step();
    // Switching the reflection on again makes a new picture, now with the scale set earlier: 1920
    // x 0.25 = 480.
    EXPECT_EQ(plane->SharedMaterial()->textures["_MainTex"]->width, 480);
}

}  // namespace
