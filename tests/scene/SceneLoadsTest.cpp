/*
 * Loads scenes out of archives through SceneLoads and checks their order, their failures and how
 * long the archives are held. Each request adds its name to a shared list when its callback runs,
 * and the tests run frames until that list is long enough. Single scenes wait for one another and
 * replace what is open, while additive ones join it. An open scene and a held archive are separate
 * things: a scene can stay open after its archive has gone. The last two tests go to the engine's
 * own scene list directly.
 */
#include "scene/SceneLoads.h"

#include "assets/AssetWorld.h"
#include "core/SystemInfos.h"
#include "engine/Resources.h"

using namespace QelEngine::WebGL;
using engine::SceneMode;
using testing::ElementsAre;

namespace {

class SceneLoadsTest : public test::AssetWorld {
protected:
    // Asset bundles are switched on before SceneLoads is initialized. Its state is static, so the
    // destructor stops it again for the next test.
    SceneLoadsTest() : AssetWorld(MemoryCapacity::Normal) {
        QelEngine::SystemInfos::s_isAssetBundle = true;
        SceneLoads::Initialize();
    }
    ~SceneLoadsTest() override { SceneLoads::OnGameStop(); }

    // The scene "a" is in the archive "scenes/a" and consists of an object "Main a".
    void AddScenes(const std::vector<std::string>& names, const std::vector<std::string>& dependencies = {}) {
        for (const auto& name : names)
            AddArchive("scenes/" + name, {{name + ".scene", R"({"name":"Main )" + name + "\"}"}},
                       dependencies);
    }
    void Load(const std::string& name, SceneMode mode = SceneMode::Single) {
        // On success the scene's object has to exist already when the callback runs, not just some
        // frames later.
        SceneLoads::LoadScene("scenes/" + name, name, mode, Callback_bool([this, name](bool success) {
                                  ended.push_back(name + (success ? "" : " failed"));
                                  EXPECT_TRUE(!success || IsOpen(name));
                              }));
    }
    // The list of ended loads has to be empty at the start, since only its length is compared.
    // Failed loads count as well, so tests check for the open scene themselves.
    void LoadAll(const std::vector<std::string>& names) {
        for (const auto& name : names) Load(name);
        EXPECT_TRUE(Soon([&] { return ended.size() == names.size(); }, 200));
        ended.clear();
    }
    bool IsOpen(const std::string& name) { return bool(world.engine.Find("Main " + name)); }
    static bool IsHeld(const std::string& name) { return WebGLBundleCache::IsExistsBundle("scenes/" + name); }

    std::vector<std::string> ended;
};

TEST_F(SceneLoadsTest, SingleScenesLoadOneAfterAnotherAndAFailedOneLetsTheNextRun) {
    AddScenes({"a", "b", "c"});
    AddArchives({"scenes/empty"});  // holds no scene
    Publish();
    // Two of these fail in different ways: "missing" has no archive at all, while "empty" has one
    // without a scene in it.
    for (const char* name : {"a", "b", "missing", "empty", "c"}) Load(name);
    EXPECT_TRUE(Soon([&] { return !ended.empty(); }));
    EXPECT_TRUE(IsOpen("a"));
    // Taken right after the first callback: the second archive isn't there yet, so its load didn't
    // run alongside the first.
    EXPECT_FALSE(IsHeld("b"));
    EXPECT_TRUE(Soon([&] { return ended.size() == 5; }, 100));
    EXPECT_THAT(ended, ElementsAre("a", "b", "missing failed", "empty failed", "c"));
    EXPECT_FALSE(IsOpen("a"));
    EXPECT_FALSE(IsHeld("empty"));
    EXPECT_TRUE(world.Logged("[SceneLoads] LoadSceneInSceneItem Fail, scenes/missing, missing, Single"));
}

TEST_F(SceneLoadsTest, FailedDependencyGivesBackWhatCame) {
    AddScenes({"a"}, {"gone"});
    Publish();
    Load("a", SceneMode::Additive);
    EXPECT_TRUE(Soon([&] { return !ended.empty(); }, 200));
    EXPECT_THAT(ended, ElementsAre("a failed"));
    EXPECT_FALSE(IsHeld("a"));
    // An additive scene that is already known makes LoadScene throw, so getting through here shows
    // that the failed one was forgotten.
    Load("a", SceneMode::Additive);  // isn't refused as known
}

TEST_F(SceneLoadsTest, CallbackMayAskForTheNextScene) {
    AddScenes({"a", "b"});
    Publish();
    Load("b");
    // The callback doesn't add "missing" to the list but asks for another scene from inside the
    // running one, so two entries are expected, not three.
    SceneLoads::LoadScene("scenes/missing", "missing", SceneMode::Single,
                          Callback_bool([this](bool) { Load("a"); }));
    EXPECT_TRUE(Soon([&] { return ended.size() == 2; }, 100));
    EXPECT_THAT(ended, ElementsAre("b", "a"));
}

