// What one camera's render consists of: depth, geometry, sky, features of the pipeline asset, effects.
#include "engine/Visuals.h"
#include "engine/Volume.h"
#include "render/BackgroundDome.h"
#include "render/DrawPass.h"
#include "render/FeaturesSettings.h"
#include "render/MirrorReflection.h"
#include "render/PostProcessing.h"
#include "render/RenderObjects.h"
#include "render/RenderWorld.h"
#include "render/Sky.h"

using namespace QelEngine;
using engine::CameraClear;
using engine::CreateAsset;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using Lines = test::RenderWorld::Lines;

namespace {

// Marks its pass event in the frame's trace.
struct Mark : base::Typed, IFeature {
    TYPED(Mark, base::Typed, "Test.Mark")
    Mark(engine::Graphics& g, AttributeFlag n) : graphics(g), need(n) {}
    // The event goes into the same trace as the draws, so a single list shows what happened before
    // and after it.
    void Execute(PassEvent event, PipelineContext&) override {
        graphics.trace.push_back("event: " + std::to_string(int(event)));
    }
    void Execute(ProcessStep, PipelineContext&) override {}
    // What is returned here tells the pipeline what the feature needs, such as a depth texture;
    // that is how a test asks for one.
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return need; }
    engine::Graphics& graphics;
    AttributeFlag need;
};

class Passes : public testing::Test {
protected:
    Passes() {
        // Sizes in the expected lines follow from 1000 x 500 unless a test sets a screen of its
        // own.
        world.engine.device.screenWidth = 1000;
        world.engine.device.screenHeight = 500;
    }
    void TearDown() override {
        EXPECT_FALSE(world.Logged("[Graphics]")) << testing::PrintToString(world.log);
        EXPECT_FALSE(world.Logged("[exception]")) << testing::PrintToString(world.log);
        // Without an asset the pipeline has to return everything it has borrowed. Every test ends
        // with this check, so a texture that a pass forgets is caught wherever it happens.
        world.graphics.SetPipelineAsset(nullptr);
        EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    }
    std::shared_ptr<Mark> AddMark(PassEvent event, AttributeFlag need = {},
                                  CameraTagFlag cameras = CameraTagFlag::MainCamera) {
        auto mark = std::make_shared<Mark>(world.graphics, need);
        Features::Instance().AddFeature(mark, cameras, event, false, nullptr, true);
        return mark;
    }
    void CopyDepthByCompute() {
        world.asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
        // The trace names a shader and its kernel, which is why the expected lines read
        // CopyDepth:CopyDepth.
        auto shader = CreateAsset<engine::ComputeShader>("CopyDepth");
        shader->kernels = {"CopyDepth"};
        world.asset->builtinResources->builtinShaders.copyDepthCS = shader;
    }
    engine::Ref<BackgroundDome> Dome(const std::string& name) {
        auto object = engine::SceneObject::Create(name);
        // The dome gets its shader, texture and mesh before it wakes. All three carry or belong to
        // the given name, so the trace tells which dome was drawn.
        object->SetActive(false);
        auto dome = object->AddComponent<BackgroundDome>();
        dome->Shader = world.Screen(name + "Shader");
        dome->texture = CreateAsset<engine::Texture>();
        dome->ChangeMesh(CreateAsset<engine::Mesh>(name));
        object->SetActive(true);
        return dome;
    }
    // A camera's volume that makes bright things glow.
    engine::Ref<Bloom> Glow(const engine::Ref<engine::Camera>& camera) {
        auto bloom = CreateAsset<Bloom>();
        bloom->intensity.value = 1;
        // The dirt texture is marked as overridden although it has no value yet; one test fills it
        // in, and the others run with none.
        bloom->intensity.overrideState = bloom->dirtTexture.overrideState = true;
        auto volume = camera->Owner().AddComponent<engine::Volume>();
        volume->profile = CreateAsset<engine::VolumeProfile>();
        volume->profile->components = {bloom};
        // This switches bloom on for the scene cameras alone. A test that wants it for the
        // interface has to set uiPostProcessing as well.
        world.asset->postProcessing.scenePostProcessing =
            PipelinePostProcessingSetting::PostProcessingFlag::Bloom;
        return bloom;
    }
    // The asset lists the feature, and its profile switches it on.
    void List(const engine::Ref<BaseScriptableRender>& feature) {
        // The profile is taken by reference, so one made here lands on the asset itself.
        auto& profile = world.asset->qelFeaturesSetting;
        if (!profile) profile = CreateAsset<QelFeaturesProfile>();
        auto component = CreateAsset<QelFeaturesComponent>();
        // The name comes from the feature's own type, so the entry in the profile matches the
        // feature that is listed.
        component->typeFeatureFullName = feature->Type().fullName;
        profile->components.push_back(component);
        world.asset->renderFeatures.push_back(feature);
        // The list of features was changed in place, so the asset has to be told before the next
        // frame.
        world.asset->MarkDirty();
    }

