// From a folder of sources to what a client gets from the server.
#include "content/SourceFolder.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "assets/MaterialTables.h"
#include "content/ContentServer.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "engine/Http.h"
#include "engine/Renderer.h"
#include "support/Packs.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;

namespace {

// The delivery parts belong to the whole process, not to one test. The destructor therefore stops
// them, in the reverse order of their start, so that nothing carries over into the next test. The
// manifest has no stop call here and is cleared at the start instead.
class SourceFolder : public testing::Test {
protected:
    SourceFolder() {
        WebGLSharedBuffers::Initialize();
        WebGLBundleCache::Initialize();
        WebGLLzmaBundles::Initialize();
        WebGLAssetBundleManifest::Clear();
    }
    ~SourceFolder() override {
        WebGLLzmaBundles::OnGameStop();
        WebGLBundleCache::OnGameStop();
        WebGLSharedBuffers::OnGameStop();
    }

    // Steps the world until the transfer is done, at most 100 frames, so a stuck transfer cannot
    // hang the test. Any response that is not Ok comes back as the text "failed", which tests
    // compare directly.
    std::string Get(const std::string& url) {
        auto transfer = world.engine.http->Get(url, 5);
        for (int frame = 0; frame < 100 && !transfer->IsDone(); ++frame) world.Step();
        return transfer->Response().Ok() ? transfer->Response().Text() : "failed";
    }

    test::TestEngine world;
};

TEST_F(SourceFolder, IsServedAsARelease) {
    world.folder.Write("in/scripts/login/lib/Startup.lua", "return 1");
    // Both sortingOrder values are references, one to a text by guid, the other to a material by
    // name. The release must turn them into numbers, which are checked below on the loaded
    // renderers.
    world.folder.Write("in/packs/initres/misc/bundle/setting.asset.json", R"({"name": "Hero", "components": [
        {"type": "Engine.MeshRenderer", "sortingOrder": {"guid": "texts/hello.txt"}},
        {"type": "Engine.MeshRenderer", "sortingOrder": {"materialName": "glass"}}]})");
    // A shader may be a bare name or an object with defaults. Lit comes second, so it is read back
    // below at index 1.
    world.folder.Write("in/materials.json", R"({"shaders": [
        "Plain", {"name": "Lit", "defaults": {"_Gray": 0.5, "_Clip": [1, 2, 3, 4]}}], "materials": {
        "glass": {"shader": "Lit", "textures": {"_Main": "texts/hello.txt"}},
        "steel": {"shader": "Lit", "textures": {}}}})");
    world.folder.Write("in/archives/texts/hello.txt", "hello");
    content::Release release("v1");
    content::AddFolder(release, world.folder.path / "in");
    release.WriteTo(world.folder.path / "out");

    content::ContentServer server(world.folder.path / "out", world.folder.path / "reports", 0);
    const auto answer = nlohmann::json::parse(Get(server.Url() + "/query?channel=x"));
    EXPECT_EQ(answer["version_info"]["assets_info"]["version"], "v1_");
    const std::string updateUrl = answer["param_list"]["update_url"];
    auto fetch = [&](const std::string& name) {
        return test::Downloaded(test::BytesOf(Get(updateUrl + "/" + name)));
    };
    ASSERT_TRUE(WebGLInitCfgLzmaBundle::ReadLzma("", "", fetch("lzmas/initcfg_brotli_v1"), ""));
    ASSERT_TRUE(WebGLLzmaBundles::ReadLzmaAndLoadAB("", "", fetch("lzmas/initres_brotli_v1"), ""));
    auto setting =
        WebGLBundleCache::PeekAssetBundle("misc/bundle")->Load<engine::SceneObject>("setting.asset");
    ASSERT_TRUE(setting);
    EXPECT_EQ(setting->Name(), "Hero");
    const auto numbers = setting->GetInChildren<engine::Renderer>(true);
    ASSERT_EQ(numbers.size(), 2u);
    // The number must equal the id that the release itself gives to the same text. For glass, the
    // first of two materials, it is 1.
    EXPECT_EQ(numbers[0]->sortingOrder, release.configuration.strings.Id("texts/hello.txt"));
    EXPECT_EQ(numbers[1]->sortingOrder, 1);

    MaterialTables tables;
    // Writing and reading back tests the byte form and not just the tables in memory.
    const content::Bytes written = release.configuration.materials.Write();
    ASSERT_TRUE(tables.Read(base::ByteReader(written)));
    const auto material = engine::CreateAsset<engine::Material>();
    tables.ApplyDefaults(tables.Shaders().at(1), *material);
    // 0.5 has an exact binary form, so plain equality is enough.
    EXPECT_EQ(material->floats["_Gray"], 0.5);
    EXPECT_EQ(material->vectors["_Clip"], (engine::Vector4{1, 2, 3, 4}));

    std::string scripts;
    // The first ten characters of a pack's name are cut off and its asset count is added:
    // login_brotli:1 is the pack with Startup.lua. Groups without scripts must still be listed,
    // with 0, and their order counts too.
    for (const auto& pack : WebGLAssetBundleManifest::LuaAbList())
        scripts += pack.name.substr(10) + ":" + std::to_string(pack.assetCount) + " ";
    EXPECT_EQ(scripts, "login_brotli:1 xinshou_brotli:0 misc_brotli:0 gamecfg_brotli:0 game_brotli:0 ");
    EXPECT_TRUE(WebGLAssetBundleManifest::IsExists("texts"));

    for (const char* none : {"/none", "/lzmas", "/"}) EXPECT_EQ(Get(server.Url() + none), "failed") << none;
}

TEST_F(SourceFolder, SaysWhichFileIsWrong) {
    content::Release empty("v1");
    EXPECT_THROW(content::AddFolder(empty, world.folder.path / "none"), std::runtime_error);
    // Builds a folder with one faulty file and returns the message of the exception. Folders are
    // named by the length of the text, here 1, 40, 15 and 2, so a new case needs another length or
    // it will find the files of an earlier one.
    auto problem = [&](const std::string& file, const std::string& text) {
        const std::string folder = "bad" + std::to_string(text.size());
        world.folder.Write(folder + "/scripts/game/a/main.lua", "");
        world.folder.Write(folder + "/" + file, text);
        content::Release release("v1");
        try {
            content::AddFolder(release, world.folder.path / folder);
        } catch (const std::exception& e) {
            return std::string(e.what());
        }
        // Reached when nothing was thrown. None of the expected messages is in this text, so the
        // check fails.
        return std::string("none");
    };
    EXPECT_NE(problem("archives/a/hero.json", "{").find("hero.json is no valid JSON"), std::string::npos);
    EXPECT_NE(problem("archives/a/hero.json", R"({"materialId": {"materialName": "none"}})")
                  .find("unknown material"),
              std::string::npos);
    EXPECT_NE(problem("materials.json", R"({"shaders": []})").find("materials.json"), std::string::npos);
    // Main.lua in b clashes with the empty main.lua in a, though folder and letter case differ.
    EXPECT_NE(problem("scripts/game/b/Main.lua", "--").find("another script"), std::string::npos);
    // This folder holds sources but no written release, so the server must refuse to start.
    EXPECT_THROW(content::ContentServer(world.folder.path, world.folder.path / "reports", 0),
                 std::runtime_error);
}

}  // namespace
