/*
 * Exercises the pools that load assets from archives, share them and drop them again, with a
 * simulated server, clock and memory size. A request waits in a list by priority, its archive is
 * downloaded into the bundle cache, and the asset is loaded from there. A call that returns the
 * asset also counts as a hold, which has to be matched by one Release. What nobody holds goes by
 * age and memory use, so tests set memoryMb and let seconds pass. Archives have to be added before
 * Publish, and Hold keeps one in the cache so that loads need no download.
 */
#include <gmock/gmock.h>

#include <random>

#include "assets/AssetWorld.h"
#include "core/ProfileHooks.h"
#include "engine/Renderer.h"

using namespace QelEngine::WebGL;

namespace {

std::vector<std::string> told;
void Note(const char* what, std::string_view name) { told.push_back(what + std::string(name)); }

class AssetPools : public test::AssetWorld {
protected:
    // At 4 bytes a pixel this counts as 512 * 512 * 4 = 1048576 bytes, or 1 MiB.
    static constexpr const char* Texture = R"({"type":"Engine.Texture","width":512,"height":512})";

    void PublishTextures() {
        // Two assets, because an archive without dependencies leaves the cache once all of it is
        // loaded. With "a" alone loaded, "ui" stays there.
        AddArchive("ui", {{"a", Texture}, {"b", Texture}});
        Publish();
    }
    static auto Get(LoadPriority priority = LoadPriority::Normal, bool retry = false,
                    const char* name = "a") {
        return TexturePools::TryGetOrLoad("ui", name, priority, retry);
    }
    static bool IsHere(const char* name = "a") { return TexturePools::IsExists("ui", name); }
    static int32_t ArchiveCount() { return WebGLBundleCache::GetTotals().totalAbCount; }
};

TEST_F(AssetPools, AssetIsLoadedOnceAndShared) {
    PublishTextures();
    EXPECT_FALSE(Get());
    ASSERT_TRUE(Soon([&] { return IsHere(); }));
    EXPECT_FALSE(TexturePools::TryLoad("ui", "a", LoadPriority::High, false));  // there already
    // Both calls take a hold, while the first Get, which returned nothing, and TryLoad took none.
    // That is why two releases pass quietly below and the third is reported.
    auto first = Get(), second = TexturePools::TryGet("ui", "a");
    EXPECT_TRUE(first);
    EXPECT_EQ(first, second);
    EXPECT_EQ(CountCalls("ui"), 1u);
    EXPECT_EQ(TexturePools::GetCount(), 1);
    EXPECT_EQ(TexturePools::GetSize(), 512 * 512 * 4);

    for (int i = 0; i < 2; ++i) TexturePools::Release("ui", "a");
    EXPECT_FALSE(world.Logged("引用小于0"));
    TexturePools::Release("ui", "a");
    EXPECT_TRUE(world.Logged("[WebGLAssetPools] BigBug!!! ui a，引用小于0"));

    // With this priority the load is tried inside the call, so the failure can be checked without
    // running a frame.
    EXPECT_FALSE(MeshPools::TryGetOrLoad("ui", "a", LoadPriority::WxSync, false));  // of another type
    EXPECT_TRUE(world.Logged("[WebGLAssetPools] UpdateLoadAsset 加载失败 ui, a, ui, Engine.Mesh"));
    EXPECT_TRUE(MeshPools::IsLoadFail("ui", "a"));
}

TEST_F(AssetPools, ProfilesFollowAnAssetFromItsRequestOn) {
    PublishTextures();
    collectingProfiles.fill(true);
    LoadHooks::OnLoadStart.receiver = [](auto, auto asset, LoadPriority, bool) { Note("ask ", asset); };
    DownloadHooks::OnDownloadStart.receiver = [](auto name, int32_t, LoadPriority) { Note("fetch ", name); };
    DownloadHooks::OnDownloadComplete.receiver = [](auto name, int32_t) { Note("fetched ", name); };
    ABHooks::OnCacheAssetBundle.receiver = [](auto name, int32_t) { Note("cache ", name); };
    AssetHooks::OnLoadAsset.receiver = [](auto, auto asset, const auto&, int32_t) { Note("load ", asset); };
    LoadHooks::OnLoadComplete.receiver = [](auto, auto asset, int32_t fetching, int32_t loading) {
        // The download must have taken measurable time, whereas loading from the archive may
        // finish too fast to be measured.
        EXPECT_GT(fetching, 0);
        EXPECT_GE(loading, 0);
        Note("loaded ", asset);
    };
    AssetHooks::OnUseAsset.receiver = [](auto, auto asset) { Note("use ", asset); };
    Get();
    ASSERT_TRUE(Soon([&] { return IsHere(); }));
    // The asset is here by now, so this adds "use a" and no second "ask a". Polling with IsHere
    // leaves no trace in the list.
    Get();
    EXPECT_THAT(told, testing::ElementsAre("ask a", "fetch ui", "fetched ui", "cache ui", "load a",
                                           "loaded a", "use a"));
}

TEST_F(AssetPools, UrgentRequestsAreServedInsideTheCall) {
    PublishTextures();
    Hold("ui");
    // Nothing comes back although the archive is in the cache, because the request waits for its
    // turn. Asking with Sync moves that same request up and loads it inside the call.
    EXPECT_FALSE(Get(LoadPriority::High));
    EXPECT_TRUE(Get(LoadPriority::Sync));  // moved up, and everything is at hand
    EXPECT_FALSE(Get(LoadPriority::Steal, false, "b"));
    Pass();
    EXPECT_FALSE(IsHere("b"));  // in the background
    Frame();
    EXPECT_TRUE(IsHere("b"));
}

TEST_F(AssetPools, LoadsStayWithinTheBudgets) {
    AddMany("textures", "Engine.Texture", 40);
    AddMany("meshes", "Engine.Mesh", 40);
    AddMany("clips", "Engine.AnimationClip", 40);
    Publish();
    for (auto name : {"textures", "meshes", "clips"}) Hold(name);
    // The pools' functions are passed as pointers, through which default arguments aren't
    // available, so the tag is spelled out. Names are the numbers from first to first + count - 1.
    auto request = [](auto load, const char* archive, LoadPriority priority, int first, int count) {
        for (int i = first; i < first + count; ++i)
            load(archive, std::to_string(i), priority, false, MemoryTag::Defualt);
    };
    auto loaded = [] {
        return std::vector{MeshPools::GetCount(), TexturePools::GetCount(), AnimationClipPools::GetCount()};
    };
    using testing::ElementsAre;

    request(&MeshPools::TryLoad, "meshes", LoadPriority::Normal, 0, 12);
    Pass();
    EXPECT_THAT(loaded(), ElementsAre(5, 0, 0));  // of one list
    request(&MeshPools::TryLoad, "meshes", LoadPriority::SceneActorLow, 12, 12);
    request(&TexturePools::TryLoad, "textures", LoadPriority::UISprite, 0, 20);
    request(&TexturePools::TryLoad, "textures", LoadPriority::Normal, 20, 20);
    request(&AnimationClipPools::TryLoad, "clips", LoadPriority::High, 0, 20);
    Pass();  // clips first: 5 of their list; meshes: 5 and 5; textures: what is left of 20
    EXPECT_THAT(loaded(), ElementsAre(15, 5, 5));
    // This one already waits in the Normal list. It is moved up and loaded in the call, past the
    // budget that the last pass used up.
    request(&TexturePools::TryLoad, "textures", LoadPriority::WxSync, 39, 1);
    EXPECT_TRUE(TexturePools::IsExists("textures", "39"));
    // Still waiting are 24 - 15 = 9 meshes, 40 - 5 - 1 = 34 textures and 20 - 5 = 15 clips.
    EXPECT_EQ(WebGLAssetPools::GetTotals().totalPoolWaitLoadCount, 9 + 34 + 15);

    StopPools();
    StartPools();
    // In the full screen view a pass loads 3 of the 9 meshes instead of 5. Without the budget
    // limit the remaining 6 come in one pass.
    WebGLGameEngineEvent::isInFullScreenView = true;
    request(&MeshPools::TryLoad, "meshes", LoadPriority::SceneActorHigh, 0, 9);
    Pass();
    EXPECT_THAT(loaded(), ElementsAre(3, 0, 0));
    WebGLAssetPools::isUseBudgetLimit = false;
    Pass();
    EXPECT_THAT(loaded(), ElementsAre(9, 0, 0));
}

TEST_F(AssetPools, WhatNobodyHoldsGoesByAgeMemoryAndPolicy) {
    constexpr int Never = 0;
    struct Case {
        const char* what;
        int memoryMb;
        // Counted from the last use; Never means still there after the 200 seconds that are
        // watched.
        int goneAfter;  // seconds
        int uses = 1;   // 5 seconds apart
        MemoryTag tag = MemoryTag::Defualt;
    };
    // At 240 an unused asset goes after 60 seconds, at 350 after 12, and at 200 it stays. Five
    // uses double the 60 seconds to 120, unless the tag is over its budget, which brings them back
    // to 60. A name in notUnloadNames stays even at 240.
    const std::vector<Case> cases{
        {"whole life", 240, 60},     {"crash", 350, 12},
        {"no pressure", 200, Never}, {"pinned", 240, Never},
        {"often used", 240, 120, 5}, {"tag over budget", 240, 60, 5, MemoryTag::ActorTexture}};
    std::vector<test::Authored> assets;
    for (const Case& next : cases)
        assets.push_back({next.what, R"({"type":"Engine.Texture","width":2048,"height":2048})"});
    AddArchive("ages", assets);
    Publish();
    WebGLBaseResSetting setting;
    setting.notUnloadNames = {"pinned"};
    WebGLBaseRes::Initialize(setting);
    Hold("ages");

    for (const Case& next : cases) {
        memoryMb = 0;
        Frames(7, 1);  // the last case's pressure is over
        auto use = [&] {
            EXPECT_TRUE(TexturePools::TryGetOrLoad("ages", next.what, LoadPriority::Sync, false, next.tag));
            TexturePools::Release("ages", next.what);
        };
        // For 5 uses this makes four, with 5 seconds after each. The fifth follows the loop, so
        // the seconds counted below start at the last use.
        for (int i = 1; i < next.uses; ++i) {
            use();
            Frame(5);
        }
        use();
        // Graphic memory counts on top of memoryMb, so it is taken off to make the sum hit the
        // case's value. In the first case one texture of 2048 * 2048 * 4 bytes is 16 MiB, which
        // leaves 240 - 16 = 224.
        memoryMb = next.memoryMb - WebGLMemory::graphicMem / (1 << 20);
        int seconds = 0;
        while (seconds < 200 && TexturePools::IsExists("ages", next.what)) {
            Frame(1);
            ++seconds;
        }
        EXPECT_EQ(seconds, next.goneAfter ? next.goneAfter : 200) << next.what;
    }
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::ActorTexture), 0);
    EXPECT_EQ(WebGLMemory::graphicMem, TexturePools::GetSize());
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(AssetPools, ArchiveGoesOnceAllOfItIsLoadedAndComesAgain) {
    PublishTextures();
    auto a = Get();
    Get(LoadPriority::Normal, false, "b");
    ASSERT_TRUE(Soon([&] { return IsHere() && IsHere("b"); }));
    EXPECT_EQ(ArchiveCount(), 0);
    // Takes the one hold on "a". The earlier calls returned nothing and so held nothing, which is
    // why "b" may go after its 60 seconds while "a" stays.
    a = Get();
    EXPECT_TRUE(a);

    memoryMb = 240;
    for (int i = 0; i < 61; ++i) Frame(1);
    EXPECT_FALSE(IsHere("b"));
    EXPECT_TRUE(a);
    // The archive left the cache earlier, so it has to come again for "b" although "a" is still in
    // the pool.
    Get(LoadPriority::Normal, false, "b");
    EXPECT_TRUE(Soon([&] { return IsHere("b"); }));
    TexturePools::Release("ui", "a");
    Frames(130, 1);
    EXPECT_EQ(TexturePools::GetCount(), 0);
    EXPECT_EQ(ArchiveCount(), 0);
    // The variable doesn't keep the asset alive; once the pool has destroyed it, the reference
    // tests false.
    EXPECT_FALSE(a);
}

