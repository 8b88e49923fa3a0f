// The verification walks through a small release: actors, an effect, and two maps.
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "delivery/WebGLBundleCache.h"
#include "diagnostics/profiles/WebGLVerifyProfiles.h"
#include "scene/SceneLoads.h"
#include "scene/SceneOptimize.h"
#include "support/AuthoredArchive.h"
#include "support/TestClient.h"
#include "ui/controls/Button.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;

namespace {

// Only some archives are to be visited: the three whose names end in "_prefab" for the templates,
// and the two "map_" scenes. "actors/boar" and "scenes/home_main" must not be counted.
void AddContent(content::Release& release) {
    const auto add = [&](const std::string& name, const std::vector<test::Authored>& assets) {
        test::AddAuthoredArchive(release, name, assets);
    };
    // The scenes differ only in the x of sceneDriverPos. The player is put there on arrival, so a
    // test can tell from his position which map is open.
    const auto scene = [](int place) {
        return nlohmann::json{
            {"name", "Main"},
            {"components",
             {{{"type", "QelEngine.WebGL.MaterialAttach"}},
              {{"type", "QelEngine.WebGL.SceneOptimize"}, {"sceneDriverPos", {place, 0, 0}}}}},
            {"children", {{{"name", "Models"}}}}}
            .dump();
    };
    add("actors/boar_prefab", {{"boar.prefab", R"({"name":"boar"})"}, {"sow.prefab", R"({"name":"sow"})"}});
    // Holds a mesh but nothing to make an object from; the run has to get past it and still count
    // it.
    add("actors/empty_prefab", {{"empty", R"({"type":"Engine.Mesh"})"}});
    add("actors/boar", {{"skin", R"({"type":"Engine.Mesh"})"}});
    add("effects2/fire_prefab",
        {{"fire.prefab", R"({"name":"fire","components":[{"type":"QelEngine.QELEffect","assetMask":2}]})"}});
    add("scenes/home_main", {{"home_main.scene", scene(1)}});
    add("scenes/map_hill_main", {{"map_hill_main.scene", scene(50)}});
    add("scenes/map_sea_main", {{"map_sea_main.scene", scene(70)}});
}

class Verification : public testing::Test {
protected:
    Verification() {
        // Has to be set before Publish, which builds the release from it.
        client.server.addContent = &AddContent;
        client.server.Publish();
        client.StepUntilPlaying();
        WebGLProfiles::OpenProfile();
        hero = SceneObject::Create("hero");
        const auto panel = SceneObject::Create("panel");
        const auto button = SceneObject::Create("button", panel);
        button->AddComponent<Button>();
        SceneObject::Create("label", button)->AddComponent<Text>();
        const auto parent = SceneObject::Create("Verify", panel);
        console = SceneObject::Create("console", panel)->AddComponent<Text>();
        // Loading a scene in single mode destroys the objects of the old one; the panel and the
        // player have to survive the visits.
        for (const auto& root : {panel, hero}) client.engine.KeepOnSceneLoad(root);
        profile = ProfileOf<WebGLVerifyProfiles>();
        profile->SetView(button, console, parent);
        profile->Start();
        // The buttons made by Start come right after the template button and "Verify", at places 2
        // and 3.
        templates = panel->Children().at(2);
        scenes = panel->Children().at(3);
    }
    // Runs before the members are destroyed, so the profiles are stopped while the client's engine
    // still exists.
    ~Verification() override { WebGLProfiles::OnGameStop(); }

    // The profiles are updated after the client, so they see what this frame has loaded. Each
    // change of the console is kept, because a line may be replaced long before a test looks for
    // it.
    void Step() {
        client.Step(secondsAFrame);
        WebGLProfiles::Update();
        if (console->GetText() != lines.back()) lines.push_back(console->GetText());
    }
    // Steps until the condition holds, at most 400 times. That is 40 s of game time at 0.1 s a
    // frame, but only 2 s at 0.005. On failure it prints all the console lines seen so far.
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        for (int i = 0; i < 400 && !holds(); ++i) Step();
        return holds() ? testing::AssertionSuccess()
                       : testing::AssertionFailure() << testing::PrintToString(lines);
    }
    bool Showed(const std::string& line) const { return std::ranges::find(lines, line) != lines.end(); }
    static void Press(const Ref<SceneObject>& button) { button->Get<Button>()->onClick.own.Raise(); }
    static std::string Label(const Ref<SceneObject>& button) {
        return button->GetInChildren<Text>(true).at(0)->GetText();
    }

    // Declared first and thus destroyed last, after the references into its engine.
    test::TestClient client{""};
    Ref<SceneObject> hero, templates, scenes;
    Ref<Text> console;
    std::shared_ptr<WebGLVerifyProfiles> profile;
    // Starts with an empty line because Step compares with back(), which needs an element.
    std::vector<std::string> lines{""};
    float secondsAFrame = 0.1f;
};

