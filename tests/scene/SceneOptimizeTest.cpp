// Engine scenes that carry a SceneOptimize, by themselves and streamed through the whole client.
#include "scene/SceneOptimize.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "assets/RendererVisibles.h"
#include "content/ArchiveWriter.h"
#include "core/GameLayers.h"
#include "core/SystemInfos.h"
#include "delivery/WebGLBundleCache.h"
#include "engine/AuthoredData.h"
#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "render/RegisterTypes.h"
#include "scene/RegisterTypes.h"
#include "scene/SceneLoads.h"
#include "scene/SceneOptimizeMgr.h"
#include "support/TestClient.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;
using nlohmann::json;

namespace {

// ---- without archives ---------------------------------------------------------------------------

class AuthoredScene : public testing::Test {
protected:
    AuthoredScene() {
        render::RegisterTypes(world.engine.types);
        scene::RegisterTypes(world.engine.types);
        world.engine.layers = {"Default",
                               "Invisible",
                               "Walkable",
                               "ImportantCullingDec2",
                               "ImportantCullingInc1",
                               "ImportantCullingMax"};
        SceneOptimizeMgr::SetCenterPoint(nullptr);  // nobody is there yet
    }
    ~AuthoredScene() override { RendererVisibles::OnGameStop(); }

    static json Thing(const std::string& name, const json& extents, json more = json::object()) {
        const json mesh{{"type", "Engine.Mesh"}, {"bounds", {{"center", {0, 0, 0}}, {"extents", extents}}}};
        const json materials = json::array({{{"type", "Engine.Material"}}});
        more["name"] = name;
        more["components"] = json::array({{{"type", "Engine.MeshRenderer"}, {"sharedMaterials", materials}},
                                          {{"type", "Engine.MeshFilter"}, {"sharedMesh", mesh}}});
        return more;
    }
    void Open(const json& models, const std::string& name = "Main") {
        const json profile{{"type", "Engine.VolumeProfile"}};
        const json optimize{{"type", "QelEngine.WebGL.SceneOptimize"}, {"volumeProfile", profile}};
        main = engine::ReadTree({{"name", name},
                                 {"components", json::array({optimize})},
                                 {"children", json::array({{{"name", "Models"}, {"children", models}}})}},
                                engine::ResolvePackaged, false);
    }
    bool IsShown(const char* path) {
        return !main->FindChild(path)->Get<engine::Renderer>()->forceRenderingOff;
    }
    void GoTo(float x) {
        hero->Transform().SetPosition({x, 0, 0});
        world.Steps(3);
    }