TEST_F(AssetPools, CancelWithdrawsTheDownloadAndGivesALateArchiveBack) {
    PublishTextures();
    Withhold();
    Get();
    Get(LoadPriority::Normal, false, "b");
    Frames(2);
    TexturePools::TryCancleLoad("ui", "a");
    Get();  // still wanted for "b", so nothing is asked for twice
    TexturePools::TryCancleLoad("ui", "a");
    TexturePools::TryCancleLoad("ui", "b");
    // The answer arrives after both requests were called off. The archive then has nobody waiting
    // for it and must not stay in the cache.
    server.Release();
    Frames(3);
    EXPECT_EQ(CountCalls("ui"), 1u);
    EXPECT_EQ(ArchiveCount(), 0);
    EXPECT_EQ(TexturePools::GetCount(), 0);

    Get(LoadPriority::Steal);
    TexturePools::TryCancleLoad("ui", "a");  // the background isn't called off
    Frames(2);
    server.Release();
    EXPECT_TRUE(Soon([&] { return IsHere(); }));
}

TEST_F(AssetPools, BackgroundLoadThatBecameUrgentIsNotCalledOffEither) {
    PublishTextures();
    Hold("ui");
    Get(LoadPriority::Steal);
    Pass();  // reads from the archive from here on
    // The load began as a background one, and raising its priority doesn't change that: the cancel
    // that follows has no effect, and the asset still arrives.
    TexturePools::TryChangeLoadPriority("ui", "a", LoadPriority::Sync);
    TexturePools::TryCancleLoad("ui", "a");
    Pass();
    EXPECT_TRUE(IsHere());
    // Gives back the test's own hold from above, without which the archive count couldn't fall to
    // zero.
    WebGLBundleCache::ReleaseAssetBundle("ui");
    memoryMb = 240;
    Frames(70, 1);
    EXPECT_EQ(ArchiveCount(), 0);
}

