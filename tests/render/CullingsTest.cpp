/*
 * Runs whole frames through the culling stages and compares the recorded graphics lines, or what
 * observers were told, with the expected outcome. It covers boxes tested on the CPU, the pyramid
 * of reduced depths made by compute shader or by copying, and instanced batches tied to a scene.
 * The asset's settings choose the path before a frame. Counts of temporaries and references show
 * that resources are given back.
 */
#include "render/Cullings.h"

#include "render/GPUInstances.h"
#include "render/RenderWorld.h"
#include "render/WebGLBoundsCullings.h"

using namespace QelEngine;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class CullingStages : public testing::Test {
protected:
    // A "[Graphics]" line fails the test that caused it, even if its own checks passed; the whole
    // log is printed to help find the cause.
    void TearDown() override {
        EXPECT_FALSE(world.Logged("[Graphics]")) << testing::PrintToString(world.log);
    }
    test::RenderWorld world;
};

// ---- boxes --------------------------------------------------------------------------------------

struct Observer : IBoundsCullingObserver {
    // Stores the latest verdict. The flag starts as true, so a false proves that the observer was
    // told.
    int32_t OnCullingInvoke(bool active, int32_t) override {
        isSeen = active;
        return 0;
    }
    bool IsActive() const override { return isAsking; }
    bool isSeen = true, isAsking = true;
};

TEST_F(CullingStages, BoxesCountBySizeOnlyBeyondTheirNearDistance) {
    auto camera = world.Camera("MainCamera", 0);
    const Vector3 ahead{0, 0, 10}, small{0.1f, 0.05f, 0.1f}, large{2, 2, 2};
    // The size is the largest extent over distance times the tangent of half the view angle: 0.1 /
    // (10 * 0.57735), about 0.0173.
    const float size = CPUCullingUtility::CalcEvaluteSize({}, camera->fieldOfView, ahead, small);
    EXPECT_NEAR(size, 0.1f / (10 * 0.57735f), 1e-6f);
    struct Case {
        Vector3 center, extents;
        float near, threshold;
        bool isSeen;
    };
    // At distance 10 a near distance of 10 still exempts the box from the size test, 9.99 doesn't.
    // The size must exceed the threshold, since being equal hides the box. Behind the camera at z
    // = -1, extents of 2 reach to z = 1 and into the view; 0.1 ends at -0.9.
    const Case cases[] = {{ahead, small, 10, 1, true},     {ahead, small, 9.99f, 1, false},
                          {ahead, small, 0, size, false},  {ahead, small, 0, size * 0.999f, true},
                          {{0, 0, -1}, large, 5, 0, true},  // reaches into the view
                          {{0, 0, -1}, small, 5, 0, false}};
    // Sized once, because the cullings keep pointers to the elements and growth would move them.
    std::vector<Observer> observers(std::size(cases));
    std::vector<int32_t> slots;
    for (size_t i = 0; i < observers.size(); ++i)
        slots.push_back(WebGLBoundsCullings::Instance().AddCullingBounds(
            cases[i].center, cases[i].extents, cases[i].near, cases[i].threshold, &observers[i], 0));
    // An inactive observer isn't told, so it stays seen although its box is out of view. Once
    // active it gets the verdict in the next step.
    observers[5].isAsking = false;
    world.Step();
    EXPECT_TRUE(observers[5].isSeen);
    observers[5].isAsking = true;
    world.Step();
    for (size_t i = 0; i < observers.size(); ++i) EXPECT_EQ(observers[i].isSeen, cases[i].isSeen) << i;
    // The cullings are shared and outlive the observers, so the slots must go before the vector
    // does.
    for (int32_t slot : slots) WebGLBoundsCullings::Instance().RemoveCullingBounds(slot);
}

