/*
 * These tests drive AssetLoadPools, which gives each asset a number, calls back when it has loaded
 * and counts its users on top of the typed pools. A request goes through Load, its callback leaves
 * a short text in calls, and the test compares those texts after stepping frames. Every successful
 * load has to be matched by one release, by number or by object. The tests also cover destroyed
 * objects, damaged files, nested calls and a restart in the middle of loading.
 */
#include "assets/AssetWorld.h"
#include "core/RunNumber.h"
#include "delivery/StringPool.h"
#include "engine/Font.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;

namespace {

class LoadFacade : public test::AssetWorld {
protected:
    LoadFacade() {
        AddArchive("ui", {{"a", R"({"type":"Engine.Texture"})"}, {"b", R"({"type":"Engine.Texture"})"}});
        AddArchive("fonts", {{"f", R"({"type":"Engine.Font"})"}});
        Publish();
    }

    // The callback records mark, number and asset name without separators. "x1a" means that the
    // caller marked x was told of number 1 with asset "a", and "1-" that number 1 came back with
    // nothing.
    int32_t Load(const std::string& asset, LoadPriority priority = LoadPriority::Normal,
                 std::string mark = {}) {
        return AssetLoadPools::LoadAsset(
            "ui", asset, engine::Texture::Info,
            [this, mark](int32_t id, const engine::Ref<engine::Object>& loaded) {
                calls.push_back(mark + std::to_string(id) + (loaded ? loaded->Name() : "-"));
            },
            priority, false);
    }
    // Taking the list also empties it, so a following wait for calls sees new reports and not old
    // ones.
    std::vector<std::string> Calls() { return std::exchange(calls, {}); }

    std::vector<std::string> calls;
};

// Three loads of one asset share the number 1 but count as three users. It therefore takes three
// releases, two by number and one by object, until the asset count falls from 1 to 0.
TEST_F(LoadFacade, OneNumberForAllWhoAskForAnAsset) {
    const int32_t id = Load("a", LoadPriority::Normal, "x");
    EXPECT_EQ(Load("a", LoadPriority::High, "y"), id);
    ASSERT_TRUE(Soon([&] { return !calls.empty(); }));
    EXPECT_THAT(Calls(), ElementsAre("x1a", "y1a"));
    Load("a", LoadPriority::Steal, "z");
    EXPECT_THAT(Calls(), ElementsAre("z1a"));  // inside the call

    auto asset = TexturePools::pools.DetectionAsset("ui", "a");
    AssetLoadPools::Release(id);
    EXPECT_TRUE(AssetLoadPools::ReleaseInObj(asset));
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 1);
    AssetLoadPools::Release(id);
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 0);
    EXPECT_FALSE(AssetLoadPools::ReleaseInObj(asset));
    // 0 is what a refused load returns, so releasing it is allowed and silent. A number that is no
    // longer in use is reported instead.
    AssetLoadPools::Release(0);
    EXPECT_FALSE(world.Logged("BigBug"));
    AssetLoadPools::Release(id);
    EXPECT_TRUE(world.Logged("[AssetLoadPools] Release, BigBug，找不到对应的AssetItem: 1"));
    TexturePools::Release("ui", "a");  // the pool has its one reference back
    EXPECT_TRUE(world.Logged("[WebGLAssetPools] BigBug!!! ui a，引用小于0"));
    // Numbers are not given out again after a release: the same asset now gets 2.
    EXPECT_EQ(Load("a"), 2);
}

TEST_F(LoadFacade, WhatWasDestroyedIsLoadedAnewForWhoeverAsksNext) {
    const int32_t id = Load("a");
    ASSERT_TRUE(Soon([&] { return !calls.empty(); }));
    // The object is destroyed behind the back of the pools. The entry survives, so the next load
    // keeps its number and brings a new object.
    engine::DestroyImmediate(TexturePools::Detection("ui", "a"));
    Calls();
    EXPECT_EQ(Load("a"), id);
    ASSERT_TRUE(Soon([&] { return !calls.empty(); }));
    EXPECT_THAT(Calls(), ElementsAre("1a"));
    // Two loads are open. One is released through the new object and the other by number after
    // that object was destroyed as well, and neither may push the pool's count below zero.
    EXPECT_TRUE(AssetLoadPools::ReleaseInObj(TexturePools::Detection("ui", "a")));
    engine::DestroyImmediate(TexturePools::Detection("ui", "a"));
    AssetLoadPools::Release(id);
    EXPECT_FALSE(world.Logged("小于0"));
    // A successful call takes a reference. This Soon stops at the first success without asking
    // again, so exactly one is taken, and the first release below matches it.
    EXPECT_TRUE(Soon([&] { return bool(TexturePools::TryGetOrLoad("ui", "a", LoadPriority::Sync, false)); }));
    TexturePools::Release("ui", "a");
    EXPECT_FALSE(world.Logged("小于0"));
    TexturePools::Release("ui", "a");  // nobody else has a reference
    EXPECT_TRUE(world.Logged("小于0"));
}

// The release comes after loading has begun. The callback is dropped, yet the asset still arrives
// in the pool, and the next load starts under a new number.
TEST_F(LoadFacade, WhatIsReleasedWhileItLoadsIsNeverReported) {
    const int32_t id = Load("a");
    Frame();
    AssetLoadPools::Release(id);
    Frames(10);
    EXPECT_THAT(Calls(), ElementsAre());
    EXPECT_TRUE(TexturePools::IsExists("ui", "a"));
    EXPECT_EQ(Load("a"), 2);
}

