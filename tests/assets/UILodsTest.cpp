/*
 * Checks that small copies of UI pictures, delivered in packs of archives, are at hand before the
 * full ones and give way to them later. The first fixture publishes pictures, templates and packs,
 * and its Initialize says which template waits for which packs. The release has to be complete
 * before Publish, and Publish comes before Initialize; after that a test drives frames while the
 * server holds back or refuses answers. The second fixture builds a pack by hand, whose archives
 * are looked up as bytes.
 */
#include "assets/UILods.h"

#include "assets/AttachWorld.h"
#include "delivery/StringPool.h"
#include "ui/graphics/Image.h"

using namespace QelEngine::WebGL;
using engine::Ref;

namespace {

class SmallPictures : public test::AttachWorld {
protected:
    SmallPictures() {
        AddAtlas("uis/icons", {"a"});
        AddAtlas("uis/lods/icons", {"a"});
        AddArchive("uis/lods/raw", {{"wide.png", R"({"type":"Engine.Texture","width":1024,"height":1024})"}});
        AddArchive("uis/bag", {{"bag", R"({"name":"bag"})"},
                               {"shop", R"({"name":"shop","components":[{"type":"Test.NameTable"}]})"}});
        AddPack("lods1", {"uis/lods/icons"});
        AddPack("lods2", {"uis/lods/raw"});
        for (const char* name : {"uis/bag", "bag", "shop", "lods1", "lods2"}) Guid(name);
    }
    // The release appends the new pack to its ordinary list, and the entry then moves to the UI
    // packs. It has to be copied before pop_back, which ends the life of the element that
    // packs.back() refers to.
    void AddPack(const std::string& name, const std::vector<std::string>& archives) {
        release.AddPack(name, archives);
        auto& packs = release.configuration.packs;
        release.configuration.uiLodPacks.push_back(packs.back());
        packs.pop_back();
    }
    void Initialize() {
        UILodsSetting setting;
        setting.isUse = true;
        // The bag needs both packs and the shop just the first, so once the bag is asked for, the
        // shop has nothing left to request.
        setting.templates = {{Guid("uis/bag"), Guid("bag"), {Guid("lods1"), Guid("lods2")}},
                             {Guid("uis/bag"), Guid("shop"), {Guid("lods1")}}};
        setting.stealLoadPackage = {"lods1", "unknown", "lods2"};
        UILods::Initialize(setting);
    }
};

TEST_F(SmallPictures, AreThereBeforeTheirScreenOpens) {
    Publish();
    Initialize();
    Withhold();
    auto load = [](const char* name) {
        return TemplatePools::TryGetOrLoad("uis/bag", name, LoadPriority::High, false);
    };
    load("bag");
    Frames(5);
    load("shop");  // its only pack is on its way already
    // True although the server still withholds the pack: the bag's request covers it, and the shop
    // doesn't wait for it a second time. The bag, which asked first, is still incomplete.
    EXPECT_TRUE(UILods::IsTemplateLodLoadComplete("uis/bag", "shop"));
    EXPECT_FALSE(UILods::IsTemplateLodLoadComplete("uis/bag", "bag"));
    server.Release();
    Ref<engine::SceneObject> bag;
    // The template has to come after its small pictures, so the checks below look for them at
    // once, without another frame.
    ASSERT_TRUE(Soon([&] { return bool(bag = load("bag")); }));
    EXPECT_TRUE(UILods::TryGetLodTexture("wide.png"));
    EXPECT_TRUE(UILods::TryGetLodSprite("uis/icons", "a"));
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(UILods::TryGetLodSprite("uis/icons", "b"));
    EXPECT_EQ(UILods::GetTotals().totalTextureCount, 2);
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("uis/lods/raw"));
    EXPECT_EQ(CountCalls("lods1"), 1u);

