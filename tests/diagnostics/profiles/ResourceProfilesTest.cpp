// What comes into memory, by which ways, and where the player was meanwhile.
#include <gmock/gmock.h>

#include "core/WebGLGameEngineEvent.h"
#include "delivery/WebGLUpdateUrl.h"
#include "diagnostics/profiles/Profiles.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"
#include "support/ProfileWorld.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;

namespace {

class ResourceProfiles : public test::ProfileWorld {
protected:
    ResourceProfiles() {
        diagnostics::ConnectProfiles();
        Registry::OpenProfile();
    }
    // Undoes the Init of the download test, whose static address would otherwise reach into the
    // next test.
    ~ResourceProfiles() override { WebGLUpdateUrl::OnGameStop(); }

    // The lines below the header.
    std::string Table(Kind kind, const std::string& file) {
        // These profiles report within Stop, so no frame is needed before reading the file. If the
        // text had no newline, npos + 1 would wrap to 0 and the whole text would be returned.
        Stop(kind);
        const std::string& text = host->files["hero_" + file];
        return text.substr(text.find('\n') + 1);
    }
};

// What is cached before the start gets no row, even if it is used or unloaded later. "uis/bag"
// stays for 2 s and then for 1 s, which averages 1.5; the 5 s between don't count. Its size
// remains that of the first caching, 1536 bytes or 1.5 kB.
TEST_F(ResourceProfiles, ArchivesAreTimedOverAllTheirStays) {
    constexpr Kind kind = Kind::WebGLABProfile;
    ABHooks::OnCacheAssetBundle("early", 1);
    EXPECT_EQ(Section(kind), "\n【Res-AssetBundle】\n待完善\n");
    EXPECT_EQ(host->files["hero_ab.csv"], "Name, LoadCount, UseCount, Mem(kb), ExistTime(s), Active\n");

    Start(kind);
    ABHooks::OnCacheAssetBundle("uis/bag", 1536);
    ABHooks::OnUseBundle("uis/bag");
    ABHooks::OnUseBundle("early");
    Frame(2);
    ABHooks::OnUnloadAssetBundle("uis/bag");
    ABHooks::OnUnloadAssetBundle("early");
    Frame(5);
    ABHooks::OnCacheAssetBundle("uis/bag", 9999);
    Frame(1);
    EXPECT_EQ(Table(kind, "ab.csv"), "uis/bag, 2, 1, 1.5, 1.5, True\n");
    ABHooks::OnUseBundle("uis/bag");  // nobody collects
    // A new start continues the old table: the row of "uis/bag" is still there, and its use count
    // is still 1 because the use between stop and start was ignored.
    Start(kind);
    ABHooks::OnCacheAssetBundle("later", 0);
    EXPECT_EQ(Table(kind, "ab.csv"), "uis/bag, 2, 1, 1.5, 1.5, True\nlater, 1, 0, 0.0, 0.0, True\n");
    EXPECT_THAT(answers, ElementsAre(true, true, true));
}

// The first load fixes the description, so "barrel" remains a mesh of 2.0 kB after a texture was
// loaded under its name. Its triangles come from the first index count alone, 300 / 3 = 100. Two
// stays of 4 s and 2 s average 3.0. Kinds without a format or triangles show a dash.
TEST_F(ResourceProfiles, AssetsAreDescribedByTheirKind) {
    constexpr Kind kind = Kind::WebGLAssetProfile;
    const auto mesh = engine::CreateAsset<engine::Mesh>();
    mesh->indexCounts = {300, 90};
    const auto texture = engine::CreateAsset<engine::RenderTexture>();
    texture->format = engine::TextureFormat::ASTC_6x6;
    Start(kind);
    AssetHooks::OnLoadAsset("props", "barrel", mesh, 2048);
    AssetHooks::OnLoadAsset("skins", "red", texture, 512);
    AssetHooks::OnLoadAsset("props", "data", engine::CreateAsset<engine::Material>(), 7);
    Frame(4);
    AssetHooks::OnUnloadAsset("props", "barrel");
    Frame(1);
    AssetHooks::OnLoadAsset("props", "barrel", texture, 1);
    AssetHooks::OnUseAsset("props", "barrel");
    AssetHooks::OnUseAsset("props", "unknown");
    Frame(2);
    AssetHooks::OnUnloadAsset("props", "barrel");
    // An asset is known by its archive and name together, so this must not touch the "barrel" in
    // "props".
    AssetHooks::OnUnloadAsset("unknown", "barrel");
    EXPECT_EQ(Table(kind, "asset.csv"),
              "barrel, props, 2.0, -, 100, 2, 3.0, 1, False\n"
              "data, props, -, -, -, 1, 7.0, 0, True\n"
              "red, skins, 0.5, ASTC_6x6, -, 1, 7.0, 0, True\n");
}

// While a download runs, a second start under its name changes nothing, and neither does a second
// completion. Names under the base address are shortened, those of another server stay whole.
// Downloads not yet complete are listed with zeros.
TEST_F(ResourceProfiles, DownloadsAndEventsMakeOneTimeline) {
    constexpr Kind kind = Kind::WebGLDownloadProfile;
    WebGLUpdateUrl::Init("http://cdn/main", "", {});
    WebGLGameEngineEvent::roleLevel = 35;
    Frame(0.983333f);  // to the third second
    Start(kind);
    DownloadHooks::OnDownloadStart("actors/hero", 3, LoadPriority::High);
    Frame(1);
    DownloadHooks::OnDownloadStart("actors/hero", 9, LoadPriority::Low);
    DownloadHooks::OnDownloadComplete("actors/hero", 1024);
    DownloadHooks::OnDownloadComplete("actors/hero", 1);
    // Files read from the device are no downloads and get no row.
    for (const char* here : {"file:///data/a", "jar:file:///data/a"}) {
        DownloadHooks::OnDownloadStart(here, 0, LoadPriority::High);
        DownloadHooks::OnDownloadComplete(here, 1);
    }
    DownloadHooks::OnDownloadStart("http://cdn/main/lzmas/a", 0, LoadPriority::High);
    // An archive of this folder is listed when it is unpacked, not when its download starts. The
    // first name loses its numeric ending and becomes "lzmas/a", so the second adds no row; the
    // third keeps its ending.
    for (const char* pack : {"lzmas/a_0000000000000042", "lzmas/a", "lzmas/b_9999999999999999"})
        DownloadHooks::OnUnCompressLzma(pack, "any", 512);
    Registry::OnRoleLevelUp(35);
    Frame(1);
    // The level was already reported, so no second event appears at 4.000.
    Registry::OnRoleLevelUp(35);
    DownloadHooks::OnDownloadStart("http://cdn/main/voice/1", 0, LoadPriority::Normal);
    DownloadHooks::OnDownloadStart("http://other/voice/1", 0, LoadPriority::Normal);
    EXPECT_EQ(Table(kind, "download.csv"),
              "0, actors/hero, 2.000, 1.000, 3, 1.0, High, Lv.35, 2\n"
              "1, lzmas/a, 3.000, -, -, 0.5, -, Lv.35, -\n"
              "2, lzmas/b_9999999999999999, 3.000, -, -, 0.5, -, Lv.35, -\n"
              "3, 【Event】OnRoleLevelUp 35, 3.000, -, -, -, -, Lv.35, -\n"
              "4, voice/1, 4.000, 0.000, 0, 0.0, Normal, Lv.35, 0\n"
              "5, http://other/voice/1, 4.000, 0.000, 0, 0.0, Normal, Lv.35, 0\n");
}

// A priority may change until the load is complete: Low becomes UISprite, but Sync comes too late.
// Loading the same asset again adds no row, and neither does completing one that never started.
TEST_F(ResourceProfiles, LoadsKeepThePriorityThatTheyHadAtTheEnd) {
    constexpr Kind kind = Kind::WebGLLoadProfile;
    WebGLGameEngineEvent::roleLevel = 1;
    Frame(0.983333f);
    Start(kind);
    LoadHooks::OnLoadStart("uis", "bag", LoadPriority::Low, true);
    LoadHooks::ChangeLoadPriority("uis", "bag", LoadPriority::UISprite);
    LoadHooks::OnLoadComplete("uis", "bag", 4, 2);
    LoadHooks::ChangeLoadPriority("uis", "bag", LoadPriority::Sync);
    LoadHooks::OnLoadStart("uis", "bag", LoadPriority::Sync, false);
    LoadHooks::OnLoadComplete("uis", "bag", 8, 8);
    LoadHooks::OnLoadComplete("uis", "unknown", 8, 8);
    Registry::OnOtherEvent("a");
    EXPECT_EQ(Table(kind, "load.csv"),
              "0, bag, uis, 2.000, 4, 2, True, UISprite, Lv.1, 2\n"
              "1, 【Event】a, -, 2.000, -, -, -, -, Lv.1, -\n");
}

TEST_F(ResourceProfiles, ASceneKeepsTheBestOfItsVisits) {
    constexpr Kind kind = Kind::WebGLSceneProfile;
    // The 3 s between begin and end are loading time, which the figures of the scene leave out.
    auto visit = [&](const char* scene, int frames, float seconds) {
        Registry::OnLoadSceneBegin(scene);
        Frame(3);
        Registry::OnLoadSceneEnd(scene);
        while (frames--) Frame(seconds);
    };
    // The first visit to "valley" has 202 frames in 3.4 s, or 59.4 a second, with the two of 0.1 s
    // as its 1% low. The second visit reaches only 10, so the first one's rates stay, while the
    // times add up: 3.4 + 9 = 12.4, written as 12. "town" has too few frames for a 1% low.
    Start(kind);
    visit("valley", 200, 0.016f);
    Frame(0.1f);
    Frame(0.1f);
    // A record without draw calls doesn't count for their average: 10 and 21 give 15.5, written as
    // 15. Triangles are written in thousands.
    SceneHooks::RecordGLRenderInfo(0, 999);
    SceneHooks::RecordGLRenderInfo(10, 2000);
    SceneHooks::RecordGLRenderInfo(21, 4000);
    visit("town", 50, 0.02f);
    visit("valley", 90, 0.1f);
    visit("cave", 1, 1);  // not yet left
    EXPECT_EQ(Table(kind, "scene.csv"),
              "valley,2,12,59.4,10.0,15,21,2,4\n"
              "town,1,1,50.0,0.0,0,0,0,0\n");
    EXPECT_EQ(Section(kind), "\n【Scene】\n待完善\n");
}

// Opening "Bag" again while it is open neither counts nor brings it to the top, so 9 and 8 go to
// "Shop", and 5 goes to "Bag" only after "Shop" has closed. Times add up over the openings and
// lose their fraction: 2.5 + 2 = 4.5 becomes 4. "Map" is still open and has no row.
TEST_F(ResourceProfiles, TheViewOpenedLastHasTheDrawCalls) {
    constexpr Kind kind = Kind::WebGLUIProfile;
    Start(kind);
    UIHooks::RecordGLRenderInfo(99);
    for (const char* event : {"OpenView Bag", "OpenView Shop", "OpenView Bag", "CloseView Mail", "Other"})
        Registry::OnOtherEvent(event);
    UIHooks::RecordGLRenderInfo(9);
    UIHooks::RecordGLRenderInfo(8);
    Frame(2.5f);
    Registry::OnOtherEvent("CloseView Shop");
    UIHooks::RecordGLRenderInfo(5);
    Frame(1);
    Registry::OnOtherEvent("CloseView Bag");
    Registry::OnOtherEvent("OpenView Shop");
    Frame(2);
    Registry::OnOtherEvent("CloseView Shop");
    Registry::OnOtherEvent("OpenView Map");
    EXPECT_EQ(Table(kind, "ui.csv"), "Shop,2,4,9\nBag,1,3,5\n");
}

}  // namespace