// One flipped byte of a stored copy must not spoil the asset for good.
TEST_F(LoadFacade, DamagedArchivesAreFetchedAgain) {
    const content::Bytes& sound = files[FileOf("ui")];
    std::string stored(sound.begin(), sound.end());
    // One letter is exchanged in the type name of an asset, so the length stays the same. The
    // archive can still be opened and "b" still loads from it.
    stored[stored.find("Engine.Texture")] = 'X';
    world.folder.Write("persistent/" + FileOf("ui"), stored);
    Load("b");  // sound, and stays what it is
    ASSERT_TRUE(Soon([&] { return !calls.empty(); }));
    const auto b = TexturePools::pools.DetectionAsset("ui", "b");
    Load("a");
    ASSERT_TRUE(Soon([&] { return calls.size() == 2; }));
    EXPECT_THAT(Calls(), ElementsAre("1b", "2a"));
    EXPECT_EQ(TexturePools::pools.DetectionAsset("ui", "b"), b);
    // The copy on disk served "b" without a download, so the single one counted here is the repair
    // that "a" needed. It also replaces the stored copy.
    EXPECT_EQ(CountCalls("ui"), 1u);
    EXPECT_EQ(world.folder.Read("persistent/" + FileOf("ui")), std::string(sound.begin(), sound.end()));
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(LoadFacade, FailuresAreReported) {
    EXPECT_EQ(AssetLoadPools::LoadAsset(
                  "nowhere", "a", engine::Texture::Info,
                  [&](int32_t id, const auto&) { calls.push_back(std::to_string(id)); }, LoadPriority::Normal,
                  false),
              0);
    EXPECT_THAT(Calls(), ElementsAre("0"));
    EXPECT_TRUE(world.Logged("[AssetLoadPools] LoadAsset失败, 资源不在manifest中 nowhere, a"));
    // Here the archive is known and just the asset is not. The request gets a number as usual, and
    // the failure is reported later with an empty object.
    Load("missing");
    ASSERT_TRUE(Soon([&] { return !calls.empty(); }));
    EXPECT_THAT(Calls(), ElementsAre("1-"));
    // Both values lie just outside the valid priorities, and the cast lets them through. They have
    // to be refused before anything is queued.
    for (int priority : {-1, 18}) EXPECT_THROW(Load("a", LoadPriority(priority)), std::out_of_range);
}

TEST_F(LoadFacade, CallbacksMayAskAndReleaseInTurn) {
    Hold("ui");
    int32_t inner = 0;
    int rounds = 0;
    // The callback releases its own number and asks again from inside. With the archive held and
    // Sync priority each request calls back before it returns, so five rounds are nested in the
    // one call below and no frame is needed.
    std::function<void(int32_t, const engine::Ref<engine::Object>&)> again = [&](int32_t id, const auto&) {
        AssetLoadPools::Release(id);
        if (++rounds < 5)
            inner =
                AssetLoadPools::LoadAsset("ui", "a", engine::Texture::Info, again, LoadPriority::Sync, false);
    };
    AssetLoadPools::LoadAsset("ui", "a", engine::Texture::Info, again, LoadPriority::Sync, false);
    EXPECT_EQ(rounds, 5);
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 0);
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(LoadFacade, TypesWithoutAPoolGetOne) {
    // StartPools sets up no pool for fonts. The first question fails with a message, and repeating
    // it for some frames brings the font.
    auto get = [] { return AssetLoadPools::TryGetAsset("fonts", "f", engine::Font::Info); };
    EXPECT_FALSE(get());
    EXPECT_TRUE(world.Logged("TryGetAsset 失败，AB包资源可能未在池中！ fonts, f, Engine.Font"));
    EXPECT_TRUE(Soon([&] { return bool(get()); }));
}

TEST_F(LoadFacade, TemplatesWaitForWhatTheyNeed) {
    const int32_t archive = StringPool::LuaStringToId("ui"), asset = StringPool::LuaStringToId("a");
    int called = 0;
    AssetLoadPools::LoadAssetAttachInId(
        archive, asset, engine::Texture::Info, [&](int32_t, const auto&) { ++called; }, LoadPriority::Normal,
        false);
    EXPECT_TRUE(Soon([&] { return called > 0; }));
    EXPECT_EQ(called, 1);
}

TEST_F(LoadFacade, RestartForgetsNumbersAndCallbacks) {
    Hold("ui");
    AssetLoadPools::LoadAsset(
        "ui", "a", engine::Texture::Info,
        [&](int32_t, const auto&) {
            // The restart happens while the pools are calling back. The two requests queued below
            // belong to the old run and must not be reported any more.
            RunNumber::Raise();
            StopPools();
        },
        LoadPriority::Normal, false);
    Load("a");
    Load("b");
    Frames(3);
    // Between the runs a load is refused with 0 and without a callback.
    EXPECT_EQ(Load("a"), 0);
    AssetLoadPools::Release(1);
    StartPools();
    // The numbers start at 1 again. The only text recorded is the one from this call, which shows
    // that the old requests are gone.
    EXPECT_EQ(Load("a", LoadPriority::Sync), 1);
    EXPECT_THAT(Calls(), ElementsAre("1a"));
}

}  // namespace