    test::RenderWorld world;
};

// ---- depth and geometry -------------------------------------------------------------------------

TEST_F(Passes, ShadeEachPixelOnceWhereDepthCameFirst) {
    auto& optimize = *world.asset->optimizeSetting;
    optimize.preZSetting.usePreZ = true;
    optimize.preZSetting.onlyAlphaTest = false;
    world.asset->depthmap = DepthMapOption::DelayBlit;
    CopyDepthByCompute();
    world.Camera("MainCamera", 0);  // clears to a colour, and shows the dome all the same
    Dome("Dome");
    for (int event = 0; event < 6; ++event) AddMark(PassEvent(event));
    // The queues stand on both sides of a border: 2449 is still solid, 2450 is the first that
    // tests alpha, and 3000 is transparent and stays out of the depth pass.
    for (auto [name, queue] : {std::pair("Hut", 2449), std::pair("Leaves", 2450), std::pair("Glass", 3000)})
        world.Thing(name, {0, 0, 5}, queue, {"Forward", "DepthOnly"});
    const Lines words{"event", "draw", "OffAlphaTest", "DrawSkybox", "CopyDetphMap(GPUDriven): compute"};
    // Depth is written first, and shading then accepts equal depth only, so a hidden pixel is not
    // shaded. For the leaves the alpha test is switched off around their shading, since the depth
    // pass has already cut out their holes, and it is switched on again at once for whatever
    // follows.
    EXPECT_THAT(
        world.Frame(words),
        ElementsAre("event: 0", "draw: Hut with HutShader:DepthOnly",
                    "draw: Leaves with LeavesShader:DepthOnly",
                    "draw: Hut with HutShader:Forward, depth equal", "OffAlphaTest(On): _OFF_ALPHA_TEST on",
                    "draw: Leaves with LeavesShader:Forward, depth equal",
                    "OffAlphaTest(On): _OFF_ALPHA_TEST off", "DrawSkybox: mesh Dome with DomeShader",
                    "CopyDetphMap(GPUDriven): compute CopyDepth:CopyDepth 31 x 31 x 1", "event: 1",
                    "event: 2", "draw: Glass with GlassShader:Forward", "event: 3", "event: 4", "event: 5"));
    // Now the leaves alone go into the depth pass. Hut has no depth of its own to compare with and
    // must be shaded without the equal test, or it would disappear.
    optimize.preZSetting.onlyAlphaTest = true;
    EXPECT_THAT(world.Frame({"draw"}),
                ElementsAre("draw: Leaves with LeavesShader:DepthOnly", "draw: Hut with HutShader:Forward",
                            "draw: Leaves with LeavesShader:Forward, depth equal",
                            "draw: Glass with GlassShader:Forward"));
    // The copy follows the camera's size, and lends no second texture.
    const size_t lent = world.graphics.TemporariesInUse();
    world.engine.device.screenWidth = 640;
    // The groups fit one for every 32 x 16 pixels, rounded down: 1000 / 32 and 500 / 16 both give
    // 31, and a width of 640 gives 20.
    EXPECT_THAT(world.Frame(words), Contains(testing::HasSubstr("compute CopyDepth:CopyDepth 20 x 31")));
    EXPECT_EQ(world.graphics.TemporariesInUse(), lent);
}