TEST_F(Verification, MakesATemplateForEachArchive) {
    EXPECT_EQ(Label(templates), "开始Template检测");
    Press(templates);
    EXPECT_EQ(console->GetText(), "[0/3] 开始检测Template");
    EXPECT_EQ(Label(templates), "结束Template");
    Press(scenes);  // only one at a time
    EXPECT_EQ(Label(scenes), "开始Scene检测");

    ASSERT_TRUE(Soon([&] { return console->GetText().starts_with("["); }));
    // Stopping the profile in mid-run only pauses it. One more line may still appear, and Start
    // then goes on with the same run, which ends with all three archives.
    profile->Stop({});
    const size_t before = lines.size();
    for (int i = 0; i < 20; ++i) Step();
    EXPECT_LE(lines.size(), before + 1);  // paused
    profile->Start();

    ASSERT_TRUE(Soon([&] { return console->GetText() == "检验完成! 数量 3"; }));
    EXPECT_EQ(Label(templates), "开始Template");
    EXPECT_TRUE(Showed("[1/3] 正在释放Go: boar(Clone)(ProfileVerify)")) << testing::PrintToString(lines);
    EXPECT_TRUE(Showed("[2/3] 正在释放Go: sow(Clone)(ProfileVerify)"));  // in the turn of
                                                                         // the empty one
    EXPECT_TRUE(client.Logged("======================完成Template检测======================"));
    // The run must give its archives back; one that it still held would stay in the cache.
    EXPECT_TRUE(Soon([] { return !WebGLBundleCache::IsExistsBundle("actors/boar_prefab"); }));

    // At 0.1 s a frame the object could be gone before the test sees it.
    secondsAFrame = 0.005f;  // the second one stays for a while
    Press(templates);
    ASSERT_TRUE(Soon([&] { return bool(client.engine.Find("sow(Clone)(ProfileVerify)")); }));
    // The same button ends a run early. The object has to disappear within the press, since no
    // frame passes before the next check, and the log tells this end from a complete run.
    Press(templates);
    EXPECT_FALSE(client.engine.Find("sow(Clone)(ProfileVerify)"));
    EXPECT_TRUE(client.Logged("======================结束Template检测======================"));
    secondsAFrame = 0.1f;
    EXPECT_TRUE(Soon([] { return !WebGLBundleCache::IsExistsBundle("actors/boar_prefab"); }));
}

TEST_F(Verification, VisitsTheMapsAndComesBack) {
    Press(scenes);
    EXPECT_EQ(Label(scenes), "开始Scene检测");  // there is no way back from here

    bool isOpen = false;
    SceneLoads::LoadScene("scenes/home_main", "home_main", engine::SceneMode::Single,
                          Callback_bool([&](bool success) { isOpen = success; }));
    ASSERT_TRUE(Soon([&] { return isOpen; }));
    // Looked up anew for each use, since every scene load replaces the object.
    const auto optimizer = [&] { return client.engine.Find("Main/Models")->GetInParents<ISceneOptimize>(); };
    optimizer()->SetCenterPoint(&hero->Transform());
    Press(scenes);
    EXPECT_EQ(Label(scenes), "开始Scene检测");  // nobody knows yet which scene it is
    // Gives the optimizer the name of its archive, without which the run would not know where to
    // return. The press before this was refused for that reason.
    optimizer()->StartLoadEngineAssets("scenes/home_main", [](bool) {});
    // The place to come back to; x = 3 differs from the 50 and 70 of the maps.
    hero->Transform().SetPosition({3, 0, 0});

    Press(scenes);
    EXPECT_EQ(console->GetText(), "[0/2] 开始检测Scene");
    const auto place = [&] { return hero->Transform().Position().x; };
    EXPECT_TRUE(Soon([&] { return place() == 50; }));
    // The first press ends the visit and starts the way home. The second comes while that is under
    // way and must not begin another run.
    Press(scenes);
    Press(scenes);
    EXPECT_EQ(Label(scenes), "开始Scene");  // not before the player is back
    EXPECT_TRUE(Soon([&] { return place() == 3; }));
    Press(scenes);
    EXPECT_TRUE(Soon([&] { return place() == 70; }));
    EXPECT_TRUE(Soon([&] { return console->GetText() == "检验完成! 数量 2"; }));
    // After a complete run the player also returns to his old place, and the home scene is the
    // current one again.
    EXPECT_TRUE(Soon([&] { return place() == 3; }));
    EXPECT_EQ(optimizer()->GetEngineSceneBundleName(), "scenes/home_main");
}

}  // namespace
