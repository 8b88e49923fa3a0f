/*
 * Runs a test client through loading, switching and losing scenes and checks what is left in the
 * engine, in the log and at the server. A test registers scenes with AddScene, calls Start, then
 * queues loads with Load or waits for one with LoadNow; outcomes gather in ended, as the name
 * alone or with " failed" after it. Soon lets frames pass until a condition holds. Faults come
 * from replies set with client.server.On, from scripts run through Eval, or from small components
 * that destroy the scene or restart the client in the midst of a switch.
 */
#include "scene/RSceneEngine.h"

#include "core/GameLayers.h"
#include "engine/Archive.h"
#include "engine/Graphics.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "render/Features.h"
#include "render/ShadowProjector.h"
#include "root/GameRoot.h"
#include "scene/SceneWorld.h"
#include "support/ScriptState.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class SceneEngine : public test::SceneWorld {
protected:
    // The state is looked up at each call, so none is held across a restart. Several results come
    // back as one string, joined by commas.
    std::string Eval(const std::string& code) { return test::Eval(GameRoot::Instance->State()->L, code); }

    // Hidden ones are listed too. Tests index the result like the scene's renderers, so [9] stands
    // for renderers[9].
    std::vector<engine::Ref<engine::MeshRenderer>> Things() const {
        return Root()->GetInChildren<engine::MeshRenderer>();
    }
    // "x" for one that is drawn, "." for one that isn't.
    std::string Drawn() const {
        // Things must stand ten units apart from x = 0, as the position picks the character: one
        // at x = 70 sets index 7. One without a mesh counts as not drawn.
        std::string all(Things().size(), '.');
        for (const auto& thing : Things())
            if (!thing->forceRenderingOff && thing->Get<engine::MeshFilter>()->SharedMesh())
                all[size_t(thing->Transform().Position().x / 10)] = 'x';
        return all;
    }
    bool TookMoreThanAFrame() const { return client.Logged("未能在一帧内完成切场景可能导致问题"); }
};

TEST_F(SceneEngine, ScriptsLoadAScene) {
    AddScene("valley_main", 20);
    Start();
    EXPECT_EQ(Eval("return RSceneEngine.GetHeroLight(), RSceneEngine.GetMinimapCamera(), "
                   "RSceneEngine.GetLinkTransform('gate'), RSceneEngine.GetReflectionProbe(), "
                   "RSceneEngine.GetShadowLightRotation().x, "
                   "RSceneEngine.TransformWorldToMinimapUV(Vector3(1, 2, 3)).x"),
              "nil,nil,nil,nil,0,0");
    EXPECT_FALSE(QelEngine::HeroLight::GetHeroLight());
    Eval("RSceneLoads.LoadScene('valley_main', function(ok) loaded = ok end)");
    EXPECT_TRUE(Soon([&] { return Eval("return loaded") == "true"; }));
    EXPECT_EQ(Root()->Name(), "Main(valley_main)");
    EXPECT_EQ(client.engine.graphics->environment.lightmaps.size(), 1u);
    EXPECT_FALSE(TookMoreThanAFrame());
    EXPECT_TRUE(client.Logged("[info] [RSceneEngine] valley_main: 25 objects, 25 of them new"));

    EXPECT_EQ(Eval("RSceneEngine.SetLinkTransformActive('gate', false) "
                   "return RSceneEngine.GetLinkTransform('first thing') ~= nil, "
                   "RSceneEngine.GetShadowLightRotation().y, "
                   "RSceneEngine.TransformWorldToMinimapUV(Vector3(110, 0, 20)).x"),
              "true,60,0.5");
    EXPECT_FALSE(RSceneEngine::GetLinkTransform("gate")->Owner().IsActive());
    EXPECT_TRUE(QelEngine::HeroLight::GetHeroLight());
    EXPECT_TRUE(Soon([&] { return Drawn() == "xxxxxxxx............"; })) << Drawn();
    EXPECT_TRUE(Soon([&] { return bool(client.engine.Find("fire(Clone)")) || client.engine.Find("fire"); }));
}

