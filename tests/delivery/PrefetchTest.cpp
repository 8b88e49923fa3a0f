// What is fetched ahead of the player's level: archives, then the assets in them.
#include "assets/AssetWorld.h"
#include "assets/WebGLPreLoad.h"
#include "assets/WebGLStealLoad.h"
#include "core/SystemInfos.h"
#include "delivery/WebGLStealDownload.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;

namespace {

// Prepares a release whose lists of archives and assets a test fills before Publish. The switches
// set here and in the tests are static, so the destructor turns them off again for whatever test
// runs next.
class Prefetch : public test::AssetWorld {
protected:
    Prefetch() : AssetWorld(MemoryCapacity::Big) { QelEngine::SystemInfos::s_isAssetBundle = true; }
    ~Prefetch() override {
        WebGLPreLoad::OnGameStop();
        WebGLStealDownload::Clear();
        WebGLStealLoad::Clear();
        WebGLStealLoad::useStealLoadProfSexXinshou0 = false;
        QelEngine::SystemInfos::s_isAssetBundle = false;
    }

    // One archive for each level, named after it.
    void AddLevels(const std::vector<int32_t>& levels) {
        auto& list = release.configuration.aheadArchives[0];
        for (int32_t level : levels) {
            AddMany(std::to_string(level), "Engine.Mesh", 1);
            list.all.push_back({std::to_string(level), level});
        }
        // Devices with little memory have a list of their own; the copy lets tests use the same
        // archives for both.
        list.lowMemory = list.all;
    }
    void AddMesh(const std::string& archive, int32_t level, int32_t profession = -1, int32_t sex = -1) {
        AddMany(archive, "Engine.Mesh", 1);
        release.configuration.aheadAssets[0].all.push_back(
            {archive, "0", level, content::AheadAsset::Kind::Mesh, profession, sex});
    }
    // Downloads move on with Frame, and the prefetchers then act on what has come in, archives
    // before the assets in them.
    void Run(int frames = 60) {
        while (frames--) {
            Frame();
            WebGLStealDownload::Update();
            WebGLStealLoad::Update();
            WebGLPreLoad::Update();
        }
    }
    // Archives the server was asked for since the last call, in this order.
    std::vector<std::string> Fetched() {
        std::vector<std::string> names;
        const auto calls = server.Calls();
        for (; seen < calls.size(); ++seen) {
            const std::string& target = calls[seen].target;
            // In "/main/12_abc" the "_" is at 8, so 8 - 6 = 2 characters from 6 on give "12".
            // Archive names in these tests must therefore hold no "_" themselves.
            names.push_back(target.substr(6, target.find('_') - 6));  // without "/main/" and the version
        }
        return names;
    }

private:
    size_t seen = 0;
};

TEST_F(Prefetch, ArchivesComeWithTheRolesLevel) {
    AddLevels({1, 5, 12, 14, 15, 20});
    Publish();
    WebGLGameEngineEvent::OnSetNowRole(30, 1, 0);
    WebGLStealDownload::StartStealXinshou();
    Run();
    // No entry lies above level 30, and those the role has passed aren't made up for.
    EXPECT_THAT(Fetched(), ElementsAre());

    WebGLGameEngineEvent::OnSetNowRole(10, 1, 0);
    WebGLStealDownload::StartStealXinshou();
    Run();
    // The role looks four levels ahead: 10 + 4 reaches 12 and 14 but not 15, which comes at level
    // 11. Levels 1 and 5 are skipped without a request but still move the index, hence 4 below.
    EXPECT_THAT(Fetched(), ElementsAre("12", "14"));
    const auto progress = WebGLStealDownload::GetProgress();
    EXPECT_EQ(progress.stealDownloadIndex, 4);
    EXPECT_EQ(progress.stealDownloadSize,
              WebGLAssetBundleManifest::TryGetABSize("12") + WebGLAssetBundleManifest::TryGetABSize("14"));

    WebGLGameEngineEvent::OnRoleLevelUp(11);
    Run();
    EXPECT_THAT(Fetched(), ElementsAre("15"));
}

TEST_F(Prefetch, NothingIsFetchedBeforeTheFirstLevelIsNear) {
    AddLevels({12});
    Publish();
    WebGLGameEngineEvent::OnSetNowRole(1, 1, 0);
    WebGLStealDownload::StartStealXinshou();
    Run();
    EXPECT_THAT(Fetched(), ElementsAre());
}

TEST_F(Prefetch, DevicesWithLittleMemoryLookLessFarAheadFromLevel50) {
    WebGLMemory::memoryCapacity = MemoryCapacity::Low;
    AddLevels({51, 52, 53, 54, 55});
    Publish();
    WebGLGameEngineEvent::OnSetNowRole(49, 1, 0);
    WebGLStealDownload::StartStealXinshou();
    Run();
    // 49 + 4 = 53 still uses the wide view. From level 50 on it is one level: 52 + 1 = 53 is here
    // already, and 53 + 1 asks for 54.
    EXPECT_THAT(Fetched(), ElementsAre("51", "52", "53"));
    WebGLGameEngineEvent::OnRoleLevelUp(52);
    Run();
    EXPECT_THAT(Fetched(), ElementsAre());
    WebGLGameEngineEvent::OnRoleLevelUp(53);
    Run();
    EXPECT_THAT(Fetched(), ElementsAre("54"));
}

TEST_F(Prefetch, WhatIsHereAlreadyTakesNoTime) {
    AddLevels({1, 2, 3});
    Publish();
    Hold("1");
    Hold("2");
    Fetched();
    WebGLGameEngineEvent::OnSetNowRole(1, 1, 0);
    WebGLStealDownload::StartStealXinshou();
    // A single update passes the two held archives and goes on to the third, so what is here
    // already doesn't cost a frame.
    WebGLStealDownload::Update();
    EXPECT_EQ(WebGLStealDownload::GetProgress().stealDownloadIndex, 3);
}

TEST_F(Prefetch, AssetsOfTheRoleAreHeldForAWhile) {
    AddMesh("new-own", 1, 2, 1);
    AddMesh("new-other", 1, 2, 0);
    AddMesh("late-all", 8);
    AddMesh("late-other", 8, 1);
    // The archive is listed at 9 and its asset at 8, so that there is one level at which the asset
    // has to wait.
    release.configuration.aheadArchives[0].all = {{"late-all", 9}};
    Publish();
    WebGLStealLoad::useStealLoadProfSexXinshou0 = true;
    WebGLStealLoad::StartSteal();
    Run();
    EXPECT_THAT(Fetched(), ElementsAre());  // whose they are isn't known yet

    WebGLGameEngineEvent::OnSetNowRole(1, 2, 1);
    Run(1);
    Run(60);
    EXPECT_THAT(Fetched(), testing::Contains("new-own"));
    EXPECT_TRUE(MeshPools::IsExists("new-own", "0"));

    WebGLStealDownload::StartStealXinshou();  // from here on "late-all" waits for its archive
    // At level 4 the asset is in reach, 4 + 4 = 8, but its archive isn't due until 5 + 4 = 9.
    // "late-other" stays out at both levels because it is for profession 1 and the role has 2.
    WebGLGameEngineEvent::OnRoleLevelUp(4);
    Run();
    EXPECT_FALSE(MeshPools::IsExists("late-all", "0"));
    WebGLGameEngineEvent::OnRoleLevelUp(5);
    Run();
    EXPECT_TRUE(MeshPools::IsExists("late-all", "0"));
    EXPECT_FALSE(MeshPools::IsExists("late-other", "0"));
}

}  // namespace