TEST_F(Passes, DrawTheMiddleDetailWithPassesOfItsOwn) {
    world.Camera("MainCamera", 0);
    world.Camera("UISceneCamera", 1);
    const Lines tags{"Forward", "Forward_Mid"};
    world.Thing("Near", {0, 0, 5}, 2000, tags)->renderingLayerMask = 1;
    world.Thing("Far", {0, 0, 9}, 2000, tags)->renderingLayerMask = 8;
    // These are the lines of one camera. Two cameras render, so the list is doubled: the first two
    // entries belong to MainCamera and the last two to UISceneCamera.
    const Lines full{"draw: Near with NearShader:Forward", "draw: Far with FarShader:Forward"};
    Lines both = full;
    both.insert(both.end(), full.begin(), full.end());
    EXPECT_EQ(world.Frame({"draw"}), both);
    world.asset->optimizeSetting->useForwardMidLod = true;
    // Entry 1 is Far as MainCamera draws it. Entry 3, the same object in the other camera, keeps
    // its ordinary pass.
    both[1] = "draw: Far with FarShader:Forward_Mid";
    EXPECT_EQ(world.Frame({"draw"}), both);

    world.Thing("Portrait", {0, 0, 5})->renderingLayerMask = 65536;
    DrawPass::SetOverridRenderLayerMask(65536);
    // The override replaces the mask of the main camera, which now draws Portrait alone;
    // UISceneCamera still draws the other two in full.
    EXPECT_THAT(world.Frame({"draw"}),
                ElementsAre("draw: Portrait with PortraitShader:Forward", full[0], full[1]));
    // The mask is static and would otherwise reach into the tests that follow.
    DrawPass::SetOverridRenderLayerMask(0);
}

// A stand-alone piece of interface whose description is its object's name, so that the trace tells
// Front from Back.
struct Panel : engine::Component, engine::CanvasDrawable {
    TYPED(Panel, engine::Component, "Test.Panel")
    std::string Description() const override { return Owner().Name(); }
    size_t VertexCount() const override { return 4; }
};

// Neither in a mirror nor twice, and above each other by their canvases' orders however things are sorted.
TEST_F(Passes, InterfacesAreDrawnOnceInTheirOrder) {
    world.engine.types.Add<Panel>();
    const auto camera = world.Camera("UICamera", 0);
    world.Thing("Doll", {0, 0, 5}, 3000);
    const auto material = engine::Material::Create(world.Shader("Panel", 3000, {"Forward"}));
    const auto canvas = [&](const char* name) {
        engine::CanvasDraw draw;
        draw.drawable = engine::SceneObject::Create(name)->AddComponent<Panel>();
        draw.material = material;
        return std::vector{draw};
    };
    // The engine's canvas list below holds pointers to these two vectors, so they have to live
    // until it is cleared at the end of the test.
    const auto front = canvas("Front"), back = canvas("Back");
    world.Step();  // the UI has no canvas of its own, and puts that down once
    // The canvas of order 7 is listed before that of order 2, and the expected lines have them the
    // other way round. The order number decides, not the place in the list.
    world.engine.visuals.canvases = {{camera, 7, &front}, {camera, 2, &back}};
    const auto mirror = engine::SceneObject::Create("Mirror");
    mirror->SetActive(false);
    mirror->AddComponent<ReflectionCom>()->isUIReflection = true;
    mirror->SetActive(true);

    auto& sorting = world.asset->optimizeSetting->sortSettting;
    sorting.useSortOptimize = true;
    // The criteria include sorting by nothing at all, under which an order that merely came from
    // the sorting of transparent things would be lost.
    for (const int32_t criteria :
         {int32_t(engine::SortTransparent), int32_t(engine::SortQueue | engine::SortBackToFront),
          int32_t(engine::SortNothing)}) {
        sorting.transparentSortingCriteria = criteria;
        EXPECT_THAT(world.Frame({"draw"}), ElementsAre("draw: Doll with DollShader:Forward, mirrored",
                                                       "draw: Doll with DollShader:Forward",
                                                       "draw: Back with Panel:Forward, white, 4 vertices",
                                                       "draw: Front with Panel:Forward, white, 4 vertices"))
            << criteria;
    }
    world.engine.visuals.canvases.clear();
}

