// An engine scene out of an archive, streamed through the whole client.
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "delivery/WebGLBundleCache.h"
#include "engine/Graphics.h"
#include "engine/SceneEnvironment.h"
#include "root/GameRoot.h"
#include "scene/SceneLoads.h"
#include "scene/SceneOptimize.h"
#include "scene/SceneOptimizeMgr.h"
#include "support/AuthoredArchive.h"
#include "support/ScriptState.h"
#include "support/TestClient.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;
using nlohmann::json;

namespace {

// What the update server has of the scene "hill".
void AddScene(content::Release& release) {
    const auto add = [&](const std::string& name, const std::vector<test::Authored>& assets) {
        test::AddAuthoredArchive(release, name, assets);
    };
    // The "env" and "env_lod" archives hold assets of the same names; the scene below refers to
    // both, once plainly and once in its Lod fields.
    const std::string mesh = R"({"type":"Engine.Mesh"})", texture = R"({"type":"Engine.Texture"})";
    add("scenes/hill/scenemeshs/base", {{"0_1.asset", mesh}, {"0_2.asset", mesh}});
    add("scenes/hill/env", {{"dome", mesh}, {"sky", texture}, {"light", texture}});
    add("scenes/hill/env_lod", {{"sky", texture}, {"light", texture}});
    add("effects/fire", {{"fire.prefab", R"({"name":"fire"})"}});

    // The scene names its assets by ids from the string table of this same release, so the ids
    // have to be taken from the configuration that gets published.
    auto id = [&](const char* text) { return release.configuration.strings.Id(text); };
    auto object = [](const char* name, const json& components, const json& children = json::array()) {
        return json{{"name", name}, {"components", components}, {"children", children}};
    };
    // The mesh filter comes without a mesh. A model that has one later can only have got it by
    // streaming, which is what HasMesh relies on.
    auto model = [&](const char* name, int x) {
        return object(name, json::array({{{"type", "Engine.Transform"}, {"position", {x, 0, 0}}},
                                         {{"type", "Engine.MeshRenderer"}},
                                         {{"type", "Engine.MeshFilter"}}}));
    };
    // Fire is an object without children that merely names an archive and an asset; once the
    // effect is loaded it hangs below as a child, which is what Burns looks for.
    const json fire{{"type", "Game.SceneObjectAttach"},
                    {"bundleNameStrId", id("effects/fire")},
                    {"assetNameStrId", id("fire")}};
    const json optimize{{"type", "QelEngine.WebGL.SceneOptimize"},
                        {"cullingDisTypes", {0, 0, 0, 0}},
                        {"effectCullingDisTypes", {0}},
                        {"meshSizeTypes", {0, 0}},
                        {"meshIds", {1, 2}},
                        {"materialIds", {0, 0}},
                        {"lightmapGuidStrIds", {id("scenes/hill/env/light")}},
                        {"lightmapGuidStrIdsLod", {id("scenes/hill/env_lod/light")}},
                        {"skyboxData",
                         {{"backgroundDome", "Sky"},
                          {"meshGuidStrId", id("scenes/hill/env/dome")},
                          {"textureGuidStrId", id("scenes/hill/env/sky")},
                          {"textureGuidStrIdLod", id("scenes/hill/env_lod/sky")}}}};
    // The optimizer sits on the root, above the models and effects that it fills. Near is at the
    // origin and Far 500 away from it, so a viewer can be close to one of them at a time.
    const json scene = object(
        "Main",
        json::array({{{"type", "Engine.SceneEnvironment"}, {"lightmapCount", 1}, {"fog", true}},
                     {{"type", "QelEngine.WebGL.MaterialAttach"}},
                     optimize}),
        json::array({object("Sky", json::array({{{"type", "QelEngine.BackgroundDome"}}})),
                     object("Models", json::array(), json::array({model("Near", 0), model("Far", 500)})),
                     object("Effects", json::array(), json::array({object("Fire", json::array({fire}))}))}));
    add("scenes/hill_main", {{"hill.scene", scene.dump()}});
}

class StreamedScene : public testing::Test {
protected:
    // The content has to be set before Publish, or the server wouldn't offer it. The log is
    // emptied once the client is playing, so that the later search for "[error]" sees nothing of
    // the start.
    StreamedScene() {
        client.server.addContent = &AddScene;
        client.server.Publish();
        client.StepUntilPlaying();
        client.log.clear();
    }
    // Asks before each step and once more after the last, so a condition that already holds costs
    // no step. After 300 steps it gives up, and a load that hangs fails the test instead of
    // blocking it.
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        for (int i = 0; i < 300 && !holds(); ++i) client.Step();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }
    Ref<SceneObject> Find(const char* path) { return client.engine.Find(path); }
    // A failed ASSERT leaves only this function; the calling test goes on.
    void Open() {
        bool isOpen = false;
        SceneLoads::LoadScene("scenes/hill_main", "hill", engine::SceneMode::Additive,
                              Callback_bool([&](bool success) { isOpen = success; }));
        ASSERT_TRUE(Soon([&] { return isOpen; }));
    }
    // This and Burns need the object to exist, so they are asked only while the scene is open.
    bool HasMesh(const char* path) { return bool(Find(path)->Get<engine::MeshFilter>()->SharedMesh()); }
    bool Burns() { return !Find("Main/Effects/Fire")->Children().empty(); }

    test::TestClient client{""};
};

