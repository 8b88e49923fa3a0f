/*
 * Takes sprites through SpriteAtlasPools from request to unloading and checks reference counts,
 * memory totals and log lines on the way. A test describes its archives with AddAtlas, publishes
 * them, and then asks through Get, which gives null until the sprite is there. Successful calls
 * take a reference that ReleaseSprite must give back. To see idle things unloaded, a test sets
 * memoryMb to 240 and lets frames pass.
 */
#include "assets/AssetWorld.h"
#include "assets/PoolSlot.h"
#include "core/SystemInfos.h"
#include "engine/SceneObject.h"
#include "engine/SpriteAtlas.h"

using namespace QelEngine::WebGL;
using QelEngine::SystemInfos;

// An image of the beginners' atlas.
struct AliasImage : engine::Component, IAliasAtlasImage {
    TYPED(AliasImage, engine::Component, "Test.AliasImage")
    void ReloadAliasAtlas() override { ++reloads; }
    // Counts the calls over the component's whole life, so tests compare running totals.
    int reloads = 0;
};

namespace {

class SpriteAtlases : public test::AssetWorld {
protected:
    SpriteAtlases() { SystemInfos::s_isAssetBundle = true; }
    // These settings are static and would carry over into later tests. Debug mode is reset here
    // rather than in the test that sets it, because a failed ASSERT leaves that test early.
    ~SpriteAtlases() override {
        SystemInfos::s_isAssetBundle = false;
        SystemInfos::SetIsDebugMode(false);
    }

    // Sprites "a" and "b" on one picture, "c" on another.
    void AddAtlas(const std::string& name) {
        // The raw strings end at the first )" so the quotes beside it belong to the JSON: for
        // "icons" and "one" the result is {"archive":"icons","asset":"one"}.
        auto reference = [&](const char* asset) {
            return R"({"archive":")" + name + R"(","asset":")" + asset + "\"}";
        };
        auto entry = [&](const char* sprite, const char* texture) {
            return std::string(R"({"name":")") + sprite + R"(","texture":)" + reference(texture) +
                   R"(,"rect":[0,0,32,16],"border":[1,2,3,4]})";
        };
        const char* picture = R"({"type":"Engine.Texture","width":256,"height":256})";
        AddArchive(name, {{"images_atlas.spriteatlas", R"({"type":"Engine.SpriteAtlas","entries":[)" +
                                                           entry("a", "one") + "," + entry("b", "one") + "," +
                                                           entry("c", "two") + "]}"},
                          {"one", picture},
                          {"two", picture}});
    }
    static auto Get(const std::string& archive, const char* sprite,
                    LoadPriority priority = LoadPriority::UISprite) {
        return SpriteAtlasPools::TryGetOrLoadSprite(archive, sprite, SpriteAtlasPools::AliasAtlasType::None,
                                                    priority, false);
    }
};

TEST_F(SpriteAtlases, AtlasStaysAsLongAsAnyOfItsSprites) {
    AddAtlas("icons");
    Publish();
    SystemInfos::SetIsDebugMode(true);
    EXPECT_FALSE(Get("icons", "a"));
    // The polling stops at the first success, so it takes one reference on "a", however many
    // attempts came before.
    ASSERT_TRUE(Soon([&] { return bool(Get("icons", "a")); }));
    auto a = SpriteAtlasPools::TryGetSprite("icons", "a"), c = Get("icons", "c");
    EXPECT_EQ(a->rect, (engine::Rect{0, 0, 32, 16}));
    EXPECT_EQ(a->border, (engine::Vector4{1, 2, 3, 4}));
    // The atlas has three sprites but two pictures, and the pictures are what is counted: 2 * 256
    // * 256 pixels of 4 bytes, or 524288 bytes.
    EXPECT_EQ(SpriteAtlasPools::GetTotals().atlasCount, 2);
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::UIIconSpriteAtlas), 2 * 256 * 256 * 4);
    EXPECT_TRUE(world.Logged("请拆分: icons, 2张2048"));
    // Asking twice for a sprite that the atlas lacks must log one line, or an image that polls
    // would flood the log.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(Get("icons", "missing"));
    EXPECT_EQ(world.CountLogged("[SpriteAtlasPools] TryLoadSprite，不存在Sprite icons missing"), 1);

    // Three calls returned a sprite, "a" from Get, "a" from TryGetSprite and "c" from Get, and
    // three releases answer them. After the two for "a", the one on "c" still keeps the atlas.
    SpriteAtlasPools::ReleaseSprite("icons", "a");
    SpriteAtlasPools::ReleaseSprite("icons", "a");
    EXPECT_TRUE(SpriteAtlasPools::IsExistsSprite("icons", "b") ||
                SpriteAtlasPools::IsExistsSprite("icons", "c"));
    SpriteAtlasPools::ReleaseSprite("icons", "c");
    EXPECT_FALSE(SpriteAtlasPools::TryGetSprite("icons", "a"));
    // With no references left the atlas is hidden from TryGetSprite but still in memory, so Get
    // returns the same sprite object instead of loading again.
    EXPECT_EQ(Get("icons", "a"), a);  // a new reference on the atlas
    SpriteAtlasPools::ReleaseSprite("icons", "a");

    memoryMb = 240;
    Frames(70, 1);
    EXPECT_FALSE(a);
    EXPECT_FALSE(c);
    EXPECT_EQ(SpriteAtlasPools::GetTotals().atlasCount, 0);
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::UIIconSpriteAtlas), 0);
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(SpriteAtlases, PagesAreSharedWithThePoolOfTextures) {
    AddAtlas("icons");
    Publish();
    Hold("icons");
    memoryMb = 240;
    auto page = TexturePools::TryGetOrLoad("icons", "one", LoadPriority::Sync, false);
    auto a = Get("icons", "a", LoadPriority::Sync);
    ASSERT_TRUE(page && a);
    TexturePools::Release("icons", "one");
    Frames(200, 1);
    EXPECT_TRUE(page);
    // TryGet takes a reference as well. It keeps the page alive once the sprite's atlas has gone,
    // until the second Release below.
    EXPECT_EQ(TexturePools::TryGet("icons", "one"), page);
    SpriteAtlasPools::ReleaseSprite("icons", "a");
    Frames(200, 1);
    EXPECT_FALSE(a);
    EXPECT_TRUE(page);
    TexturePools::Release("icons", "one");
    Frames(62, 1);
    EXPECT_FALSE(page);
    // Zero shows that the shared page was taken off the total once, although two pools had used
    // it.
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
}