TEST_F(Passes, TheDepthTextureIsMadeInTheWayThatIsAskedFor) {
    CopyDepthByCompute();
    world.Camera("MainCamera", 0);
    auto mark = AddMark(PassEvent::AfterRenderingOpaques);
    const auto early = AttributeFlag::ExpensivePreDepthMap, any = AttributeFlag::DepthMap;
    const std::string drawn = "PerDrawDepthmap: take _CameraDepthTexture 1000 x 500",
                      copied = "CopyDetphMap(GPUDriven): compute CopyDepth:CopyDepth 31 x 31 x 1";
    // Each row is an option of the asset, the need of a feature and the lines that must follow.
    // With Auto the need decides: none makes no texture, a plain one makes a copy, an early one
    // draws depth separately. The two fixed options win over the need, so DelayBlit copies even
    // where early depth is asked for.
    struct {
        DepthMapOption option;
        AttributeFlag need;
        Lines made;
    } cases[] = {{DepthMapOption::Auto, {}, {}},
                 {DepthMapOption::Auto, any, {copied}},
                 {DepthMapOption::Auto, any | early, {drawn}},
                 {DepthMapOption::PerDraw, {}, {drawn}},
                 {DepthMapOption::DelayBlit, early, {copied}}};
    for (const auto& c : cases) {
        world.asset->depthmap = c.option;
        mark->need = c.need;
        EXPECT_EQ(world.Frame({"PerDrawDepthmap: take", "CopyDetphMap(GPUDriven): compute"}), c.made)
            << int(c.option) << " " << int(c.need);
        const bool isThere =
            bool(world.graphics.GlobalTexture(engine::Shader::PropertyToID("_CameraDepthTexture")));
        // This holds an implication: where a copy was made, the texture must also be there for
        // shaders to find. The other rows are not judged here.
        EXPECT_TRUE(isThere || c.made != Lines{copied});
    }
}

// ---- features that need no code -----------------------------------------------------------------

TEST_F(Passes, AssetsAddScreenPassesAndRenderersAnew) {
    world.Camera("MainCamera", 0);
    world.Thing("Pond", {0, 0, 5});
    auto grab = CreateAsset<ScriptableRenderFeature>(), tint = CreateAsset<ScriptableRenderFeature>();
    // Both features use one material and differ in the pass they name, so the trace must show
    // Second for the one and Third for the other.
    grab->material = tint->material = engine::Material::Create(world.Screen("Tint"));
    grab->passName = "Second";
    grab->cmdName = "Grab";
    grab->renderTextureName = "_Grabbed";
    grab->rtDimensionSize = RtDimensionSize::Percent50;
    tint->renderType = ScriptableRenderFeature::RenderType::ProcessIRT;
    tint->passName = "Third";
    tint->cmdName = "Tint";
    auto aside = CreateAsset<ScriptableRenderObjects>();
    aside->isRenderToRT = true;
    aside->renderTextureName = "_Aside";
    aside->overrideOpaqueMaterial = engine::Material::Create(world.Screen("Flat"));
    aside->overrideOpaquePassName = "Fourth";
    aside->overrideTransparentPassName = "";  // stands for the ordinary pass, by which the pond is found
    for (const engine::Ref<BaseScriptableRender>& feature :
         {engine::Ref<BaseScriptableRender>(grab), engine::Ref<BaseScriptableRender>(tint),
          engine::Ref<BaseScriptableRender>(aside)})
        List(feature);
    // The grab is half of 1000 x 500 and leaves the picture where it was. The tint cannot read and
    // write one texture, so it goes from the first to the second, and the final copy has to take
    // the second. The renderer's texture keeps the full size.
    EXPECT_THAT(world.Frame({"Grab", "Tint", "Reflection", "draw", "FinalBlit: _MainTex"}),
                ElementsAre("draw: Pond with PondShader:Forward", "Grab: take _Grabbed 500 x 250",
                            "Grab: blit IntermediateColor1 to _Grabbed with Tint:Second",
                            "Tint: blit IntermediateColor1 to IntermediateColor2 with Tint:Third",
                            "Reflection: take _Aside 1000 x 500", "draw: Pond with Flat:Fourth",
                            "FinalBlit: _MainTex = IntermediateColor2"));

    // At a camera's very begin there is nothing to work on yet; the picture comes out all the same.
    grab->passEvent = tint->passEvent = PassEvent::BeforeEarlyDrawPass;
    world.asset->MarkDirty();
    EXPECT_THAT(world.Frame({"Grab", "Tint", "FinalBlit: _MainTex"}),
                ElementsAre("FinalBlit: _MainTex = IntermediateColor1"));
}