TEST_F(AssetPools, FailedDownloadIsRetriedByItselfAndOnRequestButOnce) {
    PublishTextures();
    Replace("ui", {.status = 500});
    Get();
    ASSERT_TRUE(Soon([&] { return TexturePools::IsLoadFail("ui", "a"); }, 300));
    // A failed load isn't given up yet: the pool tries again by itself after a pause.
    EXPECT_FALSE(TexturePools::pools.IsLoadAssetGivenUp("ui", "a"));
    const auto& archive = files[FileOf("ui")];
    Replace("ui", {.body = {archive.begin(), archive.end()}});
    const size_t before = CountCalls("ui");
    // Requests with retry compete here with the pool's own next attempt. Together they may cause
    // one download, and the 90 frames afterwards give a surplus one time to show up.
    for (int i = 0; i < 200 && !IsHere(); ++i) {  // asks all the time, also when the pause is over
        TexturePools::TryLoad("ui", "a", LoadPriority::Normal, true);
        Frame();
    }
    ASSERT_TRUE(IsHere());
    Frames(90);
    EXPECT_EQ(CountCalls("ui"), before + 1);

    memoryMb = 240;
    Frames(70, 1);
    EXPECT_EQ(TexturePools::GetCount(), 0);
    EXPECT_EQ(ArchiveCount(), 0);
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(AssetPools, DownloadIsGivenUpInTime) {
    const struct {
        LoadPriority priority;
        int seconds;
        size_t calls;
    } cases[] = {{LoadPriority::High, 12, 20}, {LoadPriority::Normal, 39, 50}};
    PublishTextures();
    Replace("ui", {.status = 500});
    for (const auto& [priority, seconds, calls] : cases) {
        server.ForgetCalls();
        // Retry has to be set: in the second round the asset is already given up from the first,
        // and the request must start it afresh.
        Get(priority, true);
        int frames = 0;
        while (frames < 60 * 60 && !TexturePools::pools.IsLoadAssetGivenUp("ui", "a")) Frame(), ++frames;
        // The bounds take 60 frames as a second. High is given up between 360 and 726 frames,
        // Normal between 1170 and 2346.
        EXPECT_LE(frames, 60 * seconds + 6);
        EXPECT_GE(frames, 30 * seconds);  // a short outage isn't noticed
        EXPECT_LE(CountCalls("ui"), calls);
    }
    EXPECT_EQ(world.CountLogged("[WebGLAssetPools] UpdateDownloading 下载失败 ui"), 2);
}

TEST_F(AssetPools, DependenciesComeFirstAndGoWithTheirArchive) {
    AddArchive("base", {{"x", Texture}});
    AddArchive("ui", {{"a", Texture}}, {"base"});
    AddArchive("broken", {{"a", Texture}}, {"base", "missing"});
    Publish();
    Get();
    ASSERT_TRUE(Soon([&] { return IsHere(); }));
    // Here "ui" is still in the cache beside "base", although its only asset is loaded.
    EXPECT_EQ(ArchiveCount(), 2);
    // One of the two dependencies doesn't exist, so the load fails before "broken" itself is asked
    // for.
    TexturePools::TryLoad("broken", "a", LoadPriority::Normal, false);
    EXPECT_TRUE(Soon([&] { return TexturePools::IsLoadFail("broken", "a"); }));
    EXPECT_EQ(CountCalls("broken"), 0u);
    memoryMb = 240;
    Frames(130, 1);
    EXPECT_EQ(ArchiveCount(), 0);
}

// Tells whether it is alive without a reference, which would keep it so.
struct Picture final : engine::Texture {
    TYPED(Picture, engine::Texture, "Test.Picture")
    Picture() { isAlive = true; }
    ~Picture() override { isAlive = false; }
    // Set by the latest construction or destruction, so it is meaningful while there is at most
    // one picture.
    static inline bool isAlive = false;
};

TEST_F(AssetPools, PictureStaysForTheSpritesCutFromIt) {
    world.engine.types.Add<Picture>();
    const char* sprite = R"({"type":"Engine.Sprite","texture":{"archive":"icons","asset":"page"}})";
    AddArchive("icons", {{"page", R"({"type":"Test.Picture"})"}, {"1", sprite}, {"2", sprite}});
    Publish();
    Hold("icons");
    memoryMb = 240;
    auto get = [](const char* name) {
        return bool(SpritePools::TryGetOrLoad("icons", name, LoadPriority::Sync, false));
    };
    ASSERT_TRUE(get("1") && get("2") &&
                TexturePools::TryGetOrLoad("icons", "page", LoadPriority::Sync, false));
    SpritePools::Release("icons", "1");
    // The texture pool's own hold on the page is still there, so this first wait shows just the
    // sprite going.
    Frames(61, 1);
    EXPECT_FALSE(SpritePools::IsExists("icons", "1"));
    EXPECT_TRUE(TexturePools::IsExists("icons", "page"));
    TexturePools::Release("icons", "page");
    Frames(61, 1);
    EXPECT_TRUE(TexturePools::IsExists("icons", "page"));  // one sprite shows it
    SpritePools::Release("icons", "2");
    // The page goes right behind its last sprite and doesn't wait another 60 seconds: 62 are
    // enough for both.
    Frames(62, 1);
    EXPECT_FALSE(TexturePools::IsExists("icons", "page"));
    EXPECT_FALSE(Picture::isAlive);
}

TEST_F(AssetPools, WhatATemplateShowsStaysWithIt) {
    const char* panel = R"({"name":"panel","children":[{"name":"icon","components":[
        {"type":"Engine.SpriteRenderer","sprite":{"archive":"ui","asset":"icon"}}]}]})";
    AddArchive("ui", {{"a", Texture},
                      {"icon", R"({"type":"Engine.Sprite","texture":{"archive":"ui","asset":"a"}})"},
                      {"panel", panel}});
    Publish();
    Hold("ui");
    memoryMb = 240;
    auto texture = Get(LoadPriority::Sync);
    auto icon = SpritePools::TryGetOrLoad("ui", "icon", LoadPriority::Sync, false);
    ASSERT_TRUE(texture && icon && TemplatePools::TryGetOrLoad("ui", "panel", LoadPriority::Sync, false));
    // The template's own hold is the last one left. It keeps the sprite it shows and, through the
    // sprite, the texture, even for 200 seconds under memory pressure.
    TexturePools::Release("ui", "a");
    SpritePools::Release("ui", "icon");
    Frames(200, 1);
    EXPECT_TRUE(texture && icon);
    EXPECT_TRUE(IsHere());
    TemplatePools::Release("ui", "panel");
    Frames(63, 1);
    EXPECT_FALSE(texture || icon);
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
}