TEST_F(SceneEngine, LoadsRunOneAfterAnother) {
    AddScene("a_main", 3);
    AddScene("b_main", 3);
    Start();
    Load("a_main");
    Load("missing_main");
    Load("b_main");
    Load("b_main");  // there already
    EXPECT_TRUE(Soon([&] { return ended.size() == 1; }));
    // missing_main comes next in the queue, so nothing of b_main may have been requested when only
    // a_main has ended.
    EXPECT_EQ(client.server.CountCalls(PathOf("lzmas/b_main")), 0u);
    EXPECT_TRUE(Soon([&] { return ended.size() == 4; }));
    EXPECT_THAT(ended, ElementsAre("a_main", "missing_main failed", "b_main", "b_main"));
    EXPECT_EQ(Root()->Name(), "Main(b_main)");
    // Of the 8 objects 3 are taken over from a_main and 5 are made. The count of 1 also shows that
    // the second request for b_main built nothing.
    EXPECT_EQ(client.CountLogged("[RSceneEngine] b_main: 8 objects, 5 of them new"), 1);
    EXPECT_EQ(client.server.CountCalls("/game/lzmas/missing_main_"), 16u);
    EXPECT_TRUE(client.Logged("场景数据加载失败, 请确保Scene名字以_Main结尾, " +
                              client.server.Url("/game/lzmas/missing_main_")));
    EXPECT_TRUE(client.Logged("[RSceneLoads] DownloadScene, 场景基础资源下载失败, missing_main, False"));
}

TEST_F(SceneEngine, WhatCouldNotBeFetchedMayBeAskedForAgain) {
    AddScene("a_main", 3);
    Start();
    std::string cut = Reply("lzmas/a_main").body;
    cut[12] = 99;  // sections
    cut.resize(20);
    // The first byte now gives the shortened length of 20, while byte 12 claims 99 sections, more
    // than 20 bytes can hold.
    cut[0] = 20;
    for (const test::HttpReply& reply :
         {test::HttpReply{.status = 500}, test::HttpReply{.body = "damaged"}, test::HttpReply{.body = cut}}) {
        client.server.On(PathOf("lzmas/a_main"), reply);
        EXPECT_FALSE(LoadNow("a_main"));
        EXPECT_EQ(ended.back(), "a_main failed");
    }
    test::HttpReply sound = Reply("lzmas/a_main");
    sound.body[4] = 1;  // "compressed", which no scene is
    client.server.On(PathOf("lzmas/a_main"), sound);
    EXPECT_TRUE(LoadNow("a_main"));
}