// ---- effects over the picture -------------------------------------------------------------------

TEST_F(Passes, BloomGoesDownAndUpItsLevelsIntoTheFinalCopy) {
    world.engine.device.screenWidth = 1920;
    world.engine.device.screenHeight = 1080;
    auto camera = world.Camera("MainCamera", 0);
    AddMark(PassEvent::AfterRenderingPostProcessing);
    auto bloom = Glow(camera);
    auto dirt = CreateAsset<engine::Texture>();
    dirt->width = 100;
    dirt->height = 100;
    bloom->dirtTexture.value = dirt;

    // The 17 lines are 15 textures, the final mesh and the last event. Levels 0 to 7 need 8
    // textures on the way down and 7 on the way up, as level 0 has none of its own there. The last
    // is 1920 / 128 = 15 by 1080 / 128 = 8, rounded down. The filter also lets FinalBlit through,
    // and none appears: the Uber mesh takes its place.
    const Lines frame = world.Frame({"PostPosing Bloom: take", "FinalBlit", "UberPost: mesh", "event"});
    EXPECT_EQ(frame.size(), 17u);
    EXPECT_EQ(frame[0], "PostPosing Bloom: take _BloomMipDown0 1920 x 1080");
    EXPECT_EQ(frame[14], "PostPosing Bloom: take _BloomMipUp7 15 x 8");
    EXPECT_EQ(frame[15], "UberPost: mesh Fullscreen Quad with Uber");
    EXPECT_EQ(frame[16], "event: 5");

    // Few levels show the whole way.
    world.asset->postProcessing.bloomPyramidSize = 3;
    // On the way down the Up texture of a level serves as scratch space between two passes, Second
    // and Third. On the way up it receives the combined result, and the last step writes into the
    // texture called Bloom.
    EXPECT_THAT(world.Frame({"PostPosing Bloom: blit"}),
                ElementsAre("PostPosing Bloom: blit IntermediateColor1 to _BloomMipDown0 with Bloom:Screen",
                            "PostPosing Bloom: blit _BloomMipDown0 to _BloomMipUp1 with Bloom:Second",
                            "PostPosing Bloom: blit _BloomMipUp1 to _BloomMipDown1 with Bloom:Third",
                            "PostPosing Bloom: blit _BloomMipDown1 to _BloomMipUp2 with Bloom:Second",
                            "PostPosing Bloom: blit _BloomMipUp2 to _BloomMipDown2 with Bloom:Third",
                            "PostPosing Bloom: blit _BloomMipDown1 to _BloomMipUp1 with Bloom:Fourth",
                            "PostPosing Bloom: blit _BloomMipDown0 to Bloom with Bloom:Fourth"));
    // With one level there is nothing to combine, but the result still has to arrive in Bloom,
    // since the final pass reads it from there.
    world.asset->postProcessing.bloomPyramidSize = 1;
    EXPECT_THAT(world.Frame({"PostPosing Bloom: blit"}), Contains(testing::HasSubstr("to Bloom")));

    // A later camera that goes on with the picture gets it with the effect.
    world.Camera("UICamera", 1, CameraClear::Depth);
    AddMark(PassEvent::AfterRenderingTransparents, AttributeFlag::Intermediate, CameraTagFlag::UICamera);
    // The picture is not finished with the first camera, so the effect is applied by a blit into
    // the other intermediate texture instead of during the final copy, and the second camera draws
    // on top of that.
    EXPECT_THAT(world.Frame({"UberPost: blit", "FinalBlit: _MainTex"}),
                ElementsAre("UberPost: blit IntermediateColor1 to IntermediateColor2 with Uber",
                            "FinalBlit: _MainTex = IntermediateColor2"));

    // Without the shader that adds the glow, the bloom is not computed either, and the ordinary
    // final copy returns.
    world.asset->builtinResources->postShaders.uber = nullptr;
    EXPECT_THAT(world.Frame({"UberPost", "PostPosing Bloom", "FinalBlit: _MainTex"}),
                ElementsAre("FinalBlit: _MainTex = IntermediateColor1"));
}