// Its picture's time in the texture pool is over while the template is on its way.
TEST_F(AssetPools, BackgroundLoadEndsWithAllThatTheTemplateShows) {
    AddArchive("ui", {{"a", Texture},
                      {"icon", R"({"type":"Engine.Sprite","texture":{"archive":"ui","asset":"a"}})"},
                      {"panel", R"({"name":"panel","components":[
        {"type":"Engine.SpriteRenderer","sprite":{"archive":"ui","asset":"icon"}}]})"}});
    Publish();
    Hold("ui");
    memoryMb = 240;
    const auto texture = Get(LoadPriority::Sync);
    TexturePools::Release("ui", "a");
    TemplatePools::TryLoad("ui", "panel", LoadPriority::Normal, false);
    Frame();
    ASSERT_TRUE(texture && !TemplatePools::IsExists("ui", "panel"));
    // One long frame in which the released texture's time runs out and the template arrives, so
    // both happen in the same update.
    Frame(61);
    ASSERT_TRUE(!texture && TemplatePools::IsExists("ui", "panel"));
    const auto renderer = TemplatePools::Detection("ui", "panel")->Get<engine::SpriteRenderer>();
    // The old texture is gone, so the one that the sprite shows now must be a newly loaded copy.
    EXPECT_TRUE(renderer->sprite && renderer->sprite->texture);
}

