/*
 * Checks when memory pressure makes the game let things go: a memory reading becomes a state, the
 * state decides what may be unloaded, and a lasting Crash sweeps unused assets. Budgets of memory
 * tags, estimates of asset sizes and the requests to the browser host follow. Tests set the
 * reported size and move a fake clock, then update QELTime and the subsystem under test, in that
 * order. The subsystems are static, so a test starts them itself and unbinds the callbacks it has
 * bound.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/QELTime.h"
#include "core/WebGLGameEngineEvent.h"
#include "delivery/WebGLDiskCache.h"
#include "delivery/WebGLJSGC.h"
#include "delivery/WebGLMemory.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;

namespace {

// Counts destructions in a static, which can still be read when the object is gone.
struct Unused final : engine::Asset {
    static inline int gone = 0;
    ~Unused() override { ++gone; }
};

class MemoryPolicy : public testing::Test {
protected:
    ~MemoryPolicy() override { WebGLMemory::OnGameStop(); }

    void Start(MemoryCapacity capacity) {
        WebGLMemory::memoryCapacity = capacity;
        WebGLMemory::Initialize();
    }
    // The clock moves first and QELTime takes it over before WebGLMemory updates; otherwise the
    // reading would belong to the earlier moment.
    void Check(int32_t memMb, double secondsLater = 1) {
        world.engine.device.reservedMemory = [=] { return int64_t(memMb) << 20; };
        world.now += secondsLater;
        QelEngine::QELTime::Update();
        WebGLMemory::Update();
    }
    test::TestEngine world;
};

TEST_F(MemoryPolicy, StateAndEvictionFollowTheThresholds) {
    struct Case {
        MemoryCapacity capacity;
        int32_t memMb;
        MemoryState state;
        float kill;
    };
    using enum MemoryCapacity;
    // Low turns Warm exactly at 240 MiB. The kill share has finer steps than the state: 240, 255
    // and 299 are all Warm, yet give 0, 0.15 and 0.3.
    for (auto [capacity, memMb, state, kill] : std::vector<Case>{{Low, 239, MemoryState::Safe, 0},
                                                                 {Low, 240, MemoryState::Warm, 0},
                                                                 {Low, 255, MemoryState::Warm, 0.15f},
                                                                 {Low, 299, MemoryState::Warm, 0.3f},
                                                                 {Normal, 375, MemoryState::Dangerous, 0.55f},
                                                                 {Big, 1200, MemoryState::Crash, 0.8f},
                                                                 {Big, 1230, MemoryState::Crash, 0.95f}}) {
        Start(capacity);
        Check(memMb);
        EXPECT_EQ(WebGLMemory::memoryState, state) << memMb;
        EXPECT_FLOAT_EQ(WebGLMemory::curKillLessHpPercent, kill) << memMb;
    }
}

TEST_F(MemoryPolicy, WindowStaysOpenForFiveSecondsAfterPressure) {
    Start(MemoryCapacity::Low);
    Check(100);
    EXPECT_FALSE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::Normal));
    EXPECT_TRUE(WebGLMemory::IsNeedDestroy(GoDestroyPolicy::Normal));
    // 250 MiB opens the window. UnloadInMemWarm follows the state itself and ends with Warm, while
    // Normal is still open 4 seconds later and shut at 4 + 1.
    Check(250);
    EXPECT_TRUE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::UnloadInMemWarm));
    EXPECT_FALSE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::UnloadInMemDangerous));
    EXPECT_FALSE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::NotUnload));
    EXPECT_FALSE(WebGLMemory::IsNeedDestroy(GoDestroyPolicy::NotDestroy));
    Check(100, 4);
    EXPECT_TRUE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::Normal));
    EXPECT_FALSE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::UnloadInMemWarm));
    Check(100, 1);
    EXPECT_FALSE(WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::Normal));
}

TEST_F(MemoryPolicy, CrashSweepsUnusedAssetsAgainAndAgain) {
    Start(MemoryCapacity::Low);
    engine::CreateAsset<Unused>();
    Check(400);
    Check(100);  // leaving cancels it
    // Crash counts anew from here. If the first reading still counted, the next check would be 9
    // seconds into it and a sweep would be logged too early.
    Check(400, 4);
    Check(400, 4);
    EXPECT_FALSE(world.Logged("UpdateCrash"));
    // 4 + 1 = 5 seconds of Crash bring the first sweep; the second follows 15 seconds later, not
    // after 14.
    Check(400, 1);
    EXPECT_TRUE(
        world.Logged("[error] [WebGLMemory] UpdateCrash，达到崩溃值 400/350，UnloadUnusedAssets：1次"));
    world.engine.Frame();
    EXPECT_EQ(Unused::gone, 1);
    Check(400, 14);
    EXPECT_FALSE(world.Logged("：2次"));
    Check(400, 1);
    EXPECT_TRUE(world.Logged("：2次"));
}

TEST_F(MemoryPolicy, TagsWarmAtTheirBudget) {
    Start(MemoryCapacity::Normal);
    // One byte short of 40 MiB, the budget of SceneMesh at Normal. The next byte reaches it, which
    // is enough to warm.
    WebGLMemory::IncMemoryTagSize(MemoryTag::SceneMesh, 41'943'039, "");
    EXPECT_FALSE(WebGLMemory::IsMemoryTagWarming(MemoryTag::SceneMesh));
    WebGLMemory::IncMemoryTagSize(MemoryTag::SceneMesh, 1, "");
    EXPECT_TRUE(WebGLMemory::IsMemoryTagWarming(MemoryTag::SceneMesh));
    // Takes off one byte more than was added: the size goes below zero instead of stopping there.
    WebGLMemory::DecMemoryTagSize(MemoryTag::SceneMesh, 41'943'041, "");
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::SceneMesh), -1);
    for (MemoryTag uncounted :
         {MemoryTag::Defualt, MemoryTag::MaxCount, MemoryTag(-1)}) {  // scripts pass numbers
        WebGLMemory::IncMemoryTagSize(uncounted, 2'000'000'000, "");
        EXPECT_FALSE(WebGLMemory::IsMemoryTagWarming(uncounted));
    }
}

TEST_F(MemoryPolicy, AssetSizesAreEstimated) {
    auto Estimate = [](const engine::Ref<engine::Object>& asset) {
        return WebGLMemory::CalcAssetMemSize(asset);
    };
    auto texture = engine::CreateAsset<engine::Texture>();
    texture->width = texture->height = 1024;
    EXPECT_EQ(Estimate(texture), 4'194'304);
    texture->mipmapCount = 11;
    // With mipmaps the size is taken times 1.35: 4,194,304 × 1.35 = 5,662,310.4, rounded down.
    EXPECT_EQ(Estimate(texture), 5'662'310);
    texture->mipmapCount = 1;
    texture->format = engine::TextureFormat::ASTC_4x4;
    auto sprite = engine::CreateAsset<engine::Sprite>();
    sprite->texture = texture;
    // A sprite counts as its texture, here with 16 bytes for a block of 4 × 4 pixels, so one byte
    // a pixel.
    EXPECT_EQ(Estimate(sprite), 1'048'576);
    texture->format = engine::TextureFormat::RGBA32;
    texture->width = texture->height = 32'768;
    // 32,768 × 32,768 × 4 is 2^32 and would wrap to 0 in 32 bits, so the estimate stops at the
    // largest value.
    EXPECT_EQ(Estimate(texture), std::numeric_limits<int32_t>::max());

    auto target = engine::CreateAsset<engine::RenderTexture>();
    target->width = target->height = 10;
    target->colorFormat = engine::RenderTextureFormat::ARGBHalf;
    EXPECT_EQ(Estimate(target), 800);

    auto mesh = engine::CreateAsset<engine::Mesh>();
    mesh->vertexCount = 1000;
    mesh->attributeCount = 3;
    mesh->indexCounts = {3000, 50};
    // 1000 vertices × 3 attributes × 16 bytes + 3000 indices × 2 bytes = 54,000; the 50 indices of
    // the second entry add nothing.
    EXPECT_EQ(Estimate(mesh), 54'000);
    EXPECT_EQ(Estimate(engine::CreateAsset<engine::TextAsset>()), 0);
    EXPECT_EQ(Estimate(nullptr), 0);
}

TEST_F(MemoryPolicy, HostIsAskedToCollectAfterEnoughGraphicsData) {
    std::vector<int32_t> asked;
    WebGLJSGC::Initialize(nullptr, [&](int32_t value) { asked.push_back(value); });
    WebGLJSGC::OnRecordGLBufferData(150 << 20);
    auto PassTime = [&](double seconds) {
        world.now += seconds;
        QelEngine::QELTime::Update();
        WebGLJSGC::Update();
    };
    PassTime(3);
    EXPECT_TRUE(asked.empty());
    PassTime(2);
    PassTime(5);
    EXPECT_THAT(asked, testing::ElementsAre(1'500'000));
    // The callback refers to a local vector, so it must be unbound before the test ends.
    WebGLJSGC::Initialize(nullptr, nullptr);
}

TEST_F(MemoryPolicy, HostKeepsLessAtLowLevels) {
    using Event = WebGLGameEngineEvent;
    using Sent = std::tuple<int, float, int, int>;
    std::vector<Sent> sent;
    WebGLDiskCache::BindSetDiskCacheMode([&](int mode, float interval, int count, int perFrame) {
        sent.emplace_back(mode, interval, count, perFrame);
    });
    WebGLDiskCache::Initialize(true);
    Start(MemoryCapacity::Big);
    Event::loginStepAction = Event::LoginStepAction::LoginStep_EnterGameScene;
    // Six level changes lead to four calls, so the host isn't called for a change that brings it
    // no new setting.
    for (int level : {30, 31, 40, 45, 100, 101}) {
        Event::roleLevel = level;
        WebGLDiskCache::OnRoleLevelChange();
    }
    EXPECT_THAT(std::exchange(sent, {}), testing::ElementsAre(Sent(1, 0, 20, 3), Sent(2, 0, 20, 3),
                                                              Sent(5, 0, 20, 3), Sent(0, 1, 20, 3)));
    WebGLDiskCache::SetInterval(2, 10, 2);
    EXPECT_TRUE(sent.empty());
    WebGLDiskCache::SetInterval(0, 10, 2);
    EXPECT_THAT(std::exchange(sent, {}), testing::ElementsAre(Sent(0, 0, 10, 2)));
    Start(MemoryCapacity::Low);
    Event::roleLevel = 30;
    WebGLDiskCache::OnEnterGameScene();
    EXPECT_THAT(sent, testing::ElementsAre(Sent(0, 0, 10, 2)));
    WebGLDiskCache::OnGameStop();
    WebGLDiskCache::BindSetDiskCacheMode(nullptr);
}

}  // namespace