TEST_F(Passes, BloomMayRunAtHalfTheFrameRate) {
    auto camera = world.Camera("MainCamera", 0);
    auto bloom = Glow(camera);
    world.asset->enableLimitFrameRate = true;
    world.Steps(20);  // it begins with some time to spare
    int renders = 0;
    for (int i = 0; i < 20; ++i) {
        const Lines frame = world.Frame({"PostPosing Bloom: take _BloomMipDown0", "UberPost: mesh"});
        // The final mesh appears in each frame and accounts for one line; a second line is there
        // when the bloom was really computed, so the size less one counts those frames.
        renders += int(frame.size()) - 1;
        EXPECT_EQ(frame.back(), "UberPost: mesh Fullscreen Quad with Uber");  // with the last result
    }
    EXPECT_NEAR(renders, 10, 1);
    PostProcessing::GetProfileComponent<Bloom>(camera)->active = false;
    EXPECT_THAT(world.Frame({"UberPost", "PostPosing Bloom"}), IsEmpty());
    // The component is switched on again so that the absence below comes from the volume that went
    // with the old camera, and not from this switch.
    bloom->active = true;
    engine::DestroyImmediate(&camera->Owner());
    world.Camera("MainCamera", 0);
    EXPECT_THAT(world.Frame({"UberPost", "PostPosing Bloom"}), IsEmpty());
}

// The interface glows in each frame, the world in every other one: neither takes the other's result.
TEST_F(Passes, EachClassOfCamerasHasABloomOfItsOwn) {
    Glow(world.Camera("MainCamera", 0));
    Glow(world.Camera("UICamera", 1, CameraClear::Depth));
    world.asset->postProcessing.uiPostProcessing = world.asset->postProcessing.scenePostProcessing;
    world.asset->quality.uiCameraResolution = RtDimensionSize::Percent50;
    world.asset->enableLimitFrameRate = true;
    // Twenty frames take in both kinds: those in which the world's bloom is computed and those in
    // which it is reused. With one shared result, the main camera would find the interface's 500
    // in the latter.
    for (int i = 0; i < 20; ++i) {
        std::vector<int32_t> widths;
        struct Look : Mark {
            using Mark::Mark;
            // Runs once for each camera after its effects and notes the width of the bloom that
            // shaders would find at that moment: 1000 for the world and half of that for the
            // interface.
            void Execute(PassEvent, PipelineContext&) override {
                const int32_t id = engine::Shader::PropertyToID("_Bloom_Texture");
                widths->push_back(graphics.GlobalTexture(id)->width);
            }
            std::vector<int32_t>* widths = nullptr;
        };
        auto look = std::make_shared<Look>(world.graphics, AttributeFlag::None);
        look->widths = &widths;
        Features::Instance().AddFeature(look, CameraTagFlag::MainCamera | CameraTagFlag::UICamera,
                                        PassEvent::AfterRenderingPostProcessing, false, nullptr, true);
        world.Step();
        // The feature points to a local vector of this round, so it has to be removed before that
        // vector goes away.
        Features::Instance().RemoveFeature(look);
        EXPECT_THAT(widths, ElementsAre(1000, 500)) << i;
    }
}

