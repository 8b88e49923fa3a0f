// Scenes get their meshes: streamed ones and ready-made ones.
#include "delivery/WebGLAssetBundleManifest.h"
#include "scene/RSceneMeshs.h"
#include "scene/SceneMeshLoader.h"
#include "scene/StreamingWorld.h"

using namespace QelEngine::WebGL;
using engine::Ref;

namespace {

// The mesh size of a renderer chooses the archive. Meshes of size 0 share Base, where mesh 1 is
// the asset 0_1, and the gate's mesh of size 2 is 2_4 in High. Size 1 has an archive per mesh, so
// size 1 and mesh 7 give 1_7.
constexpr const char *Base = "scenes/map/a/scenemeshs/base", *High = "scenes/map/a/scenemeshs/high",
                     *Tower = "scenes/map/a/scenemeshs/1_7";

// Drives one RSceneMeshs over a node tree. Enter builds both, ComeNear announces renderers, Start
// lets the loading begin and Frame moves it on; what StartLoadMesh answers is gathered in reports.
class SceneMeshes : public test::StreamingWorld {
protected:
    SceneMeshes() {
        AddArchive(Base, {{"0_1.asset", Mesh}, {"0_2.asset", Mesh}});
        AddArchive(High, {{"2_4.asset", Mesh}});
        AddArchive(Tower, {{"1_7.asset", Mesh}});
        Publish();
    }
    // Checks after each test that no archive is still held. The frame after Leave lets the
    // released ones go before they are counted. Some tests have called Leave themselves, so both
    // Release methods must bear a second call.
    ~SceneMeshes() override {
        Leave();
        Frame();
        EXPECT_EQ(WebGLBundleCache::GetTotals().totalAbCount, 0);
    }

    using Renderer = content::Scene::Renderer;
    static Renderer Ground(int mesh) { return {.node = {}, .mesh = mesh}; }
    static Renderer TheTower(bool collider = false) {
        return {.node = {}, .meshSize = 1, .mesh = 7, .collider = collider};
    }
    // The renderer that counts as urgent in these tests: the report of StartLoadMesh waits for its
    // mesh, but not for that of the ground or the tower.
    static Renderer Gate() { return {.node = {}, .meshSize = 2, .mesh = 4, .renderingLayers = 0x8001}; }

    void Enter(const std::vector<Renderer>& renderers) {
        meshs.Initialize(Build(tree, {.name = "a_main", .renderers = renderers}), tree);
    }
    void Leave() {
        meshs.Release();
        tree.Release();
    }
    void Start() {
        meshs.StartLoadMesh([this](bool isSucc) { reports.push_back(isSucc); });
    }
    const Ref<engine::MeshRenderer>& At(size_t i) { return tree.GetRendererNodes()[i]->meshRenderer; }
    Ref<engine::Mesh> MeshAt(size_t i) { return tree.GetRendererNodes()[i]->meshFilter->SharedMesh(); }
    // Starts from the first renderer each time, so ComeNear(2) after ComeNear(1) announces
    // renderer 0 once more.
    void ComeNear(size_t count) {
        for (size_t i = 0; i < count; ++i) meshs.TryLoadMesh(At(i));
    }
    void Frame(float seconds = 1.0f / 60) {
        meshs.Update();
        StreamingWorld::Frame(seconds);
    }
    // Tests the condition before the first frame and again after the last, at most 30 frames or
    // half a second later. A condition with side effects therefore has them in each round.
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        for (int i = 0; i < 30 && !holds(); ++i) Frame();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }

    static constexpr const char* Mesh = R"({"type":"Engine.Mesh","vertexCount":9})";
    Tree tree;
    RSceneMeshs meshs;
    std::vector<bool> reports;
};

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(SceneMeshes, AreFetchedOnceAndServeTheNextScene) {
    Enter({Ground(1), Ground(1), Ground(2), TheTower(true)});
    Start();
    ComeNear(4);
    EXPECT_TRUE(Soon([&] { return MeshAt(0) && MeshAt(1) && MeshAt(2) && MeshAt(3); }));
    EXPECT_THAT(reports, ElementsAre(true));  // nobody was urgent
    // Equal mesh numbers give the same object, not two copies of it.
    EXPECT_EQ(MeshAt(0), MeshAt(1));
    EXPECT_NE(MeshAt(0), MeshAt(2));
    EXPECT_EQ(tree.GetRendererNodes()[3]->meshCollider->sharedMesh, MeshAt(3));
    EXPECT_EQ(CountCalls(Base), 1u);
    EXPECT_EQ(WebGLBundleCache::GetTotals().totalAbCount, 0);  // all its meshes are loaded

    const auto mesh = MeshAt(0);
    Leave();
    server.ForgetCalls();
    // Neither Start nor a frame follows here: a mesh that is still kept is handed over within
    // TryLoadMesh itself.
    Enter({Ground(1)});
    ComeNear(1);
    EXPECT_EQ(MeshAt(0), mesh);
    EXPECT_THAT(server.Calls(), IsEmpty());
}

