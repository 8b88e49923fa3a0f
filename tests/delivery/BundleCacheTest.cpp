/*
 * Checks the cache that counts the users of loaded archives. Add puts a small archive in without a
 * user, GetAssetBundle adds one and ReleaseAssetBundle takes one away; the last release unloads
 * the archive with the objects loaded from it. A Ref turns false once its object is gone, which is
 * how the tests see an unload. Delayed releases fall due in Update, so PassTime moves the clock.
 * Many tests end with an empty log, as the cache reports misuse there.
 */
#include "delivery/WebGLBundleCache.h"

#include <gtest/gtest.h>

#include "assets/WebGLBaseRes.h"
#include "content/ArchiveWriter.h"
#include "core/QELTime.h"
#include "support/TestEngine.h"

using Cache = QelEngine::WebGL::WebGLBundleCache;
using engine::Archive;
using engine::Ref;
using engine::TextAsset;

namespace {

class BundleCache : public testing::Test {
protected:
    BundleCache() {
        Cache::Initialize();
        PassTime(0);
    }
    ~BundleCache() override { Cache::OnGameStop(); }

    // The size is simply what the caller states, so tests can pick numbers that are easy to add
    // up.
    static Ref<Archive> Add(const std::string& name, int32_t size = 100) {
        auto archive = Archive::Open(content::ArchiveWriter(name).AddText("a.txt", "a").Write());
        Cache::CacheAssetBundle(name, archive, size);
        return archive;
    }
    void PassTime(double seconds) {
        // The order matters: QELTime takes over the new time, and the cache then decides by it
        // what is due.
        world.now += seconds;
        QelEngine::QELTime::Update();
        Cache::Update();
    }
    test::TestEngine world;
};

TEST_F(BundleCache, LastReferenceUnloadsArchiveAndObjects) {
    auto archive = Add("a");
    auto text = archive->Load<TextAsset>("a.txt");
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Cache::GetAssetBundle("a"), archive);
    // Peeking adds no user: three releases for the three gets above are enough to unload.
    EXPECT_EQ(Cache::PeekAssetBundle("a"), archive);
    for (int i = 0; i < 2; ++i) Cache::ReleaseAssetBundle("a");
    EXPECT_TRUE(text);
    Cache::ReleaseAssetBundle("a");
    EXPECT_FALSE(archive);
    EXPECT_FALSE(text);
    EXPECT_FALSE(Cache::IsExistsBundle("a"));
    EXPECT_FALSE(Cache::GetAssetBundle("a"));
    EXPECT_EQ(Cache::GetTotals().totalAbCount, 0);
    EXPECT_EQ(Cache::GetTotals().totalABMemSize, 0);
    EXPECT_TRUE(world.log.empty());
}

TEST_F(BundleCache, OnlyHolderMayUnloadAndKeepObjects) {
    auto archive = Add("a");
    auto text = archive->Load<TextAsset>("a.txt");
    Cache::GetAssetBundle("a");
    Cache::GetAssetBundle("a");
    // Refused while there are two users, as the other one may still want to load from the archive.
    EXPECT_FALSE(Cache::TryAssetBundleUnloadFalse("a"));
    Cache::TryDecAssetBundleRef("a");
    // The sole user may close the archive and keep what was loaded: the text lives on.
    EXPECT_TRUE(Cache::TryAssetBundleUnloadFalse("a"));
    EXPECT_FALSE(archive);
    EXPECT_TRUE(text);
    EXPECT_FALSE(Cache::GetAssetBundle("a"));
}

TEST_F(BundleCache, BaseResourcesStayUntilTheStop) {
    auto before = Add("before", 1);
    QelEngine::WebGL::WebGLBaseResSetting setting;
    setting.cacheAbNames = {"before", "after"};
    QelEngine::WebGL::WebGLBaseRes::Initialize(setting);
    // "before" was cached before the setting was known, so the cache has to mark it now; "after"
    // is recognised when it is added.
    Cache::OnBaseResInitialize();
    auto after = Add("after", 10), other = Add("other", 100);
    // 1 + 10; the 100 of "other" is no base resource.
    EXPECT_EQ(Cache::GetTotals().totalABSizeInMemPolicy, 11);
    for (const char* name : {"before", "after", "other"}) {
        Cache::GetAssetBundle(name);
        Cache::ReleaseAssetBundle(name);
    }
    // Without users the base resources stay, while "other" goes as usual.
    EXPECT_TRUE(before && after && !other);
    EXPECT_TRUE(world.log.empty());
    Cache::OnGameStop();
    EXPECT_TRUE(!before && !after);
    EXPECT_EQ(Cache::GetTotals().totalABSizeInMemPolicy, 0);
    QelEngine::WebGL::WebGLBaseRes::Dispose();
    // Before a stop, releasing an unknown name is logged as an error; a user who gives back late,
    // after the stop, is not blamed.
    Cache::ReleaseAssetBundle("before");
    EXPECT_TRUE(world.log.empty());
}

