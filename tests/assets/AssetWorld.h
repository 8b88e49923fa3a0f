// The asset pools at work on real downloads, stepped as the root component does it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "assets/AssetLoadPools.h"
#include "assets/BakeMeshPools.h"
#include "assets/SceneObjects.h"
#include "assets/SkeletonDataPools.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TypedPools.h"
#include "assets/WebGLBaseRes.h"
#include "core/WebGLLogs.h"
#include "delivery/DownloadWorld.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLMemory.h"
#include "support/AuthoredArchive.h"

namespace test {

// Archives are added, then published, then asked for, and Frame moves downloads, memory and pools
// on together. Derived fixtures with more to update write their own Frame, along with Frames and
// Soon.
class AssetWorld : public DownloadWorld {
protected:
    explicit AssetWorld(MemoryCapacity capacity = MemoryCapacity::Low) {
        // The value is read anew with each query, so a test can change memoryMb while it runs. The
        // shift turns megabytes into bytes: 3 becomes 3145728.
        world.engine.device.reservedMemory = [this] { return memoryMb << 20; };
        WebGLMemory::memoryCapacity = capacity;
        StartPools();
    }
    ~AssetWorld() override {
        // The pools stop while the manifest and the base settings still exist, and the logs go
        // last so that they can take messages until then.
        StopPools();
        WebGLBaseRes::Dispose();
        WebGLAssetBundleManifest::Clear();
        WebGLLogs::OnGameStop();
    }

    void StartPools() {
        WebGLMemory::Initialize();
        AssetLoadPools::Initialize();
        for (auto start : {&AnimationClipPools::Initialize, &AvatarPools::Initialize,
                           &SkeletonDataPools::Initialize, &TexturePools::Initialize,
                           &SpriteAtlasPools::Initialize, &SpritePools::Initialize, &MeshPools::Initialize,
                           &BakeMeshPools::Initialize, &TemplatePools::Initialize, &SceneObjects::Initialize})
            start();
    }
    // This can also run in the middle of a test, even from a load callback, and StartPools then
    // begins a new run. The facade stops before the typed pools, and the data they share is
    // destroyed after all of them.
    void StopPools() {
        for (auto stop :
             {&AssetLoadPools::OnGameStop, &SceneObjects::OnGameStop, &AnimationClipPools::OnGameStop,
              &AvatarPools::OnGameStop, &SkeletonDataPools::OnGameStop, &TemplatePools::OnGameStop,
              &TexturePools::OnGameStop, &SpriteAtlasPools::OnGameStop, &SpritePools::OnGameStop,
              &MeshPools::OnGameStop, &BakeMeshPools::OnGameStop, &WebGLMemory::OnGameStop})
            stop();
        WebGLAssetPools::DestroyGlobalPoolData();
    }

    // One pass over the pools.
    static void Pass() {
        // What is kept per frame is cleared before the first update, so that each pass begins
        // afresh.
        WebGLAssetPools::ClearInEveryFrame();
        for (auto update : {&AssetLoadPools::Update, &SceneObjects::Update, &AnimationClipPools::Update,
                            &AvatarPools::Update, &MeshPools::Update, &BakeMeshPools::Update,
                            &SpritePools::Update, &SpriteAtlasPools::Update, &SkeletonDataPools::Update,
                            &TexturePools::Update, &TemplatePools::Update})
            update();
    }
    void Frame(float seconds = 1.0f / 60) {
        // Downloads move first, so that an archive that arrives in this frame can be used by the
        // pools in the same one.
        DownloadWorld::Frame(seconds);
        WebGLMemory::Update();
        Pass();
    }
    void Frames(int count, float seconds = 1.0f / 60) {
        while (count--) Frame(seconds);
    }
    // Until it holds, for a few frames at most.
    testing::AssertionResult Soon(const std::function<bool()>& holds, int frames = 30) {
        // The condition is looked at before each frame, so one that already holds costs no frame,
        // and after its first success it is not called again.
        for (int i = 0; i < frames; ++i) {
            if (holds()) return testing::AssertionSuccess() << "after " << i << " frames";
            Frame();
        }
        return testing::AssertionFailure() << "not within " << frames << " frames";
    }

    void AddArchive(const std::string& name, const std::vector<Authored>& assets,
                    const std::vector<std::string>& dependencies = {}) {
        AddAuthoredArchive(release, name, assets);
        // The description belongs to the archive that was just added, which is the last one in the
        // list.
        release.configuration.archives.back().dependencies = dependencies;
    }
    // "0", "1", ... of a type.
    void AddMany(const std::string& name, const std::string& type, int count) {
        std::vector<Authored> assets;
        for (int i = 0; i < count; ++i) assets.push_back({std::to_string(i), R"({"type":")" + type + "\"}"});
        AddArchive(name, assets);
    }
    // An archive that is here before anybody asks for its assets, and stays.
    void Hold(const std::string& name) {
        // The archive has to be published before this call. A failed wait is recorded and the test
        // goes on.
        Request(name);
        EXPECT_TRUE(Soon([&] { return !answers.empty(); }));
        Taken();
    }

    int64_t memoryMb = 0;
};

}  // namespace test