TEST_F(CullingStages, BoxesWaitForTheirTurn) {
    world.Camera("MainCamera", 0);
    // Registers 210 boxes behind the camera, steps once and counts the observers told they are
    // unseen. The near distance of 99 keeps size out of it, so the count shows how far one step
    // got.
    auto toldWith = [&](int32_t budget) {
        world.asset->modulesSetting->boundsCPUCulling.budgetPerFrame = budget;
        std::vector<Observer> observers(210);
        std::vector<int32_t> slots;
        for (Observer& observer : observers)
            slots.push_back(
                WebGLBoundsCullings::Instance().AddCullingBounds({0, 0, -9}, {1, 1, 1}, 99, 0, &observer, 0));
        world.Step();
        const auto told =
            std::count_if(observers.begin(), observers.end(), [](auto& o) { return !o.isSeen; });
        for (int32_t slot : slots) WebGLBoundsCullings::Instance().RemoveCullingBounds(slot);
        world.Step();  // past the free slots, back to the first
        return told;
    };
    EXPECT_EQ(toldWith(10000), 50);
    EXPECT_EQ(toldWith(49), 201);
    // Even a budget of 0 lets one box through, so the turn still moves on.
    EXPECT_EQ(toldWith(0), 1);
}

// ---- the pyramid of depths ----------------------------------------------------------------------

TEST_F(CullingStages, DepthIsReducedByComputing) {
    world.Camera("UICamera", 1);
    world.Camera("MainCamera", 0);
    HizSetting& hiz = world.asset->cullingSetting->hiz;
    hiz.useHiz = true;
    hiz.genHizMipmapCS = engine::CreateAsset<engine::ComputeShader>("Hiz");
    hiz.genHizMipmapCS->kernels = {"GenHizMipmap0", "GenHizMipmap"};
    EXPECT_THAT(world.Frame({"Hiz"}), IsEmpty());  // nobody leaves a depth map behind
    // Taken while there is no depth map yet; the later counts are measured from here.
    const size_t lent = world.graphics.TemporariesInUse();

    auto& copy = world.asset->builtinResources->builtinShaders.copyDepthCS;
    copy = engine::CreateAsset<engine::ComputeShader>("Copy");
    copy->kernels = {"CopyDepth"};
    // The flag and the copy shader together give the frame a depth map, which the pyramid needs as
    // its source.
    world.asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
    const std::string buffer = "Hiz-GenMipMap(GPUDriven): compute";
    // The first level has its own kernel and the rest share one. Group counts halve from 16 to 1,
    // which makes five dispatches.
    EXPECT_THAT(world.Frame({buffer}),
                ElementsAre(buffer + " Hiz:GenHizMipmap0 16 x 16 x 1", buffer + " Hiz:GenHizMipmap 8 x 8 x 1",
                            buffer + " Hiz:GenHizMipmap 4 x 4 x 1", buffer + " Hiz:GenHizMipmap 2 x 2 x 1",
                            buffer + " Hiz:GenHizMipmap 1 x 1 x 1"));
    hiz.hizResolution = HizSetting::HizResolution::SIZE_1024_512;
    // The limit cuts the chain after three levels, whatever the resolution would allow.
    hiz.maxMipmapCount = 3;
    EXPECT_THAT(world.Frame({buffer}), SizeIs(3));
    EXPECT_EQ(world.graphics.TemporariesInUse(), lent + 2);  // the depth map and the pyramid
    // Switching the pyramid off returns its texture and keeps the depth map, so one temporary
    // remains above the baseline.
    hiz.useHiz = false;
    world.Step();
    EXPECT_EQ(world.graphics.TemporariesInUse(), lent + 1);
}

TEST_F(CullingStages, DepthIsReducedByCopying) {
    world.Camera("MainCamera", 0);
    HizSetting& hiz = world.asset->cullingSetting->hiz;
    hiz.useHiz = true;
    hiz.isGPUDriven = false;
    hiz.genHizMipmap = world.Screen("Hiz");
    hiz.hizResolution = HizSetting::HizResolution::SIZE_256_128;
    world.asset->depthmap = DepthMapOption::PerDraw;
    const auto lines = world.Frame({"Hiz-GenMipMap: blit"});
    // One blit brings the depth into level 0. Levels 1 to 3 take two each, into hizPingPong and
    // back into hizMipmap, making 7.
    EXPECT_THAT(lines, SizeIs(1 + 2 * 3));
    EXPECT_EQ(lines.front(), "Hiz-GenMipMap: blit _CameraDepthTexture to hizMipmap with Hiz:Screen");
    EXPECT_EQ(lines.back(), "Hiz-GenMipMap: blit hizPingPong[3] to hizMipmap[3] with Hiz:Third");
    // Dropping the pipeline asset must give back the temporaries it still held.
    world.graphics.SetPipelineAsset(nullptr);
    EXPECT_EQ(world.graphics.TemporariesInUse(), 0u);
}