TEST_F(SceneMeshes, AreFetchedOnlyWhileSomebodyIsNear) {
    Enter({TheTower(), TheTower()});
    ComeNear(2);
    // Both renderers leave before loading has begun, so Start finds nobody waiting and the tower's
    // archive must not be asked for.
    meshs.TryCancelLoadMesh(At(0));
    meshs.TryCancelLoadMesh(At(1));
    Start();
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_EQ(CountCalls(Tower), 0u);

    ComeNear(2);
    meshs.TryCancelLoadMesh(At(0));  // the other still waits
    EXPECT_TRUE(Soon([&] { return bool(MeshAt(1)); }));
    // The mesh has come, but a renderer that cancelled isn't given it until it is announced again.
    // Then it gets it at once, without a frame in between.
    EXPECT_FALSE(MeshAt(0));
    ComeNear(1);
    EXPECT_EQ(MeshAt(0), MeshAt(1));
}

TEST_F(SceneMeshes, OfUrgentRenderersComeBeforeTheOthers) {
    Enter({Ground(1), Gate()});
    Withhold();
    Start();
    ComeNear(2);
    // While the server holds its answers back the gate has no mesh, so there must be no report
    // yet.
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_THAT(reports, IsEmpty());
    EXPECT_TRUE(Soon([&] {
        // Checked in each round, before more answers are let go: the ground may have its mesh only
        // once the report for the urgent gate has been made.
        EXPECT_TRUE(!MeshAt(0) || !reports.empty());
        // Repeated in each round, so that it also reaches requests made since the round before.
        server.Release();
        return MeshAt(0) && MeshAt(1);
    }));
    EXPECT_THAT(reports, ElementsAre(true));
}

TEST_F(SceneMeshes, SurviveAnOutage) {
    Enter({Gate(), TheTower(), Ground(1)});
    for (const char* name : {High, Tower, Base}) Replace(name, {.status = 500});
    Start();
    ComeNear(3);
    // Half a second a frame, so the outage may last up to 100 seconds of game time before the
    // report has to come.
    for (int i = 0; i < 200 && reports.empty(); ++i) Frame(0.5f);
    EXPECT_THAT(reports, ElementsAre(true));  // the scene is shown all the same
    auto mend = [this](const std::string& name) {
        const auto& bytes = files.at(FileOf(name));
        Replace(name, {.body = {bytes.begin(), bytes.end()}});
    };
    mend(High);
    // The gate isn't announced again: its request has outlived the report and is still being
    // repeated.
    for (int i = 0; i < 200 && !MeshAt(0); ++i) Frame(0.5f);
    EXPECT_TRUE(MeshAt(0));

    const std::string givenUp = "下载mesh失败";
    // Waits up to 1500 seconds for the log line that says a download was given up.
    for (int i = 0; i < 3000 && !world.Logged(givenUp); ++i) Frame(0.5f);
    EXPECT_EQ(world.CountLogged(givenUp), 1);
    mend(Tower);
    mend(Base);
    server.ForgetCalls();
    // For these 10 seconds the mended archives aren't asked for, which shows that giving up really
    // ends the requests.
    for (int i = 0; i < 20; ++i) Frame(0.5f);
    EXPECT_EQ(CountCalls(Tower) + CountCalls(Base), 0u);
    meshs.TryCancelLoadMesh(At(1));
    meshs.TryLoadMesh(At(1));  // near again
    EXPECT_TRUE(Soon([&] { return bool(MeshAt(1)); }));
    EXPECT_FALSE(MeshAt(2));
    // The ground has neither left nor come again. With the 10 seconds above, these 55 make about
    // 65 since the download was given up, and by then it has been tried anew.
    for (int i = 0; i < 110; ++i) Frame(0.5f);  // who stays there waits longer
    EXPECT_TRUE(MeshAt(2));
}

TEST_F(SceneMeshes, ThatArriveForALeftSceneDisturbNobody) {
    Enter({Gate(), TheTower()});
    Withhold();
    Start();
    ComeNear(2);
    for (int i = 0; i < 5; ++i) Frame();
    // Both downloads must be under way before the scene is left, or nothing could arrive late.
    EXPECT_EQ(CountCalls(High) + CountCalls(Tower), 2u);
    Leave();
    Enter({Ground(1)});
    Start();
    ComeNear(1);
    EXPECT_TRUE(Soon([&] {
        server.Release();
        return bool(MeshAt(0));
    }));
    // The report of the first scene is dropped with it; the one counted here belongs to the
    // second.
    EXPECT_EQ(reports.size(), 1u);
    for (int i = 0; i < 5; ++i) Frame();
    // Archives that came for the left scene must not stay in the cache, where nobody would give
    // them back.
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle(High) || WebGLBundleCache::IsExistsBundle(Tower));
}

TEST_F(SceneMeshes, AReportMayStartTheNextScene) {
    Enter({Ground(1)});
    ComeNear(1);
    // The scene is replaced while the reporting call still runs, so that call must not go on with
    // the state of the old scene. This callback records nothing itself: the single entry in
    // reports comes from the inner Start.
    meshs.StartLoadMesh([&](bool) {
        Leave();
        Enter({TheTower()});
        Start();
        ComeNear(1);
    });
    EXPECT_TRUE(Soon([&] { return bool(MeshAt(0)); }));
    EXPECT_THAT(reports, ElementsAre(true));
}