    test::TestEngine world;
    Ref<SceneObject> hero = SceneObject::Create("hero");
    Ref<SceneObject> main;
};

TEST_F(AuthoredScene, ClassesFollowSizeAndLayer) {
    struct Case {
        float squaredSize;
        int32_t layer, lower, type;
    };
    for (const auto& [squaredSize, layer, lower, type] : std::vector<Case>{{0, 0, 0, 0},
                                                                           {99, 0, 1, 0},
                                                                           {100, 0, 0, 1},
                                                                           {899, 0, 0, 2},
                                                                           {900, 0, 1, 2},
                                                                           {39999, 0, 0, 8},
                                                                           {89999, 0, 0, 9},
                                                                           {90000, 0, 1, 10},
                                                                           {900, 3, 0, 1},
                                                                           {90000, 3, 0, 8},
                                                                           {99, 4, 1, 0},
                                                                           {90000, 4, 0, 10},
                                                                           {0, 5, 0, 10}})
        EXPECT_EQ(int32_t(CalcCullingDisType(squaredSize, layer, lower)), type)
            << squaredSize << " " << layer;
}

TEST_F(AuthoredScene, SmallPartsGoOutOfSightBeforeTheWhole) {
    Open({Thing("City", {125, 5, 5}, {{"children", json::array({Thing("Hut", {12.5, 5, 2.5})})}}),
          Thing("Ground", {1, 1, 1}, {{"layer", 2}})});
    SceneOptimizeMgr::SetCenterPoint(&hero->Transform());
    struct Case {
        float x;
        bool city, hut;
    };
    for (const auto& [x, city, hut] : std::vector<Case>{{95, true, true},
                                                        {150, true, false},
                                                        {290, true, false},
                                                        {310, false, false},
                                                        {0, true, true}}) {
        GoTo(x);
        EXPECT_EQ(IsShown("Models/City"), city) << x;
        EXPECT_EQ(IsShown("Models/City/Hut"), hut) << x;
        EXPECT_TRUE(IsShown("Models/Ground")) << x;
        EXPECT_EQ(main->FindChild("Models/City")->layer == GameLayers::Invisible(), !city) << x;
    }
    SceneOptimizeMgr::SetCullDistanceFactor(0.1f);
    GoTo(50);
    EXPECT_FALSE(IsShown("Models/City"));
    SceneOptimizeMgr::DestorySceneData();
    SceneOptimizeMgr::DestorySceneData();
    world.Step();
    EXPECT_TRUE(main->FindChild("Models")->Children().empty());
}

TEST_F(AuthoredScene, TheFirstMainCameraGetsTheProfile) {
    Open(json::array());
    world.Step();
    for (const bool isFirst : {true, false}) {
        const auto eye = SceneObject::Create("eye");
        eye->tag = "MainCamera";
        eye->AddComponent<engine::Camera>();
        world.Step();
        EXPECT_EQ(bool(eye->Get<engine::Volume>()), isFirst);
        engine::DestroyImmediate(eye);
    }
}

TEST_F(AuthoredScene, AnswersWithoutAScene) {
    int answers = 0;
    const auto count = [&](bool success) { answers += success ? 1 : 100; };
    SceneOptimizeMgr::StartLoadEngineMeshs("scenes/a", Callback_bool(count));
    EXPECT_TRUE(world.Logged("[SceneOptimizeMgr] StartLoadEngineMeshs Fail, 未找到SceneOptimize scenes/a"));
    Open(json::array(), "Root");
    EXPECT_TRUE(world.Logged("请将SceneOptimize脚本挂在Main节点上，当前节点名称：Root"));
    main->Get<SceneOptimize>()->StartLoadEngineAssets("scenes/a", count);
    EXPECT_EQ(answers, 101);
}

// ---- streamed -----------------------------------------------------------------------------------

// What the update server has of the scene "hill".
void AddScene(content::Release& release) {
    auto add = [&](const std::string& name, const std::map<std::string, std::string>& assets) {
        content::ArchiveWriter writer(name);
        std::vector<content::Release::Asset> listed;
        for (const auto& [asset, json] : assets) {
            writer.AddAuthored(asset, json);
            listed.push_back({asset, name + "/" + asset});
        }
        release.AddArchive(name, writer.Write(), listed);
    };
    const std::string mesh = R"({"type":"Engine.Mesh"})", texture = R"({"type":"Engine.Texture"})";
    add("scenes/hill/scenemeshs/base", {{"0_1.asset", mesh}, {"0_2.asset", mesh}});
    add("scenes/hill/env", {{"dome", mesh}, {"sky", texture}, {"light", texture}});
    add("scenes/hill/env_lod", {{"sky", texture}, {"light", texture}});
    add("effects/fire", {{"fire.prefab", R"({"name":"fire"})"}});

    auto id = [&](const char* text) { return release.configuration.strings.Id(text); };
    auto object = [](const char* name, const json& components, const json& children = json::array()) {
        return json{{"name", name}, {"components", components}, {"children", children}};
    };
    auto model = [&](const char* name, int x) {
        return object(name, json::array({{{"type", "Engine.Transform"}, {"position", {x, 0, 0}}},
                                         {{"type", "Engine.MeshRenderer"}},
                                         {{"type", "Engine.MeshFilter"}}}));
    };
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
    const json scene = object(
        "Main", json::array({{{"type", "QelEngine.WebGL.MaterialAttach"}}, optimize}),
        json::array({object("Sky", json::array({{{"type", "QelEngine.BackgroundDome"}}})),
                     object("Models", json::array(), json::array({model("Near", 0), model("Far", 500)})),
                     object("Effects", json::array(), json::array({object("Fire", json::array({fire}))}))}));
    add("scenes/hill_main", {{"hill.scene", scene.dump()}});
}

class StreamedScene : public testing::Test {
protected:
    StreamedScene() {
        client.server.addContent = &AddScene;
        client.server.Publish();
        client.StepUntilPlaying();
        client.engine.graphics->environment.lightmaps.resize(1);
    }
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        for (int i = 0; i < 300 && !holds(); ++i) client.Step();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }
    Ref<SceneObject> Find(const char* path) { return client.engine.Find(path); }
    bool HasMesh(const char* path) { return bool(Find(path)->Get<engine::MeshFilter>()->SharedMesh()); }
    bool Burns() { return !Find("Main/Effects/Fire")->Children().empty(); }

    test::TestClient client{""};
};

TEST_F(StreamedScene, FillsByDistanceAndLeavesNothingBehind) {
    const auto hero = SceneObject::Create("hero");
    for (int round = 0; round < 2; ++round) {
        SCOPED_TRACE(round);
        hero->Transform().SetPosition({});
        bool isOpen = false, isComplete = false;
        SceneLoads::LoadScene("scenes/hill_main", "hill", engine::SceneMode::Additive,
                              Callback_bool([&](bool success) { isOpen = success; }));
        ASSERT_TRUE(Soon([&] { return isOpen; }));
        const auto optimize = Find("Main/Models")->GetInParents<ISceneOptimize>();
        optimize->SetCenterPoint(&hero->Transform());
        optimize->StartLoadEngineAssets("scenes/hill_main", [&](bool success) { isComplete = success; });
        ASSERT_TRUE(Soon([&] { return isComplete; }));

        EXPECT_TRUE(Soon([&] { return HasMesh("Main/Models/Near") && Burns(); }));
        EXPECT_FALSE(HasMesh("Main/Models/Far"));
        EXPECT_TRUE(client.engine.graphics->environment.lightmaps[0].color);
        EXPECT_TRUE(Find("Main/Sky")->Get<QelEngine::BackgroundDome>()->texture);

        hero->Transform().SetPosition({500, 0, 0});
        EXPECT_TRUE(Soon([&] { return HasMesh("Main/Models/Far") && !Burns(); }));
        EXPECT_TRUE(Find("Main/Models/Near")->Get<engine::Renderer>()->forceRenderingOff);

        SceneOptimizeMgr::UnloadSceneAsync("hill");
        client.Steps(3);
        EXPECT_FALSE(Find("Main/Models"));
        EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("scenes/hill_main"));
    }
    EXPECT_FALSE(client.Logged("[error]"));
}

}  // namespace
