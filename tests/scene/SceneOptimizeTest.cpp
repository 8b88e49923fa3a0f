/*
 * Builds small scenes from JSON, with a SceneOptimize on the root and the models below it, and
 * watches what SceneOptimizeMgr does with them. A hero moves along the x axis as the centre, and
 * the models are hidden or shown by their size, their layer and the distance to him. Other tests
 * check the volume profile given to a camera, the light direction for the hero's shadow, and the
 * answers to load requests with and without a scene. The manager is static, so the fixture resets
 * its centre before each test.
 */
#include "scene/SceneOptimize.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "assets/RendererVisibles.h"
#include "core/GameLayers.h"
#include "core/SystemInfos.h"
#include "engine/AuthoredData.h"
#include "engine/Camera.h"
#include "engine/Light.h"
#include "render/RegisterTypes.h"
#include "render/ShadowProjector.h"
#include "scene/RegisterTypes.h"
#include "scene/SceneOptimizeMgr.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;
using nlohmann::json;

namespace {

class AuthoredScene : public testing::Test {
protected:
    AuthoredScene() {
        QelEngine::SystemInfos::s_isAssetBundle = false;
        render::RegisterTypes(world.engine.types);
        scene::RegisterTypes(world.engine.types);
        // The position in this list is the layer's number, which the tests use directly: 2 is
        // Walkable, 3 to 5 are the ones that shift or fix the culling class.
        world.engine.layers = {"Default",
                               "Invisible",
                               "Walkable",
                               "ImportantCullingDec2",
                               "ImportantCullingInc1",
                               "ImportantCullingMax"};
        // Static state: an earlier test may have left it at the transform of its own hero, who is
        // gone by now.
        SceneOptimizeMgr::SetCenterPoint(nullptr);  // nobody is there yet
    }
    ~AuthoredScene() override { RendererVisibles::OnGameStop(); }

    // The caller's extra keys, such as children or layer, are kept, while name and components are
    // overwritten. Extents are half sizes, so 125 makes a box 250 wide.
    static json Thing(const std::string& name, const json& extents, json more = json::object()) {
        const json mesh{{"type", "Engine.Mesh"}, {"bounds", {{"center", {0, 0, 0}}, {"extents", extents}}}};
        // The array is spelled out, since nested braces around a single object can be read as the
        // object itself.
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
        // The hero stays on the x axis and the models are at the origin, so x is also the
        // distance. The steps give the culling time to follow.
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
    // Squared sizes are compared, so 900 stands for a size of 30. In layer 0, 899 gives type 2,
    // and 900 gives 2 as well when lower is 1. In layer 3, 900 falls to 1 and 90000 to 8. The type
    // stays within 0 and 10: 99 with lower 1 gives 0, 90000 in layer 4 gives 10, and layer 5 gives
    // 10 even for size 0.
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
    // The hut disappears somewhere between 95 and 150, the city between 290 and 310. The last row
    // returns to 0 to show that hiding is undone, and the ground in layer 2 is never hidden.
    for (const auto& [x, city, hut] : std::vector<Case>{{95, true, true},
                                                        {150, true, false},
                                                        {290, true, false},
                                                        {310, false, false},
                                                        {0, true, true}}) {
        GoTo(x);
        EXPECT_EQ(IsShown("Models/City"), city) << x;
        EXPECT_EQ(IsShown("Models/City/Hut"), hut) << x;
        EXPECT_TRUE(IsShown("Models/Ground")) << x;
        // Hiding also moves the city to the invisible layer; when it is shown again it must not be
        // left there.
        EXPECT_EQ(main->FindChild("Models/City")->layer == GameLayers::Invisible(), !city) << x;
    }
    // A tenth of the city's limit of about 300 is about 30, so it is already hidden at 50.
    SceneOptimizeMgr::SetCullDistanceFactor(0.1f);
    GoTo(50);
    EXPECT_FALSE(IsShown("Models/City"));
    SceneOptimizeMgr::DestorySceneData();
    // The second call finds the scene data gone and has to do nothing. The step after it lets the
    // destruction take effect; the node "Models" itself stays.
    SceneOptimizeMgr::DestorySceneData();
    world.Step();
    EXPECT_TRUE(main->FindChild("Models")->Children().empty());
}

TEST_F(AuthoredScene, TheFirstMainCameraGetsTheProfile) {
    Open(json::array());
    world.Step();
    // The profile is handed out once. The second camera gets none, even though the first has been
    // destroyed by then.
    for (const bool isFirst : {true, false}) {
        const auto eye = SceneObject::Create("eye");
        eye->tag = "MainCamera";
        eye->AddComponent<engine::Camera>();
        world.Step();
        EXPECT_EQ(bool(eye->Get<engine::Volume>()), isFirst);
        engine::DestroyImmediate(eye);
    }
}

TEST_F(AuthoredScene, ItsLightCastsTheHerosShadow) {
    Open(json::array());
    SceneObject::Create("Hero light", main)->AddComponent<engine::Light>();
    main->Get<SceneOptimize>()->shadowLightRotation = {90, 0, 0};  // down
    const auto shadow = SceneObject::Create("shadow")->AddComponent<QelEngine::ShadowProjector>();
    shadow->SetTarget(&hero->Transform());
    shadow->offset = -3;
    world.Step();
    // The light points straight down, (0, -1, 0), and an offset of -3 along it puts the projector
    // 3 above the hero at the origin.
    EXPECT_NEAR(shadow->Transform().Position().y, 3, 0.001f);
}

TEST_F(AuthoredScene, AnswersWithoutAScene) {
    int answers = 0;
    // Counts successes as 1 and failures as 100, so the 101 below means exactly one of each.
    const auto count = [&](bool success) { answers += success ? 1 : 100; };
    SceneOptimizeMgr::StartLoadEngineMeshs("scenes/a", Callback_bool(count));
    EXPECT_TRUE(world.Logged("[SceneOptimizeMgr] StartLoadEngineMeshs Fail, 未找到SceneOptimize scenes/a"));
    // The wrong root name is only reported: the component still works and answers the request that
    // follows.
    Open(json::array(), "Root");
    EXPECT_TRUE(world.Logged("请将SceneOptimize脚本挂在Main节点上，当前节点名称：Root"));
    main->Get<SceneOptimize>()->StartLoadEngineAssets("scenes/a", count);
    EXPECT_EQ(answers, 101);
}

}  // namespace