TEST_F(SceneMeshes, OutliveTheirArchiveThoughOthersUseIt) {
    // Makes the test a second holder of the archive, so it stays when the meshes have been taken
    // out of it.
    Request(Base);
    EXPECT_TRUE(AssetWorld::Soon([&] { return !answers.empty(); }));
    Enter({Ground(1), Ground(2)});
    Start();
    ComeNear(2);
    EXPECT_TRUE(Soon([&] { return MeshAt(0) && MeshAt(1); }));
    Leave();
    Enter({Ground(1)});
    ComeNear(1);
    // Gives back the hold of the request. That the archive then disappears shows that the scene
    // had returned its own, and the mesh must remain usable without it.
    WebGLBundleCache::ReleaseAssetBundle(Base);
    Frame();
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle(Base));
    EXPECT_TRUE(MeshAt(0));
}

TEST_F(SceneMeshes, AMissingOneLeavesTheOthersTheirArchive) {
    // Base has no mesh 3. The first renderer meets the failure, the second asks for the same mesh
    // afterwards, and the third needs mesh 1 from the same archive.
    Enter({Ground(3), Ground(3), Ground(1)});
    Start();
    ComeNear(1);
    EXPECT_TRUE(Soon([&] { return world.Logged("加载mesh失败"); }));
    ComeNear(2);
    Frame();
    ComeNear(3);
    EXPECT_TRUE(Soon([&] { return bool(MeshAt(2)); }));
    // Still one line, although two renderers wanted the missing mesh.
    EXPECT_EQ(world.CountLogged("加载mesh失败"), 1);
}

TEST_F(SceneMeshes, AfterARestartNobodyTakesThemBack) {
    Enter({Ground(1), TheTower()});
    Start();
    ComeNear(1);
    EXPECT_TRUE(Soon([&] { return bool(MeshAt(0)); }));
    ComeNear(2);
    // The pools and the cache are emptied under a scene that still has one mesh loaded and another
    // on its way. The later Leave must not give back to the new run what was taken in the old one.
    SceneMeshPools::OnGameStop();
    WebGLLoadUtility::Clear();
    WebGLBundleCache::OnGameStop();
    Frame();  // the rest of the frame in which it was asked for
    Leave();
}

// ---- ready-made scenes --------------------------------------------------------------------------

TEST_F(SceneMeshes, OfAReadyMadeSceneAreLoadedByItsLists) {
    std::vector<Ref<engine::MeshFilter>> filters;
    for (int i = 0; i < 2; ++i) {
        const auto thing = engine::SceneObject::Create("thing", root);
        filters.push_back(thing->AddComponent<engine::MeshFilter>());
        // A mesh put in beforehand, so that the test can see InitializeMeshRenderers take it away.
        filters.back()->SetSharedMesh(engine::CreateAsset<engine::Mesh>());
        if (i == 0) thing->AddComponent<engine::MeshRenderer>();
    }
    struct Case {
        std::vector<int32_t> sizes, ids;
        const char* error;
    };
    const std::string directory = "scenes/map/a/scenemeshs";
    auto report = [this](bool isSucc) { reports.push_back(isSucc); };
    // No lists at all, then two ids against one size, then one entry against two filters. The
    // numbers at the end of the messages are these counts.
    for (const Case& c : {Case{{}, {}, "请开启meshLoad功能, scenes/map/a/scenemeshs"},
                          Case{{1}, {1, 7}, "长度不一致 scenes/map/a/scenemeshs 2 1"},
                          Case{{1}, {7}, "需要重新生成, scenes/map/a/scenemeshs 2, 1"}}) {
        SceneMeshLoader loader;
        EXPECT_FALSE(loader.InitializeMeshRenderers(filters, c.sizes, c.ids, directory, report));
        EXPECT_TRUE(world.Logged(c.error)) << c.error;
        loader.Update();
    }
    EXPECT_THAT(reports, IsEmpty());

    SceneMeshLoader loader;
    // The lists run parallel to the filters: the first gets size 1 and mesh 7, the second size 0
    // and mesh 1. A loader takes them once and refuses the second call.
    EXPECT_TRUE(loader.InitializeMeshRenderers(filters, {1, 0}, {7, 1}, directory, report));
    EXPECT_FALSE(loader.InitializeMeshRenderers(filters, {1, 0}, {7, 1}, directory, report));
    EXPECT_FALSE(filters[0]->SharedMesh() || filters[1]->SharedMesh());
    loader.TryLoadMesh(filters[0]->Get<engine::MeshRenderer>());
    EXPECT_TRUE(Soon([&] {
        // The fixture's Frame updates meshs only, so this loader has to be updated by hand.
        loader.Update();
        return bool(filters[0]->SharedMesh());
    }));
    EXPECT_THAT(reports, ElementsAre(true));
    // Must come before the fixture is destroyed, which expects that no archive is held.
    loader.OnDestroy();
}

}  // namespace