// ---- skies --------------------------------------------------------------------------------------

TEST_F(Passes, TheDomeShowsWhileItIsEnabledAndWhole) {
    auto camera = world.Camera("", 0);
    auto first = Dome("First"), second = Dome("Second");
    EXPECT_THAT(world.Frame({"DrawSkybox"}), IsEmpty());  // this camera clears to a colour
    camera->clearFlags = CameraClear::Skybox;
    // The dome that woke last is the one shown.
    EXPECT_THAT(world.Frame({"DrawSkybox"}), ElementsAre("DrawSkybox: mesh Second with SecondShader"));
    // A dome without a texture draws nothing, and First does not step in for it although it is
    // complete.
    second->ChangeTexture(nullptr);
    EXPECT_THAT(world.Frame({"DrawSkybox"}), IsEmpty());
    second->ChangeTexture(first->texture);
    // Removing a dome that is not shown must not disturb the one that is.
    engine::DestroyImmediate(&first->Owner());
    EXPECT_THAT(world.Frame({"DrawSkybox"}), ElementsAre("DrawSkybox: mesh Second with SecondShader"));
    const auto third = Dome("Third");
    EXPECT_THAT(world.Frame({"DrawSkybox"}), ElementsAre("DrawSkybox: mesh Third with ThirdShader"));
    engine::DestroyImmediate(&third->Owner());
    // When the newest dome goes, the one before it comes back.
    EXPECT_THAT(world.Frame({"DrawSkybox"}), ElementsAre("DrawSkybox: mesh Second with SecondShader"));
    second->SetEnabled(false);
    EXPECT_THAT(world.Frame({"DrawSkybox"}), IsEmpty());
    second->SetEnabled(true);
    // The material has to carry the texture again after the dome was off and on.
    EXPECT_EQ(second->GetMaterial()->textures["_MainTex"], second->texture);
    EXPECT_THAT(world.Frame({"DrawSkybox"}).size(), 1u);
}