TEST_F(SceneLoadsTest, OldSingleScenesGoByTheDevicesMemory) {
    AddScenes({"a", "b", "c", "d", "e", "f", "empytscene"});
    Publish();
    WebGLMemory::memoryCapacity = MemoryCapacity::Big;
    LoadAll({"a", "b", "c", "d", "empytscene", "e"});
    // This one isn't kept even with big memory, where "a", an older scene, still is.
    EXPECT_FALSE(IsHeld("empytscene"));  // went before the next one
    EXPECT_TRUE(IsHeld("a"));
    WebGLMemory::memoryCapacity = MemoryCapacity::Normal;
    LoadAll({"f"});
    std::string held;
    for (const char* name : {"a", "b", "c", "d", "e", "f"})
        if (IsHeld(name)) held += name;
    // With normal memory four archives remain, counting that of the open scene: of a to f the
    // oldest two, a and b, go.
    EXPECT_EQ(held, "cdef");
}

TEST_F(SceneLoadsTest, LowMemoryDropsArchivesOnceNobodyElseUsesThem) {
    AddScenes({"a"}, {"shared"});
    AddArchives({"shared"});
    Publish();
    WebGLMemory::memoryCapacity = MemoryCapacity::Low;
    // Stands for another user of the shared archive. As long as it holds on, updates leave the
    // archive alone; the first update after its release drops it.
    Hold("shared");
    LoadAll({"a"});
    EXPECT_FALSE(IsHeld("a"));
    SceneLoads::Update();
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("shared"));
    WebGLBundleCache::ReleaseAssetBundle("shared");
    SceneLoads::Update();
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("shared"));
    EXPECT_TRUE(IsOpen("a"));
}

TEST_F(SceneLoadsTest, AdditiveScenesJoinTheOpenOnes) {
    AddScenes({"a", "b", "c"});
    Publish();
    LoadAll({"a"});
    Load("b", SceneMode::Additive);
    Load("c", SceneMode::Additive);
    // Refused while the first request for "b" is still on its way. It throws instead of calling
    // back, so only two loads end.
    EXPECT_THROW(Load("b", SceneMode::Additive), std::invalid_argument);
    EXPECT_TRUE(Soon([&] { return ended.size() == 2; }));
    EXPECT_TRUE(IsOpen("a") && IsOpen("b") && IsOpen("c"));
    // Unloads through the engine and not through SceneLoads; it is checked after the next frame.
    world.engine.resources->scenes.Unload("b");
    Frame();
    EXPECT_TRUE(IsOpen("a") && !IsOpen("b") && IsOpen("c"));
}

TEST_F(SceneLoadsTest, RestartDuringALoadLeavesNothingOfIt) {
    AddScenes({"a", "b"});
    Publish();
    // At every moment of the load, from the request to the scene's opening.
    for (int frames = 0; frames < 6; ++frames) {
        Load("a");
        Load("b");
        // Stops early once "a" has ended, so the restart then falls between the two loads or into
        // the second.
        for (int i = 0; i < frames && ended.empty(); ++i) Frame();
        ended.clear();
        SceneLoads::OnGameStop();
        SceneLoads::Initialize();
        // Time for anything left of the old loads to come through; none of their callbacks may
        // run.
        Frames(10);
        EXPECT_TRUE(ended.empty()) << frames;
        // Both names have to load again after the restart. "a" comes last this time, as a single
        // scene closes the one before it.
        LoadAll({"b", "a"});
        EXPECT_TRUE(IsOpen("a")) << frames;
    }
}

TEST_F(SceneLoadsTest, ScenesOfAnUnloadedArchiveNeverOpen) {
    AddScenes({"a"});
    Publish();
    Hold("scenes/a");
    auto kept = engine::SceneObject::Create("kept");
    auto& scenes = world.engine.resources->scenes;
    EXPECT_TRUE(scenes.Load(WebGLBundleCache::PeekAssetBundle("scenes/a"), "a", SceneMode::Single));
    // The load was accepted but the scene hasn't opened yet. With its archive gone it must not
    // open, nor may it close what is there, although it was asked for as a single scene.
    world.engine.archives->UnloadAll(true);
    world.Step();
    EXPECT_TRUE(kept);
    EXPECT_FALSE(IsOpen("a"));
}

TEST_F(SceneLoadsTest, PackagedScenesOpenByName) {
    for (const char* name : {"first", "second"})
        world.folder.Write("packaged/scenes/" + std::string(name) + ".json",
                           R"({"objects":[{"name":"Main )" + std::string(name) + "\"}]}");
    world.engine.scenes = {"first", "second"};
    auto& scenes = world.engine.resources->scenes;
    // "third" isn't in the engine's list of scenes, so the load is refused at once with false.
    EXPECT_FALSE(scenes.Load("third", SceneMode::Single));
    EXPECT_TRUE(scenes.Load("second", SceneMode::Single));
    EXPECT_TRUE(scenes.Load("first", SceneMode::Additive));
    world.Step();
    EXPECT_TRUE(IsOpen("first") && IsOpen("second"));
    scenes.Unload("first");
    world.Step();
    EXPECT_TRUE(!IsOpen("first") && IsOpen("second"));
}

}  // namespace