    // An image shows its small copy until its own is here, whose size it takes then.
    const auto image = Make(R"({"type":"Engine.RectTransform"},{"type":"Engine.UI.Image"},
                               {"type":"QelEngine.WebGL.ImageAttach"})")
                           ->Get<Image>();
    image->Get<ImageAttach>()->LoadNativeSizeSpriteInId(StringPool::LuaStringToId("uis/icons"),
                                                        StringPool::LuaStringToId("a"), {});
    const auto& place = dynamic_cast<engine::RectTransform&>(image->Transform());
    Frame();
    const auto small = UILods::TryGetLodSprite("uis/icons", "a");
    EXPECT_EQ(image->Sprite(), small);
    EXPECT_FALSE(image->IsForceRenderingOff());
    // The width stays at 100 while the small copy is shown. Native size is taken from the image's
    // own sprite, which makes it 32 further down.
    EXPECT_EQ(place.SizeDelta().x, 100);
    server.Release();
    // An answer can lead to further requests, so the server is released before each frame. Thirty
    // frames bound the wait.
    for (int i = 0; i < 30 && image->Sprite() == small; ++i) {
        server.Release();
        Frame();
    }
    // An image without a sprite would pass this check too, hence the next one.
    EXPECT_NE(image->Sprite(), small);
    EXPECT_TRUE(image->Sprite());
    EXPECT_EQ(place.SizeDelta().x, 32);

    UILods::OnGameStop();
    // The variable still refers to the sprite, but a reference to a destroyed asset tests false.
    // Stopping destroys the small pictures even while somebody refers to them.
    EXPECT_FALSE(small);
    EXPECT_FALSE(UILods::TryGetLodTexture("wide.png"));
}

TEST_F(SmallPictures, AMissingPackHoldsNobodyUp) {
    Publish();
    for (const char* pack : {"lods1", "lods2"}) Replace(pack, {.status = 404});
    Initialize();
    EXPECT_TRUE(
        Soon([] { return bool(TemplatePools::TryGetOrLoad("uis/bag", "bag", LoadPriority::Sync, false)); }));
    EXPECT_EQ(UILods::GetTotals().totalTextureCount, 0);
}

// The client stays at an address that only lacks these, and fetches them once.
TEST_F(SmallPictures, ComeFromTheOtherAddressAlone) {
    Publish();
    // Just the main address lacks the pack. The first run is refused there and turns to the other
    // address, which makes two calls; the second run may add none.
    server.On("/main/" + FileOf("lods2"), {.status = 404});
    for (int run = 0; run < 2; ++run) {
        Initialize();
        UILods::StartSteal();
        EXPECT_TRUE(Soon([] { return bool(UILods::TryGetLodTexture("wide.png")); }));
        EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url("/main"));
        // Drops the picture from memory, so the second run can't pass its wait with the first
        // run's copy.
        UILods::OnGameStop();
    }
    EXPECT_EQ(CountCalls("lods2"), 2u);
}

TEST_F(SmallPictures, AreLimitedByTheDevice) {
    Publish();
    Initialize();
    EXPECT_FALSE(UILods::IsNeedLoadTemplateLod("uis/bag", "unknown"));
    EXPECT_TRUE(UILods::IsNeedLoadTemplateLod("uis/bag", "bag"));
    UILods::OnGameStop();
    UILodsSetting setting;
    setting.isUse = true;
    // Loading "lods2" with its 1024 by 1024 picture is enough to reach this limit. The bag then no
    // longer needs its own pack "lods1", which isn't in this steal list.
    setting.lowMemSizeLimit = 4;
    setting.stealLoadPackage = {"lods2"};
    setting.templates = {{Guid("uis/bag"), Guid("bag"), {Guid("lods1")}}};
    UILods::Initialize(setting);
    UILods::StartSteal();
    EXPECT_TRUE(Soon([] { return !UILods::IsNeedLoadTemplateLod("uis/bag", "bag"); }));
}

TEST_F(SmallPictures, ComeInTheBackgroundOneByOne) {
    Publish();
    Initialize();
    Frames(3);
    EXPECT_EQ(CountCalls("lods1"), 0u);
    UILods::StartSteal();
    // The steal list is worked off in order: "lods1", an unknown name that must not stop it, then
    // "lods2". Once the picture from the last one is here, the sprite from the first needs no
    // wait.
    ASSERT_TRUE(Soon([] { return bool(UILods::TryGetLodTexture("wide.png")); }));
    EXPECT_TRUE(UILods::TryGetLodSprite("uis/icons", "a"));
}