TEST_F(SceneEngine, MissingAssetsDoNotKeepASceneFromBeingShown) {
    AddScene("a_main", 6);
    AddScene("b_main", 6);
    Start();
    EXPECT_TRUE(LoadNow("b_main"));
    for (const char* archive : {"scenes/map/a/scenemeshs/high", "scenes/map/a/scenemeshs/base"})
        client.server.On(PathOf(archive), {.status = 404});
    Load("a_main");
    // Only the end of the load is awaited here, not its outcome; the next load then shows that the
    // queue isn't stuck.
    EXPECT_TRUE(Soon([&] { return ended.size() == 2; }, 20'000));
    EXPECT_TRUE(LoadNow("b_main"));
}

TEST_F(SceneEngine, AMissingArchiveOfSmallTexturesKeepsNobodyWaitingForLong) {
    AddScene("a_main", 6);
    AddScene("b_main", 6);
    Start();
    for (const int status : {404, 500}) {
        client.server.On(PathOf("scenes/env_textures_lod1"), {.status = status});
        // The loop below gives up after 400 seconds of engine time, so a load that never ends
        // fails the test instead of hanging it. Both loads together are allowed 2 * 60 + 60 = 180
        // seconds.
        const float start = client.engine.time.Realtime();
        Load("a_main");
        Load("b_main");
        while (ended.size() < 2 && client.engine.time.Realtime() - start < 400) client.Step(0.1f);
        EXPECT_THAT(ended, ElementsAre("a_main", "b_main")) << status;
        EXPECT_LT(client.engine.time.Realtime() - start, 2 * 60 + 60) << status;
        GameRoot::Instance->Restart();
        client.Steps(2);
        client.StepUntilPlaying();
        ended.clear();
    }
}

TEST_F(SceneEngine, ASceneAfterASlowOneIsThereAsAWhole) {
    AddScene("a_main", 6);
    AddScene("b_main", 6);
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    // A factor of 0.01 puts all but the nearest things out of reach. It isn't raised again here,
    // yet all six things of a_main must be drawn at the end, so nothing hidden before may stay
    // hidden.
    RSceneEngine::SetCullingDistanceFactor(0.01f);
    client.server.On(PathOf("scenes/map/b/scenemeshs/high"), {.status = 404});
    Load("b_main");
    EXPECT_TRUE(Soon([&] { return ended.size() == 2; }, 20'000));
    EXPECT_TRUE(TookMoreThanAFrame());
    EXPECT_TRUE(LoadNow("a_main"));
    EXPECT_TRUE(Soon([&] { return Drawn() == "xxxxxx"; })) << Drawn();
}

TEST_F(SceneEngine, TwoScenesOnTheirWayShareArchives) {
    AddScene("a_main", 3);
    AddScene("b_main", 3);
    Start();
    int arrived = 0;
    // Going to the downloaders directly bypasses the queue behind Load, so both scenes are fetched
    // at the same time. ok is added as 0 or 1, so only successes count.
    for (const char* name : {"a_main", "b_main"})
        RSceneEngine::GetOrCreateSceneDownloader(name)->DownloadScene(name, [&](bool ok) { arrived += ok; });
    EXPECT_TRUE(Soon([&] { return arrived == 2; }));
    EXPECT_FALSE(client.Logged("BigBug"));
}

// ---- what scripts do to a scene -----------------------------------------------------------------

TEST_F(SceneEngine, WhatScriptsDestroyedIsMadeAnew) {
    AddScene("a_main", 6);
    AddScene("b_main", 6);
    Start();
    // Each round breaks the scene in five places, and the next load meets the damage in what it
    // would reuse: the light, the probe, a whole thing, a MeshFilter alone and a Camera alone.
    for (const char* name : {"a_main", "b_main", "a_main", "b_main", "a_main"}) {
        EXPECT_TRUE(LoadNow(name));
        EXPECT_EQ(Eval("local light = RSceneEngine.GetHeroLight() Engine.Object.Destroy(light) "
                       "Engine.Object.Destroy(RSceneEngine.GetReflectionProbe()) return light ~= nil"),
                  "true");
        engine::Destroy(Things()[1]);
        engine::Destroy(Things()[2]->Get<engine::MeshFilter>());
        engine::Destroy(RSceneEngine::GetMinimapCamera()->Get<engine::Camera>());
        client.Step();
    }
    EXPECT_TRUE(LoadNow("b_main"));
    EXPECT_TRUE(Soon([&] { return Drawn() == "xxxxxx"; })) << Drawn();
}

TEST_F(SceneEngine, WhatScriptsHungOnASceneIsKeptForThem) {
    AddScene("a_main", 3);
    AddScene("b_main", 3);
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    std::vector<engine::Ref<engine::SceneObject>> signs;
    for (const char* place : {"gate", "first thing"})
        signs.push_back(engine::SceneObject::Create("sign", &RSceneEngine::GetLinkTransform(place)->Owner()));
    // A sign is neither destroyed with its place nor passed on to the next scene: it lives on
    // inactive, and the places have no children even when a_main comes back.
    for (const char* name : {"b_main", "a_main"}) {
        EXPECT_TRUE(LoadNow(name));
        for (const auto& sign : signs) {
            ASSERT_TRUE(sign);
            EXPECT_FALSE(sign->IsActive());
        }
        for (const char* place : {"gate", "first thing"})
            EXPECT_THAT(RSceneEngine::GetLinkTransform(place)->Owner().Children(), IsEmpty());
    }
    EXPECT_TRUE(signs[0]->SetParent(&RSceneEngine::GetLinkTransform("gate")->Owner()));
    EXPECT_TRUE(signs[0]->IsActive());
}

// ---- the server's order -------------------------------------------------------------------------

class SceneOrder : public SceneEngine {
protected:
    SceneOrder() {
        AddScene("a_main", 3);
        AddScene("b_main", 3);
    }
    // As a client of the game server delivers it.
    void Deliver() {
        // A result of true means that the message is held back. The callback gets true while it
        // waits and false once it may pass, and then this method runs again from inside the
        // callback. Only a message that isn't held is counted and loads b_main.
        if (!RSceneEngine::TryStopMsgForLoadScene(1100, 7, [this](bool stop) {
                isStopped = stop;
                if (!stop) Deliver();
            })) {
            ++delivered;
            Load("b_main");
        }
    }
    // The function knows only id 7, the one Deliver passes, and answers any other with an empty
    // name.
    void Name(const std::string& scene) {
        Eval("RSceneEngine.SetGetSceneNameAction(function(id) return id == 7 and '" + scene + "' or '' end)");
    }
    bool isStopped = false;
    int delivered = 0;
};

TEST_F(SceneOrder, WaitsUntilTheSceneCanBeShownAtOnce) {
    Start();
    Name("b_main");
    Deliver();  // no scene yet
    EXPECT_EQ(delivered, 1);
    EXPECT_TRUE(Soon([&] { return ended.size() == 1; }));
    EXPECT_TRUE(LoadNow("a_main"));
    // b_main was loaded above, so the client is restarted to forget it; otherwise the message
    // below might have nothing to wait for.
    GameRoot::Instance->Restart();
    client.StepUntilPlaying();
    ended.clear();
    delivered = 0;
    EXPECT_TRUE(LoadNow("a_main"));

    Name("b_main");
    Deliver();
    EXPECT_TRUE(isStopped && delivered == 0);
    EXPECT_TRUE(Soon([&] { return delivered > 0; }));
    EXPECT_FALSE(isStopped);
    EXPECT_THAT(ended, ElementsAre("a_main", "b_main"));  // within the same call
    EXPECT_EQ(Root()->Name(), "Main(b_main)");
    EXPECT_FALSE(TookMoreThanAFrame());
}

TEST_F(SceneOrder, PassesWhenNobodyKnowsTheScene) {
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    // An empty name, no name and a script error all count as not knowing, so the message isn't
    // held. The callback can be empty, as nothing is reported later.
    for (const char* answer : {"return ''", "return nil", "error('no table')"}) {
        Eval(std::string("RSceneEngine.SetGetSceneNameAction(function(id) ") + answer + " end)");
        EXPECT_FALSE(RSceneEngine::TryStopMsgForLoadScene(1100, 7, {})) << answer;
    }
    RSceneEngine::getSceneNameAction = {};
    EXPECT_FALSE(RSceneEngine::TryStopMsgForLoadScene(1100, 7, {}));
    client.log.clear();  // of the script's error
}

TEST_F(SceneOrder, ReachesTheScriptsThroughAnOutage) {
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    Name("b_main");
    client.server.On(PathOf("lzmas/b_main"), {.status = 500});
    Deliver();
    EXPECT_TRUE(isStopped);
    // The message is held at first, but a failing download has to end the wait too, or the scripts
    // would never get it.
    EXPECT_TRUE(Soon([&] { return delivered == 1; }));
    EXPECT_FALSE(isStopped);
    client.server.On(PathOf("lzmas/b_main"), Reply("lzmas/b_main"));
    EXPECT_TRUE(Soon([&] { return ended.size() == 2; }));
    EXPECT_TRUE(LoadNow("b_main"));
}

// ---- what is near -------------------------------------------------------------------------------

TEST_F(SceneEngine, ShowsWhatIsNearTheFocus) {
    auto& scene = AddScene("a_main", 450);
    scene.renderers[9].node.layer = 1;  // Walkable
    Start();
    const auto hero = engine::SceneObject::Create("hero");
    client.engine.KeepOnSceneLoad(hero);
    RSceneEngine::SetFocusTransform(&hero->Transform());
    EXPECT_TRUE(LoadNow("a_main"));
    // shown(286, 29) marks 286 to 314, that is x = 2860 to 3140, or 140 to either side of the hero
    // at 3000.
    auto shown = [&](int from, int count) {
        std::string all(450, '.');
        return all.replace(size_t(from), size_t(count), std::string(size_t(count), 'x'));
    };
    EXPECT_TRUE(Soon([&] { return Drawn() == shown(0, 8); })) << Drawn();
    // Both 8 and 9 are too far away to be drawn, but only 8 moves to the Invisible layer: the
    // Walkable one keeps its own.
    EXPECT_EQ(Things()[8]->Owner().layer, GameLayers::Invisible());
    EXPECT_EQ(Things()[9]->Owner().layer, GameLayers::Walkable());
    EXPECT_EQ(Things()[7]->Owner().layer, GameLayers::Default());

    Eval("RSceneEngine:SetCullingDistanceFactor(2)");
    // A move of a hundredth hardly changes a distance, so the growth from 8 things to 15 comes
    // from the doubled factor, which reaches x = 140 instead of 70.
    hero->Transform().SetPosition({0.01f, 0, 0});
    EXPECT_TRUE(Soon([&] { return Drawn() == shown(0, 15); })) << Drawn();
    hero->Transform().SetPosition({3000, 0, 0});
    EXPECT_TRUE(Soon([&] { return Drawn() == shown(286, 29); })) << Drawn();
}

// ---- ends at any time ---------------------------------------------------------------------------

TEST_F(SceneEngine, AnotherSceneOfTheEngineTakesAllWithIt) {
    AddScene("a_main", 3);
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    EXPECT_TRUE(Soon([&] { return bool(QelEngine::Features::Instance().GetOVerrideSkybox()); }));
    // A Single load closes what is open without going through RSceneEngine. Lightmaps, skybox and
    // hero light have to go too, and a_main must then be built again rather than taken as there
    // already.
    client.engine.resources->scenes.Load("empty", engine::SceneMode::Single);
    client.Step();
    EXPECT_THAT(Things(), IsEmpty());
    EXPECT_THAT(client.engine.graphics->environment.lightmaps, IsEmpty());
    EXPECT_FALSE(QelEngine::Features::Instance().GetOVerrideSkybox());
    EXPECT_FALSE(RSceneEngine::GetHeroLight());
    EXPECT_TRUE(LoadNow("a_main"));
    EXPECT_EQ(Things().size(), 3u);
}

// Whichever is asked for first in a frame, and whether or not there was an empty scene before.
TEST_F(SceneEngine, ScenesOfTheEngineThatOpenInTheSameFrameAreNoPlaceForStreamedOnes) {
    AddScene("a_main", 3);
    AddScene("b_main", 3);
    // Both scenes of the archive have a root called Main, and the names of streamed roots begin
    // with Main as well, so countRoots sees either kind.
    content::ArchiveWriter writer("city");
    writer.AddAuthored("city.scene", R"({"name":"Main"})").AddAuthored("more.scene", R"({"name":"Main"})");
    Start();
    const auto city = engine::Archive::Open(writer.Write());
    auto& scenes = client.engine.resources->scenes;
    auto countRoots = [&] {
        return std::ranges::count_if(client.engine.Roots(),
                                     [](const auto& root) { return root->Name().starts_with("Main"); });
    };
    for (const char* name : {"a_main", "b_main"})
        for (const bool isCityFirst : {true, false}) {
            SCOPED_TRACE(std::string(name) + (isCityFirst ? " after" : " before") + " the city");
            const size_t before = ended.size();
            auto open = [&] { scenes.Load(city, "city", engine::SceneMode::Single); };
            if (isCityFirst) open();
            RSceneEngine::TryCreateEmptyBaseScene({});
            if (!isCityFirst) open();
            Load(name);
            ASSERT_TRUE(Soon([&] { return ended.size() > before; }));
            EXPECT_EQ(ended.back(), name);
            client.Steps(3);
            EXPECT_EQ(countRoots(), 1);
            EXPECT_EQ(Things().size(), 3u);
        }

    scenes.Load(city, "city", engine::SceneMode::Single);
    client.Step();
    scenes.Load(city, "more", engine::SceneMode::Additive);  // with a root of the same name
    ASSERT_TRUE(LoadNow("a_main"));
    client.Steps(3);
    EXPECT_TRUE(scenes.IsOpen("more"));
    EXPECT_EQ(countRoots(), 2);
    EXPECT_TRUE(RSceneEngine::GetHeroLight());
}

TEST_F(SceneEngine, ASceneOnItsWayFailsWithItsRoot) {
    AddScene("a_main", 3);
    AddScene("b_main", 3);
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    client.server.On(PathOf("scenes/map/b/scenemeshs/high"), {.status = 404});
    Load("b_main");
    // The root bears the new name while ended still holds only a_main, so the switch is caught
    // half done, held up by b_main's missing archive.
    EXPECT_TRUE(Soon([&] { return Root()->Name() == "Main(b_main)"; }, 20'000));
    EXPECT_EQ(ended.size(), 1u);
    client.engine.resources->scenes.Load("empty", engine::SceneMode::Single);
    client.Step();
    EXPECT_EQ(ended.back(), "b_main failed");
    EXPECT_TRUE(LoadNow("a_main"));
}

// Goes, and takes all of the scene along.
class Saboteur final : public engine::Component {
    TYPED(Saboteur, engine::Component, "Test.Saboteur")
    void OnDisable() override {
        // The saboteur must have a parent when this runs; two levels up is what its place hangs
        // under. DestroyImmediate takes that away while the switch that disabled the saboteur is
        // still running.
        if (const auto root = engine::Ref<engine::SceneObject>(Owner().Parent()->Parent()))
            engine::DestroyImmediate(root);
    }
};

TEST_F(SceneEngine, ASwitchThatThrowsIsAFailedOne) {
    AddScene("a_main", 3);
    AddScene("b_main", 3);
    client.engine.types.Add<Saboteur>();
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    engine::SceneObject::Create("saboteur", &RSceneEngine::GetLinkTransform("first thing")->Owner())
        ->AddComponent<Saboteur>();
    // Both loads are queued before the first one throws, so a_main shows that the queue goes on
    // after a failed switch.
    Load("b_main");
    Load("a_main");
    EXPECT_TRUE(Soon([&] { return ended.size() == 3; }));
    EXPECT_THAT(ended, ElementsAre("a_main", "b_main failed", "a_main"));
    EXPECT_EQ(Things().size(), 3u);
    EXPECT_TRUE(LoadNow("b_main"));
    client.log.clear();  // of the exception
}

TEST_F(SceneEngine, ARestartForgetsLoadsAtAnyMoment) {
    AddScene("a_main", 6);
    AddScene("b_main", 6);
    Start();
    // Restarting after 0 to 11 frames hits the two loads at different stages. ended is cleared
    // after the restart, which drops what had finished by then; an entry found later would come
    // from a load that should have been forgotten.
    for (int frames = 0; frames < 12; ++frames) {
        Load("a_main");
        Load("b_main");
        client.Steps(frames);
        GameRoot::Instance->Restart();
        ended.clear();
        client.Steps(2);
        client.StepUntilPlaying();
        EXPECT_THAT(ended, IsEmpty()) << frames;
        EXPECT_TRUE(LoadNow("b_main")) << frames;
        EXPECT_EQ(Root()->Name(), "Main(b_main)");
    }
    for (const std::string& line : client.log) EXPECT_EQ(line.find("BigBug"), line.npos) << line;
}

// Sleeps with what it stands under, and calls the scripts then.
class Sleeper final : public engine::Component {
    TYPED(Sleeper, engine::Component, "Test.Sleeper")
    void OnDisable() override { GameRoot::Instance->Restart(); }
};

// Wakes with whatever uses its object again.
class Waker final : public engine::Component {
    TYPED(Waker, engine::Component, "Test.Waker")
    void OnEnable() override {
        if (isArmed) GameRoot::Instance->Restart();
    }
    // Shared by all Wakers and false at first, because adding the component enables it too and
    // must not restart anything yet.
    static inline bool isArmed = false;
};

TEST_F(SceneEngine, WhatWakesInTheNextSceneMayRestartTheClient) {
    AddScene("a_main", 3);
    AddScene("b_main", 3);
    client.engine.types.Add<Waker>();
    Start();
    EXPECT_TRUE(LoadNow("a_main"));
    RSceneEngine::GetLinkTransform("first thing")->Owner().AddComponent<Waker>();
    Waker::isArmed = true;
    Load("b_main");
    EXPECT_TRUE(Soon([] { return !RSceneEngine::GetHeroLight(); }));
    // Disarmed before the client plays again, so that no later OnEnable restarts it once more.
    Waker::isArmed = false;
    client.Steps(2);
    client.StepUntilPlaying();
    // b_main was cut off by the restart, so it is reported neither as done nor as failed.
    EXPECT_THAT(ended, ElementsAre("a_main"));
    EXPECT_TRUE(LoadNow("b_main"));
}

TEST_F(SceneEngine, WhatSleepsWithASceneMayRestartTheClient) {
    auto& scene = AddScene("a_main", 3);
    // Link 2 on the effect and the entry of the same number make it reachable as "fireplace", so
    // that a sleeper can be hung under an effect too.
    scene.effects[0].node.link = 2;
    scene.links.push_back({"fireplace", 2});
    AddScene("b_main", 3);
    client.engine.types.Add<Sleeper>();
    Start();
    for (const char* place : {"first thing", "fireplace"}) {
        EXPECT_TRUE(LoadNow("a_main"));
        const auto link = RSceneEngine::GetLinkTransform(place);
        ASSERT_TRUE(link);
        engine::SceneObject::Create("sleeper", &link->Owner())->AddComponent<Sleeper>();
        Load("b_main");
        // Both scenes have a gate, so finding none means that the restart has happened, not that
        // the switch went through.
        EXPECT_TRUE(Soon([] { return !RSceneEngine::GetLinkTransform("gate"); })) << place;
        client.Steps(2);
        client.StepUntilPlaying();
        EXPECT_EQ(ended.back(), "a_main");
        EXPECT_TRUE(LoadNow("b_main"));
    }
}

}  // namespace