TEST_F(BundleCache, DelayedReleases) {
    auto plain = Add("plain"), unused = Add("unused"), used = Add("used");
    // "used" is listed twice on purpose and gets two users.
    for (const char* name : {"plain", "unused", "used", "used"}) Cache::GetAssetBundle(name);
    Cache::DelayReleaseAssetBundle("plain", 0, false);
    Cache::DelayReleaseAssetBundle("unused", 300, true);
    Cache::DelayReleaseAssetBundle("used", 300, true);
    PassTime(0);
    EXPECT_FALSE(plain);
    // 299 of the 300 seconds; the one that follows makes it due exactly.
    PassTime(299);
    EXPECT_TRUE(unused);
    PassTime(1);
    EXPECT_FALSE(unused);
    EXPECT_TRUE(used);
    // The delayed release gave back one of the two users, so a single release is enough now.
    Cache::ReleaseAssetBundle("used");
    EXPECT_FALSE(used);
    EXPECT_TRUE(world.log.empty());
}

TEST_F(BundleCache, DelayedReleaseSparesALaterArchiveOfTheName) {
    for (bool onlyTry : {true, false}) {
        Add("a");
        Cache::GetAssetBundle("a");
        // Belongs to the archive of this moment, not to its name. The one that takes the name
        // before the 10 seconds are over must keep its own user, for both kinds of delayed
        // release.
        Cache::DelayReleaseAssetBundle("a", 10, onlyTry);
        ASSERT_TRUE(Cache::TryAssetBundleUnloadFalse("a"));
        auto later = Add("a");
        Cache::GetAssetBundle("a");
        PassTime(11);
        EXPECT_TRUE(later);
        // One get, one release: the old request has left the count alone.
        Cache::ReleaseAssetBundle("a");
        EXPECT_FALSE(later);
    }
}

TEST_F(BundleCache, MisuseIsLoggedAndHarmless) {
    Cache::ReleaseAssetBundle("a");
    EXPECT_TRUE(world.Logged("[WebGLBundleCache] BigBug!!! ReleaseAssetBundle 释放一个不存在的AB, a"));
    auto first = Add("a"), second = Add("a");
    EXPECT_TRUE(world.Logged("[WebGLBundleCache] BigBug!!! CacheAssetBundle 重复Cache, a"));
    // The archive already cached wins, and the newcomer is unloaded instead of being left without
    // an owner.
    EXPECT_TRUE(first && !second);
    // Nobody had asked for it, so the count falls to -1. That is logged but doesn't unload the
    // archive.
    Cache::ReleaseAssetBundle("a");
    EXPECT_TRUE(world.Logged("[WebGLBundleCache] BigBug!!! ReleaseAssetBundle 释放引用小于0， a, -1"));
    EXPECT_TRUE(first);
    Cache::CacheAssetBundle("none", nullptr, 1);
    EXPECT_FALSE(Cache::GetAssetBundle("none"));
}

TEST_F(BundleCache, ArchiveUnloadedElsewhereCanBeReplaced) {
    Add("a");
    // Unloaded behind the cache's back, with one user still counted. The cache finds out when it
    // is next asked.
    Cache::GetAssetBundle("a")->Unload(true);
    EXPECT_FALSE(Cache::IsExistsBundle("a"));
    EXPECT_FALSE(Cache::GetAssetBundle("a"));
    EXPECT_TRUE(world.Logged("AssetBundle已被其他地方非法释放, a"));
    auto fresh = Add("a", 7);
    EXPECT_EQ(Cache::GetAssetBundle("a"), fresh);
    // The dead archive's 100 no longer counts.
    EXPECT_EQ(Cache::GetTotals().totalABMemSize, 7);
    Cache::ReleaseAssetBundle("a");
    EXPECT_TRUE(fresh);  // the first holder still gives back
    // The count passed on to the new archive: one user from before and one from the get above, so
    // it takes two releases.
    Cache::ReleaseAssetBundle("a");
    EXPECT_FALSE(fresh);
}

}  // namespace