TEST_F(Passes, TheGradientSkyIsBakedFromTheBottomUp) {
    world.Camera("MainCamera", 0, CameraClear::Skybox);
    auto sky = engine::SceneObject::Create("Sky")->AddComponent<Sky>();
    world.Step();
    // With no shader set, the sky reports this once and switches itself off, so it does not try
    // again in each frame.
    EXPECT_EQ(world.CountLogged("【渐变天空盒】无法创建天空盒材质，天空盒已关闭"), 1);
    EXPECT_FALSE(sky->IsActiveAndEnabled());

    engine::Gradient dusk;
    dusk.colorKeys = {{{0, 0, 0, 1}, 0}, {{1, 0, 0, 1}, 1}};
    sky->SkyboxShader = world.Screen("SkyShader");
    sky->SkyGradient = dusk;
    sky->SunColor = {0, 0, 0, 1};
    sky->MoonAlpha = 1;
    sky->MoonSize = -1;
    sky->SetEnabled(true);
    EXPECT_THAT(world.Frame({"draw"}), ElementsAre("draw: sky with SkyShader"));
    auto material = world.graphics.environment.skybox;
    const std::vector<uint8_t> pixels = material->textures["_MainTex"]->pixels;
    // The gradient is baked into 32 pixels of 3 bytes each.
    ASSERT_EQ(pixels.size(), 32u * 3);
    EXPECT_EQ(pixels[0], 255);              // the top row comes first
    // Pixel 16 from the bottom is 16 / 31 of the way from black to red: 255 x 16 / 31 = 131.6,
    // which rounds to 132. Dividing by 32 would give 128.
    EXPECT_EQ(pixels[(31 - 16) * 3], 132);  // 16 of 31 parts
    EXPECT_EQ(pixels[31 * 3], 0);
    EXPECT_THAT(material->keywords, testing::UnorderedElementsAre("SUN_OFF", "MOON_ON", "SPACE_OFF"));
    const engine::Vector4 moon = material->vectors["_MoonDirSize"];
    EXPECT_NEAR(moon.y, -0.7071f, 1e-4f);
    EXPECT_NEAR(moon.z, 0.7071f, 1e-4f);
    EXPECT_EQ(moon.w, 8);

    // Stopping without a blend that was started is reported and changes nothing else.
    sky->StopBlending();
    EXPECT_EQ(world.CountLogged("【渐变天空盒】没有在blending状态"), 1);
    dusk.colorKeys[0].color = {0, 0, 1, 1};
    sky->StartBlending(&dusk);
    sky->UpdateBlending(0.5f);
    world.Step();
    EXPECT_EQ(material->floats["_BlendFactor"], 0.5f);
    // The bottom colour is now blue, and the bottom row is stored last, so its blue byte is at 31
    // x 3 + 2. The current gradient stays in _MainTex while the new one waits in _BlendTex.
    EXPECT_EQ(material->textures["_BlendTex"]->pixels[31 * 3 + 2], 255);
    sky->StopBlending();
    world.Step();
    EXPECT_FALSE(material->IsKeywordEnabled("BLEND_ON"));
    // Once the blend has stopped, the gradient that was blended in has become the main one.
    EXPECT_EQ(material->textures["_MainTex"]->pixels[31 * 3 + 2], 255);
}

// ---- all of it, interrupted ---------------------------------------------------------------------

TEST_F(Passes, ThePictureComesBackAfterARestartAndAnotherLevel) {
    auto camera = world.Camera("MainCamera", 0);
    Glow(camera);
    Dome("Dome");
    CopyDepthByCompute();
    world.asset->depthmap = DepthMapOption::DelayBlit;
    world.Thing("Hut", {0, 0, 5});
    // Two steps let things that are made once settle. The whole trace of the next frame is then
    // kept, without its first line, which differs from frame to frame.
    const auto picture = [&] {
        world.Steps(2);
        Lines frame = world.Frame();
        frame.erase(frame.begin());  // tells the time
        return frame;
    };
    const Lines whole = picture();
    const size_t lent = world.graphics.TemporariesInUse();
    EXPECT_THAT(whole, Contains("UberPost: mesh Fullscreen Quad with Uber"));

    QELEngine::DisposeEngine();
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    // A step with the engine shut down must pass without an exception, which TearDown looks for in
    // the log.
    world.Step();
    QELEngine::StartUpEngine();
    // The whole trace is compared, so anything that was not set up again after the restart shows
    // as a difference.
    EXPECT_EQ(picture(), whole);

    auto plain = world.MakeAsset("plain");
    world.graphics.SetPipelineAsset(plain);
    // The other asset asks for neither depth copy nor bloom, so the plain draws remain. Nothing
    // borrowed under the first asset may stay behind.
    EXPECT_THAT(world.Frame({"draw", "DrawSkybox", "UberPost"}),
                ElementsAre("draw: Hut with HutShader:Forward", "DrawSkybox: mesh Dome with DomeShader"));
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
    world.graphics.SetPipelineAsset(world.asset);
    EXPECT_EQ(picture(), whole);
    // Going back borrows as many textures as before; a higher number would mean that each change
    // of asset leaves some behind.
    EXPECT_EQ(world.graphics.TemporariesInUse(), lent);
}

}  // namespace
