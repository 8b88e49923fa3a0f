#include "delivery/WebGLLoadCache.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "content/ArchiveWriter.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;
using Cache = WebGLLoadCache;
using engine::Archive;
using engine::Ref;
using testing::ElementsAre;

namespace {

class LoadCache : public testing::Test {
protected:
    ~LoadCache() override { Cache::Clear(); }

    static engine::Bytes Content(size_t padding = 0) {
        return content::ArchiveWriter("misc/bundle").AddText("a.txt", std::string(padding, 'a')).Write();
    }
    void Write(const std::string& name, engine::Bytes bytes, bool isSync = true,
               LoadPriority priority = LoadPriority::High, int sizeOff = 0) {
        auto done = [this](const Ref<Archive>& archive, LoadResult result) {
            archives.push_back(archive);
            results.push_back(result);
        };
        Cache::TryWriteCache(name, "5", "", false, int32_t(bytes.size()) + sizeOff,
                             std::make_shared<engine::Bytes>(bytes), done, isSync,
                             std::make_shared<LoadPriority>(priority));
    }
    static Ref<Archive> Read(const std::string& name, size_t size) {
        return Cache::TryReadCache(name, "5", "", false, int32_t(size));
    }
    std::vector<LoadResult> Taken() { return std::exchange(results, {}); }