TEST_F(SmallPictures, MissingOnesAreReportedToAuthors) {
    Publish();
    Hold("uis/bag");
    Initialize();
    QelEngine::SystemInfos::SetIsDebugMode(true);
    SceneObjects::TryGetOrCreate("uis/bag", "shop", false);
    const auto shop = SceneObjects::TryGetOrCreate("uis/bag", "shop", false);
    ASSERT_TRUE(shop);
    const auto texture = engine::CreateAsset<engine::Texture>();
    auto report = [&](const char* name) {
        // Clearing first makes the result speak for this call alone. The last check relies on it:
        // the same finding is reported just once.
        world.log.clear();
        UILods::OnCollectLoadTexture(*shop, "screens", name, texture);
        return world.Logged("[UILod] 动态加载的LodRawimage漏收集:uis/bag shop screens");
    };
    EXPECT_FALSE(report("small"));
    texture->width = texture->height = 1024;
    EXPECT_TRUE(report("large"));
    EXPECT_FALSE(report("large"));
    QelEngine::SystemInfos::SetIsDebugMode(false);
}

// ---- the smallest -------------------------------------------------------------------------------

class SmallestPictures : public SmallPictures {
protected:
    // An archive "uis\minlods\bag" of these bytes, said to lie at `offset`.
    void Serve(int32_t offset) {
        const int32_t name = Guid("uis\\minlods\\bag");
        content::ByteWriter payload;
        // The table holds a count and, per entry, name, offset and length; the data follows.
        // Offsets count from the end of the table: 0 with length 3 covers "bag", while 1 reaches
        // one byte past it.
        payload.I32(1).I32(name).I32(offset).I32(3).Text("bag");
        release.configuration.uiLodPacks.push_back({"lzmas/minlods", "v", 1, {}});
        Publish();
        const auto bytes = content::WritePack(payload.bytes, content::Storage::Raw);
        pack.assign(bytes.begin(), bytes.end());
        server.On("/main/lzmas/minlods_v", {.body = pack});
        UIMinLodsSetting setting;
        setting.isUse = true;
        UIMinLods::Initialize(setting);
        UIMinLods::StartLoadLzmas();
        EXPECT_TRUE(Soon([] { return UIMinLods::GetLoadState() != UIMinLods::LoadState::Loading; }));
    }

    std::string pack;
};

TEST_F(SmallestPictures, StandForTheirArchives) {
    Serve(0);
    EXPECT_EQ(UIMinLods::GetLoadState(), UIMinLods::LoadState::LoadSucc);
    const auto bytes = UIMinLods::GetArchiveBytes("uis/bag");
    EXPECT_EQ(std::string(bytes.begin(), bytes.end()), "bag");
    EXPECT_TRUE(UIMinLods::GetArchiveBytes("uis/shop").empty());
}

TEST_F(SmallestPictures, ADamagedCopyIsReplaced) {
    // The length is given because of the zero bytes. Without it the string would end at the first
    // of them, after a single byte.
    const std::string damaged = std::string("\x13\0\0\0\0\0\0\0\x07\0\0\0", 12) + "damaged";
    world.folder.Write("persistent/lzmas/minlods_v", damaged);
    Serve(0);
    EXPECT_EQ(UIMinLods::GetLoadState(), UIMinLods::LoadState::LoadSucc);
    EXPECT_EQ(world.folder.Read("persistent/lzmas/minlods_v"), pack);
}

TEST_F(SmallestPictures, ADamagedTableIsDropped) {
    Serve(1);
    EXPECT_EQ(UIMinLods::GetLoadState(), UIMinLods::LoadState::LoadError);
    // The 19 is the payload's length, four numbers of 4 bytes and three letters; the final 1 is
    // the count of entries.
    EXPECT_TRUE(world.Logged("[UIMinLods] UnSerialize，反序列化失败! 12, 19, 个数：1"));
    EXPECT_TRUE(UIMinLods::GetArchiveBytes("uis/bag").empty());
}

}  // namespace