TEST_F(SpriteAtlases, AtlasIsNotKeptForASpriteThatItLacks) {
    AddAtlas("icons");
    Publish();
    memoryMb = 240;
    PoolSlot<AtlasSprites> image{"icons", "missing"};
    for (int i = 0; i < 200; ++i) {
        // The slot asks again on every frame. If these failed attempts kept a reference, the atlas
        // and its archive could not be unloaded while the image waits.
        image.Poll(LoadPriority::Sync);
        Frame(1);
    }
    EXPECT_EQ(world.CountLogged("不存在Sprite icons missing"), 1);
    EXPECT_FALSE(SpriteAtlasPools::IsExistsAtlas("icons"));
    EXPECT_EQ(WebGLBundleCache::GetTotals().totalAbCount, 0);
    EXPECT_TRUE(Soon([&] { return bool(Get("icons", "a", LoadPriority::Sync)); }));
    // Emptying the slot must not release a reference that it never got, which would log a
    // "BigBug".
    image = {};
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(SpriteAtlases, DestroyedAtlasesAndSpritesAreMadeAnew) {
    AddAtlas("icons");
    Publish();
    Hold("icons");
    auto get = [](const char* sprite) { return Get("icons", sprite, LoadPriority::Sync); };
    auto a = get("a");
    engine::DestroyImmediate(a);
    engine::DestroyImmediate(world.engine.FindAsset(engine::SpriteAtlas::Info, "images_atlas.spriteatlas"));
    // The second "a" is a new sprite from a new atlas, yet the reference on the destroyed one
    // still counts. Hence the three releases below: two for "a" and one for "b".
    EXPECT_TRUE(get("a"));
    EXPECT_TRUE(get("b"));
    for (const char* sprite : {"a", "a", "b"}) SpriteAtlasPools::ReleaseSprite("icons", sprite);
    memoryMb = 240;
    Frames(70, 1);
    EXPECT_FALSE(SpriteAtlasPools::IsExistsAtlas("icons"));
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
    EXPECT_FALSE(world.Logged("BigBug") || world.Logged("引用小于0"));
}

TEST_F(SpriteAtlases, AtlasesOfTheViewsAreUrgent) {
    AddAtlas("uis/images/login");
    AddAtlas("icons");
    Publish();
    Hold("uis/images/login");
    Hold("icons");
    EXPECT_TRUE(Get("uis/images/login", "a"));
    // Read before "icons" is requested, so it concerns the login atlas alone, which is loaded by
    // now but not counted under this tag.
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::UIIconSpriteAtlas), 0);
    // The archive is held just like the other one and the priority is the same, so the different
    // answer comes from the archive's name.
    EXPECT_FALSE(Get("icons", "a"));
}

TEST_F(SpriteAtlases, LoadIsWithdrawnWithTheLastImageThatWaits) {
    AddAtlas("icons");
    Publish();
    Withhold();
    Get("icons", "a");
    // The two counts stand for two waiting images; Get by itself adds none. The first cancel
    // leaves one and the load goes on, the second leaves none and withdraws it.
    for (int i = 0; i < 2; ++i) SpriteAtlasPools::IncReqLoadCount("icons");
    Frames(2);
    for (int i = 0; i < 2; ++i) SpriteAtlasPools::TryCancleLoadAsset("icons", "a");
    server.Release();
    Frames(3);
    EXPECT_EQ(WebGLBundleCache::GetTotals().totalAbCount, 0);
    // One cancel too many takes the count to 2 - 3 = -1, the number in the logged line.
    SpriteAtlasPools::TryCancleLoadAsset("icons", "a");
    EXPECT_TRUE(world.Logged("[SpriteAtlasPools] TryCancleLoadAsset BigBug, 引用计数小于0, icons, a, -1"));
}

TEST_F(SpriteAtlases, BeginnersAtlasIsLeftOnce) {
    // The type has to be registered before AddComponent can make one.
    world.engine.types.Add<AliasImage>();
    auto image = engine::SceneObject::Create("image")->AddComponent<AliasImage>();
    AddAtlas("icons");
    Publish();
    Hold("icons");
    SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(image, WebGLAliasAtlas::aliasAtlasAbName_Xinshou0);
    // The level is set before Get, so that the request is made at the new level, and the frame
    // lets the reload arrive. A different sprite is asked for each time.
    auto load = [&](const char* sprite, int32_t roleLevel) {
        WebGLGameEngineEvent::roleLevel = roleLevel;
        EXPECT_TRUE(Get("icons", sprite, LoadPriority::Sync));
        Frame();
        return image->reloads;
    };
    EXPECT_EQ(load("a", 10), 0);
    EXPECT_EQ(load("b", 11), 1);
    // Registers the image again after the atlas has been left. The total staying at 1 shows that a
    // later level does not trigger a second reload.
    SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(image, WebGLAliasAtlas::aliasAtlasAbName_Xinshou0);
    EXPECT_EQ(load("c", 12), 1);
}

}  // namespace