TEST_F(AssetPools, OfTwoPoolsTheLastOneDestroysTheirAsset) {
    PublishTextures();
    Hold("ui");
    memoryMb = 240;
    WebGLAssetPools other;
    other.Initialize(engine::Asset::Info, {});
    auto texture = Get(LoadPriority::Sync);
    ASSERT_EQ(other.TryGetOrLoadAsset("ui", "a", LoadPriority::Sync, false), texture);
    // The second pool isn't part of the regular frame. Without its own Update nothing in it would
    // age.
    auto wait = [&](int seconds) {
        while (seconds-- > 0) {
            Frame(1);
            other.Update();
        }
    };
    TexturePools::Release("ui", "a");
    // The texture pool has no holder left, yet the asset stays because the other pool still has
    // one. It may go from both once that is released too.
    wait(200);
    EXPECT_TRUE(IsHere());
    other.ReleaseAsset("ui", "a");
    wait(62);
    EXPECT_FALSE(texture || IsHere() || other.IsExistsAsset("ui", "a"));
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(AssetPools, WhatWasDestroyedIsLoadedAnewForWhoeverAsksNext) {
    PublishTextures();
    auto get = [] { return Get(LoadPriority::Sync); };
    ASSERT_TRUE(Soon([&] { return bool(get()); }));
    const int32_t size = WebGLMemory::graphicMem;
    ASSERT_TRUE(get());  // held twice
    // Both rounds start and end with two holds on "a": the Release below leaves one, and the later
    // get() makes it two again. The first round reloads from the cached archive. In the second,
    // loading "b" as well has sent the archive away, so it must be downloaded again.
    for (const bool isArchiveHere : {true, false}) {
        if (!isArchiveHere) {  // all of it is loaded
            Get(LoadPriority::Sync, false, "b");
            ASSERT_TRUE(Soon([] { return ArchiveCount() == 0; }));
            TexturePools::Release("ui", "b");
        }
        // The asset is destroyed without the pool being told, while its holds stay counted. They
        // carry over to the copy that is loaded later.
        engine::DestroyImmediate(TexturePools::Detection("ui", "a"));
        Frames(100);
        EXPECT_FALSE(IsHere());  // nobody has asked
        Get(LoadPriority::Low);
        TexturePools::Release("ui", "a");        // one of the holders goes meanwhile
        TexturePools::TryCancleLoad("ui", "a");  // and somebody who has waited, too
        ASSERT_TRUE(Soon([&] { return IsHere(); }));
        EXPECT_TRUE(get());
        EXPECT_EQ(TexturePools::GetCount(), isArchiveHere ? 1 : 2);
        // The destroyed copy must have been taken off the total, or "a" would count twice here.
        EXPECT_EQ(WebGLMemory::graphicMem, TexturePools::GetCount() * size);
    }
    TexturePools::Release("ui", "a");
    memoryMb = 240;
    Frames(100, 1);
    EXPECT_TRUE(IsHere());  // there is one holder left
    TexturePools::Release("ui", "a");
    Frames(100, 1);
    EXPECT_EQ(TexturePools::GetCount(), 0);
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(AssetPools, DependencyIsSharedByAllWhoWaitForIt) {
    AddArchive("base", {{"x", Texture}});
    AddArchive("ui", {{"a", Texture}}, {"base"});
    AddArchive("more", {{"a", R"({"type":"Engine.Mesh"})"}}, {"base"});
    Publish();
    Get();
    // Asked for while "base" is still on its way for "ui". Both archives wait for the same
    // download, and each must give it back just once.
    MeshPools::TryLoad("more", "a", LoadPriority::Normal, false);
    ASSERT_TRUE(Soon([&] { return IsHere() && MeshPools::IsExists("more", "a"); }));
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(AssetPools, TemplatesGoWithTheirArchiveOrAfterIt) {
    AddArchive("models", {{"tree", R"({"name":"tree"})"}, {"stone", R"({"name":"stone"})"}});
    Publish();
    Hold("models");  // stays, so the archive gives the same template again
    auto get = [](const char* name) {
        return TemplatePools::TryGetOrLoad("models", name, LoadPriority::Sync, false);
    };
    auto tree = get("tree");
    ASSERT_TRUE(tree);
    TemplatePools::Release("models", "tree");
    get("stone");
    memoryMb = 240;
    Frames(61, 1);
    EXPECT_FALSE(TemplatePools::IsExists("models", "tree"));
    // The pool has forgotten the template, but the archive still has it, so asking again gives the
    // same object and not a copy.
    EXPECT_TRUE(tree);
    EXPECT_EQ(get("tree"), tree);
    TemplatePools::Release("models", "tree");

    WebGLBundleCache::ReleaseAssetBundle("models");
    Frames(61, 1);
    // With the archive gone the template is destroyed as well. "stone" was never released and
    // therefore stays in its pool.
    EXPECT_FALSE(tree);
    EXPECT_TRUE(TemplatePools::IsExists("models", "stone"));
}

TEST_F(AssetPools, TemplatesOutlivingTheirArchiveEndWithTheRun) {
    AddArchive("models", {{"tree", R"({"name":"tree"})"}});
    Publish();
    engine::Ref<engine::SceneObject> tree;
    ASSERT_TRUE(Soon([&] {
        return bool(tree = TemplatePools::TryGetOrLoad("models", "tree", LoadPriority::Sync, false));
    }));
    EXPECT_EQ(ArchiveCount(), 0);  // all of it is loaded
    StopPools();
    // One step lets a destruction that is put off to the end of the frame take place before the
    // check.
    world.Step();
    EXPECT_FALSE(tree);
}

TEST_F(AssetPools, ArchivesOfAnEarlierRunAreGivenBack) {
    PublishTextures();
    Withhold();
    Get();
    Frames(2);
    StopPools();
    StartPools();
    // The answer to the first run's request arrives in the second run, where nobody asked for it.
    // The archive must be dropped and no asset made from it.
    server.Release();
    Frames(3);
    EXPECT_EQ(ArchiveCount(), 0);
    EXPECT_EQ(TexturePools::GetCount(), 0);
    EXPECT_FALSE(IsHere());
}

// Whoever asks, calls off and lets go in whatever order, also over a bad network: in the end nothing is left.
TEST_F(AssetPools, RandomUseLeavesNothingBehind) {
    constexpr int Archives = 6, Assets = 3;
    for (int i = 0; i < Archives; ++i)
        AddArchive("r" + std::to_string(i), {{"0", Texture}, {"1", Texture}, {"2", Texture}});
    Publish(false);  // nothing is kept on the device
    // To repeat a failed run, put the seed from its trace here.
    const auto seed = std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);
    auto pick = [&](int count) { return int(random() % unsigned(count)); };
    // How often the test holds each asset. It may release no more than that, or the pools would
    // report it.
    std::map<std::pair<std::string, std::string>, int> held;
    int taken = 0;

    for (int frame = 0; frame < 3000; ++frame) {
        memoryMb = frame % 1000 < 500 ? 350 : 0;
        const std::string archive = "r" + std::to_string(pick(Archives)),
                          asset = std::to_string(pick(Assets));
        const auto& file = files[FileOf(archive)];
        int& count = held[{archive, asset}];
        // Four of six outcomes cancel, change the priority, break the server's answer or mend it.
        // The other two use the asset: if it is held, two times in three it is released, otherwise
        // it is asked for.
        switch (pick(6)) {
            case 0:
                TexturePools::TryCancleLoad(archive, asset);
                break;
            case 1:
                TexturePools::TryChangeLoadPriority(archive, asset, LoadPriority(pick(18)));
                break;
            case 2:
                Replace(archive, {.status = 500});
                break;
            case 3:
                Replace(archive, {.body = {file.begin(), file.end()}});
                break;
            default:
                if (count > 0 && pick(3)) {
                    --count;
                    TexturePools::Release(archive, asset);
                } else if (TexturePools::TryGetOrLoad(archive, asset, LoadPriority(pick(18)), pick(2))) {
                    ++count;
                    ++taken;
                }
        }
        // Frames last from 0 to 1.98 seconds, so lifetimes and retry pauses end at irregular
        // moments.
        Frame(float(pick(100)) / 50);
    }
    // Guards against a run that passes because hardly anything was loaded.
    EXPECT_GT(taken, 100);
    for (const auto& [names, count] : held)
        for (int i = 0; i < count; ++i) TexturePools::Release(names.first, names.second);
    // The last answer set for an archive may be a 500. All are mended, so that loads still under
    // way can finish and be cleared.
    for (int i = 0; i < Archives; ++i) {
        const auto& file = files[FileOf("r" + std::to_string(i))];
        Replace("r" + std::to_string(i), {.body = {file.begin(), file.end()}});
    }
    memoryMb = 350;
    Frames(600, 1);
    EXPECT_EQ(TexturePools::GetCount(), 0);
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
    EXPECT_EQ(ArchiveCount(), 0);
    EXPECT_FALSE(world.Logged("BigBug"));
}

}  // namespace