// ---- batches ------------------------------------------------------------------------------------

TEST_F(CullingStages, BatchesAreDrawnWhileTheirSceneIsThere) {
    world.Camera("MainCamera", 0);
    world.Camera("UISceneCamera", 1);
    auto mesh = engine::CreateAsset<engine::Mesh>("Rock");
    auto material = engine::Material::Create(world.Shader("Stone", 2000, {"DepthOnly", "Forward_Mid"}));
    auto scene = engine::SceneObject::Create("Scene")->AddComponent<QELScene>();
    // Three copies without a lightmap, two with one scale and offset per copy, and a batch without
    // mesh or matrices, which leaves no line in the output.
    const std::vector<QELScene::InstancingDrawItem> batches{
        {.mesh = mesh, .material = material, .matrices = {3, engine::Matrix4x4()}},
        {.mesh = mesh,
         .material = material,
         .matrices = {2, engine::Matrix4x4()},
         .lightmapIndex = 7,
         .lightmapScaleOffsets = {{1, 1, 0, 0}, {1, 1, 0, 1}}},
        {.material = material}};
    scene->SetInstances(batches);
    // The keyword is switched on just for the batch with a lightmap and off afterwards, so it
    // doesn't spill into later draws. The lines come once although there are two cameras.
    const std::vector<std::string> expected{"GPUInstances: LIGHTMAP_ON off",
                                            "GPUInstances: mesh Rock with Stone:Forward_Mid x 3",
                                            "GPUInstances: LIGHTMAP_ON on",
                                            "GPUInstances: InstancingPerDraw = 2 vectors",
                                            "GPUInstances: mesh Rock with Stone:Forward_Mid x 2",
                                            "GPUInstances: LIGHTMAP_ON off"};
    EXPECT_EQ(world.Frame({"GPUInstances"}), expected);
    scene->Owner().SetActive(false);
    // Batches set while the scene is inactive are kept but not drawn. Activating it draws them
    // once, not twice, though they were set before as well.
    scene->SetInstances(batches);
    EXPECT_THAT(world.Frame({"GPUInstances"}), IsEmpty());
    scene->Owner().SetActive(true);
    EXPECT_EQ(world.Frame({"GPUInstances"}), expected);
}

TEST_F(CullingStages, BatchesShowTheLightmapsThatComeAfterThem) {
    world.Camera("MainCamera", 0);
    auto& lightmaps = world.graphics.environment.lightmaps;
    // The slot exists but is empty, so the batch's index 0 is in range while there is no texture
    // to show.
    lightmaps.resize(1);
    auto scene = engine::SceneObject::Create("Scene")->AddComponent<QELScene>();
    scene->SetInstances({{.mesh = engine::CreateAsset<engine::Mesh>("Rock"),
                          .material = engine::Material::Create(world.Shader("Stone", 2000, {"Forward"})),
                          .matrices = {engine::Matrix4x4()},
                          .lightmapIndex = 0}});
    world.Step();  // none is there yet
    const auto small = engine::CreateAsset<engine::Texture>("small");
    const auto full = engine::CreateAsset<engine::Texture>("full");
    // Loops over pointers, because copying a reference would add a use and spoil the count of 3.
    for (const auto* lightmap : {&small, &full}) {
        lightmaps[0].color = *lightmap;
        world.Step();
        EXPECT_EQ(lightmap->Untyped().Uses(), 3u);  // here, in the environment and with the batch
    }
    // After the change to "full" the batch must have let go of "small", leaving just the local
    // reference.
    EXPECT_EQ(small.Untyped().Uses(), 1u);
}

}  // namespace