TEST_F(StreamedScene, FillsByDistanceAndLeavesNothingBehind) {
    // Belongs to no streamed scene and so outlives the unloading. The second round repeats
    // everything, which would fail if the first had left something that hinders a new load.
    const auto hero = SceneObject::Create("hero");
    for (int round = 0; round < 2; ++round) {
        SCOPED_TRACE(round);
        // The round before ended with the hero at 500.
        hero->Transform().SetPosition({});
        bool isComplete = false;
        Open();
        const auto optimize = Find("Main/Models")->GetInParents<ISceneOptimize>();
        // The centre is set before loading starts, as the distance to it decides what gets filled.
        optimize->SetCenterPoint(&hero->Transform());
        optimize->StartLoadEngineAssets("scenes/hill_main", [&](bool success) { isComplete = success; });
        ASSERT_TRUE(Soon([&] { return isComplete; }));

        EXPECT_TRUE(Soon([&] { return HasMesh("Main/Models/Near") && Burns(); }));
        EXPECT_FALSE(HasMesh("Main/Models/Far"));
        EXPECT_TRUE(client.engine.graphics->environment.lightmaps[0].color);
        EXPECT_TRUE(Find("Main/Sky")->Get<QelEngine::BackgroundDome>()->texture);

        // Now Far is near and Fire is 500 away, so the effect has to go again. Near is switched
        // off through its renderer; whether it keeps its mesh isn't asked.
        hero->Transform().SetPosition({500, 0, 0});
        EXPECT_TRUE(Soon([&] { return HasMesh("Main/Models/Far") && !Burns(); }));
        EXPECT_TRUE(Find("Main/Models/Near")->Get<engine::Renderer>()->forceRenderingOff);

        // The unloading takes a few steps. After them the objects, the archive in the cache and
        // the lightmaps all have to be gone.
        SceneOptimizeMgr::UnloadSceneAsync("hill");
        client.Steps(3);
        EXPECT_FALSE(Find("Main/Models"));
        EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("scenes/hill_main"));
        EXPECT_TRUE(client.engine.graphics->environment.lightmaps.empty());
    }
    EXPECT_FALSE(client.Logged("[error]")) << testing::PrintToString(client.log);
}

// Beside a scene with a sky, a fog and lightmaps of its own.
TEST_F(StreamedScene, GivesBackWhatItCovers) {
    // These are the values to be restored at the end: no fog, a density of 7 and three lightmaps.
    auto& environment = client.engine.graphics->environment;
    environment.lightmaps.resize(3);
    environment.fogDensity = 7;
    const auto dome = SceneObject::Create("dome")->AddComponent<QelEngine::BackgroundDome>();
    const auto sky = [] { return QelEngine::Features::Instance().GetOVerrideSkybox().Get(); };
    Open();
    EXPECT_TRUE(environment.fog);
    EXPECT_EQ(environment.lightmaps.size(), 1u);
    EXPECT_EQ(sky(), Find("Main/Sky")->Get<QelEngine::BackgroundDome>().Get());

    // A newer environment covers that of the hill, and its own defaults apply, without fog.
    const auto above = SceneObject::Create("above")->AddComponent<engine::SceneEnvironment>();
    EXPECT_FALSE(environment.fog);
    // The hill is unloaded from beneath the environment above it. Nothing of the first values may
    // show yet; they return when the upper one is destroyed, and the hill's must not come up in
    // between.
    SceneOptimizeMgr::UnloadSceneAsync("hill");
    client.Step();
    EXPECT_TRUE(environment.lightmaps.empty());
    engine::DestroyImmediate(above);
    EXPECT_EQ(std::tuple(environment.fog, environment.fogDensity, environment.lightmaps.size()),
              std::tuple(false, 7.0f, 3u));
    EXPECT_EQ(sky(), dome.Get());
}

TEST_F(StreamedScene, ScriptsHaveItsContentLoaded) {
    const auto eval = [&](const std::string& code) {
        return test::Eval(GameRoot::Instance->State()->L, code);
    };
    // Each answer is appended to a global, so the text shows both how many callbacks came and what
    // they were told.
    const std::string load =
        "SceneOptimizeMgr.StartLoadEngineMeshs('scenes/hill_main', function(ok) answers = answers .. "
        "tostring(ok) end) ";
    eval("answers = ''");
    // No centre point is set in this test; the main camera stands at the origin instead, right
    // where Near is.
    const auto eye = SceneObject::Create("eye");
    eye->tag = "MainCamera";
    eye->AddComponent<engine::Camera>();
    Open();
    // An open scene streams nothing by itself: ten steps change nothing until a script asks for
    // the meshes.
    client.Steps(10);
    EXPECT_FALSE(HasMesh("Main/Models/Near"));
    // Two requests made before the content is there are both answered later, neither at once nor
    // merged into one. When everything is loaded, a third is answered within the call itself.
    EXPECT_EQ(eval(load + load + "return answers"), "");
    EXPECT_TRUE(Soon([&] { return eval("return answers") == "truetrue"; }));
    EXPECT_EQ(eval(load + "return answers"), "truetruetrue");
    EXPECT_TRUE(Soon([&] { return HasMesh("Main/Models/Near"); }));

    SceneOptimizeMgr::UnloadSceneAsync("hill");
    client.Steps(3);
    Open();
    // A request cut off by the unloading still gets its answer, and it is true, so a script
    // waiting for it isn't left hanging.
    eval("answers = '' " + load);
    SceneOptimizeMgr::UnloadSceneAsync("hill");  // before it is there
    client.Step();
    EXPECT_EQ(eval("return answers"), "true");
    EXPECT_FALSE(client.Logged("[error]")) << testing::PrintToString(client.log);
}

}  // namespace