    test::TestEngine world;
    std::vector<Ref<Archive>> archives;
    std::vector<LoadResult> results;
};

TEST_F(LoadCache, WrittenArchivesAreReadBack) {
    auto bytes = Content();
    EXPECT_FALSE(Cache::IsUseCache());
    Cache::Initialize();
    EXPECT_FALSE(Read("misc/bundle", bytes.size()));
    Write("misc/bundle", bytes);
    EXPECT_THAT(Taken(), ElementsAre(LoadResult::Succ));
    EXPECT_EQ(archives[0]->Name(), "misc/bundle");
    EXPECT_TRUE(std::filesystem::exists(world.folder.path / "persistent/misc/bundle_5"));
    EXPECT_TRUE(Read("misc/bundle", bytes.size()));
    EXPECT_FALSE(Read("misc/bundle", bytes.size() + 1));
    EXPECT_FALSE(Cache::TryReadCache("misc/bundle", "5", "", true, int32_t(bytes.size())));
    EXPECT_TRUE(world.log.empty());
    Write("misc/bundle", bytes, true, LoadPriority::StealLow);
    EXPECT_THAT(Taken(), ElementsAre(LoadResult::Succ));
    EXPECT_FALSE(archives[1]);
    EXPECT_TRUE(world.Logged("[error] [WebGLLoadCache] WriteCache BigBugg!!! Write File Repeat "));
}

TEST_F(LoadCache, BadDownloadsLeaveNoFile) {
    Cache::Initialize();
    Write("short", Content(), true, LoadPriority::High, 1);
    EXPECT_TRUE(world.Logged("[WebGLLoadCache] TryWriteCache 失败, 大小不一致, short 5 "));
    Write("../outside", Content());
    Write("/tmp/outside", Content());
    EXPECT_THAT(Taken(), ElementsAre(LoadResult::ErrorFile, LoadResult::ErrorFile, LoadResult::ErrorFile));
    Write("garbage", {1, 2, 3});
    EXPECT_THAT(Taken(), ElementsAre(LoadResult::ExceptionFile));
    EXPECT_THAT(archives, testing::Each(nullptr));
    int files = 0;
    for (const auto& at : std::filesystem::recursive_directory_iterator(world.folder.path))
        files += at.is_regular_file();
    EXPECT_EQ(files, 0);
    EXPECT_FALSE(Read("../outside", 1));
}

TEST_F(LoadCache, ArchivesOpenWithoutRoomForTheirFiles) {
    Cache::Initialize();
    world.folder.Write("persistent/file", "in the way");
    for (LoadPriority priority : {LoadPriority::High, LoadPriority::StealLow})
        Write("file/inside", Content(), true, priority);
    EXPECT_THAT(Taken(), ElementsAre(LoadResult::Succ, LoadResult::Succ));
    EXPECT_THAT(archives, testing::Each(testing::Truly([](const auto& archive) { return bool(archive); })));
    EXPECT_EQ(world.CountLogged("WriteCache 失败"), 1);
}

TEST_F(LoadCache, BrokenFilesAreGivenUp) {
    world.folder.Write("packaged/file_list.txt", "AssetBundle/shipped_5\n");
    world.folder.Write("packaged/AssetBundle/shipped_5", "abc");
    world.folder.Write("persistent/stored_5", "abc");
    Cache::Initialize();
    for (const char* name : {"stored", "shipped"}) {
        EXPECT_FALSE(Read(name, 3));
        EXPECT_EQ(world.CountLogged("can't open"), 1);
        EXPECT_FALSE(Read(name, 3));
        EXPECT_EQ(world.CountLogged("can't open"), 1);
        world.log.clear();
    }
}

TEST_F(LoadCache, WaitingWritesArePaced) {
    Cache::Initialize();
    auto Frames = [&] {
        std::vector<size_t> written;
        for (results.clear(); written.empty() || written.back();
             Cache::Update(), written.push_back(Taken().size())) {
        }
        return written;
    };
    for (int i = 0; i < 12; ++i) Write("small" + std::to_string(i), Content(100 << 10), false);
    EXPECT_THAT(Frames(), ElementsAre(10, 2, 0));
    for (int i = 0; i < 3; ++i) Write("large" + std::to_string(i), Content(2 << 20), false);
    EXPECT_THAT(Frames(), ElementsAre(2, 1, 0));
    Write("dropped", Content(), false);
    Cache::Clear();
    EXPECT_THAT(Frames(), ElementsAre(0));
    EXPECT_TRUE(Cache::IsUseCache());
    EXPECT_TRUE(world.log.empty());
    for (int i = 0; i < 2; ++i) Write("huge" + std::to_string(i), Content(9 << 20));
    EXPECT_EQ(world.CountLogged("WriteCache, file over big!!!!"), 1);
}

TEST_F(LoadCache, CallbackMayStopTheCache) {
    Cache::Initialize();
    auto bytes = Content();
    int calls = 0;
    for (int i = 0; i < 3; ++i)
        Cache::TryWriteCache(
            "a" + std::to_string(i), "5", "", false, int32_t(bytes.size()),
            std::make_shared<engine::Bytes>(bytes),
            [&](const Ref<Archive>&, LoadResult) {
                ++calls;
                Cache::Clear();
            },
            false, std::make_shared<LoadPriority>(LoadPriority::Low));
    Cache::Update();
    EXPECT_EQ(calls, 1);
}

TEST_F(LoadCache, TextsAndPacksAreStoredOnceByTheirServerPath) {
    Cache::TryCacheTextToFile("off.txt", "x");
    Cache::Initialize();
    EXPECT_EQ(Cache::TryGetCacheFilePath("off.txt"), "");
    Cache::TryCacheTextToFile("lzmas/a.txt", "first");
    Cache::TryCacheTextToFile("lzmas/a.txt", "second");
    EXPECT_EQ(world.folder.Read("persistent/lzmas/a.txt"), "first");
    for (const char* outside : {"../b.txt", "lzmas/../../b.txt", "/tmp/client-test-outside.txt", ""})
        Cache::TryCacheTextToFile(outside, "x");
    EXPECT_FALSE(std::filesystem::exists(world.folder.path / "b.txt"));
    EXPECT_FALSE(std::filesystem::exists("/tmp/client-test-outside.txt"));
    EXPECT_TRUE(world.log.empty());
    std::string path = Cache::TryGetCacheFilePath("lzmas/a.txt");
    EXPECT_EQ(path, (world.folder.path / "persistent/lzmas/a.txt").string());
    EXPECT_EQ(Cache::PathToLocalUrl(path), "jar:file://" + path);
    EXPECT_EQ(Cache::PathToLocalUrl("file:///a"), "file:///a");
    Cache::RemoveCacheFile("lzmas/a.txt");
    EXPECT_EQ(Cache::TryGetCacheFilePath("lzmas/a.txt"), "");
    Cache::TryCacheBytesToFile("file", {});
    Cache::TryCacheTextToFile("file/inside", "x");
    EXPECT_TRUE(world.Logged("[error] 数据写入本地失败,path:"));
}

TEST_F(LoadCache, PackageServesWhatItsListNames) {
    auto bytes = Content();
    std::string text(bytes.begin(), bytes.end());
    world.folder.Write("packaged/file_list.txt", "AssetBundle/misc/bundle_5\n\nAssetBundle/x\n");
    world.folder.Write("packaged/AssetBundle/misc/bundle_5", text);
    world.folder.Write("packaged/AssetBundle/unlisted_5", text);
    EXPECT_FALSE(Cache::IsInStreamingAssets("AssetBundle/x"));
    Cache::Initialize();
    EXPECT_TRUE(Cache::IsInStreamingAssets("AssetBundle/x"));
    EXPECT_FALSE(Cache::IsInStreamingAssets(""));
    EXPECT_TRUE(Read("misc/bundle", 1));  // of any size
    EXPECT_FALSE(Read("unlisted", text.size()));
    EXPECT_EQ(Cache::GetStreamingAssetPath("misc/bundle_5"),
              (world.folder.path / "packaged/AssetBundle/misc/bundle_5").string());
    EXPECT_EQ(Cache::GetStreamingAssetPath("unlisted_5"), "");
    Cache::Clear();
    EXPECT_FALSE(Read("misc/bundle", 1));
}

}  // namespace
