// A player who hurries from scene to scene for a long time, on a bad network, with restarts in between.
#include <cstdlib>
#include <map>
#include <random>

#include "assets/AssetRecords.h"
#include "assets/MaterialDatas.h"
#include "assets/SceneObjects.h"
#include "delivery/WebGLBundleCache.h"
#include "scene/SceneWorld.h"

using namespace QelEngine::WebGL;

namespace {

constexpr const char* Names[] = {"a_main", "b_main", "c_main"};

class SceneSwitches : public test::SceneWorld {
protected:
    using Counts = std::map<std::string, int64_t>;

    SceneSwitches() {
        AddScene(Names[0], 10);
        AddScene(Names[1], 25);
        AddScene(Names[2], 40).cameras.clear();
        Start();
        atStart = Count();
    }

    static int64_t CountObjects(const engine::SceneObject& object) {
        int64_t count = 1;
        for (const engine::SceneObject* child : object.Children()) count += CountObjects(*child);
        return count;
    }
    // What is held by somebody; objects of effects that wait to be used again aren't.
    Counts Count() const {
        Counts counts{
            {"materials", MaterialDatas::GetCounts().usingMaterialCount},
            {"effects", SceneObjects::GetCounts().goCount - SceneObjects::GetCounts().goCountInPool},
            {"scene objects", Root() ? CountObjects(*Root()) : 0},
            {"other roots", int64_t(client.engine.Roots().size())}};
        for (const auto& pool : AssetRecords::running)
            if (const auto records = pool.lock())
                for (const auto& [name, bundle] : records->abDic)
                    for (const auto& [asset, item] : bundle->assets)
                        if (item->refCount && name != "effects")
                            counts["asset " + name + "/" + asset] += item->refCount;
        return counts;
    }
    // Gives them all back.
    Counts TakeArchives() const {
        Counts counts;
        for (const auto& [path, bytes] : client.server.files) {
            const std::string name = path.substr(0, path.rfind('_'));
            for (; WebGLBundleCache::IsExistsBundle(name) && counts[name] < 1000; ++counts[name])
                WebGLBundleCache::ReleaseAssetBundle(name);
        }
        return counts;
    }

    static void ExpectSame(Counts found, Counts expected) {
        for (const auto& [what, count] : found) expected.try_emplace(what);
        for (const auto& [what, count] : expected) EXPECT_EQ(found[what], count) << what;
    }

    // All have been seen, the last one twice: the second time its meshes are here already.
    Counts CountAtRest() {
        Repair();
        for (const char* name : {Names[2], Names[0], Names[1], Names[0]}) {
            while (!LoadNow(name) && !HasFailure()) {
            }
            for (int i = 0; i < 150; ++i) client.Step(0.1f);
        }
        return Count();
    }
    void Restart() {
        GameRoot::Instance->Restart();
        ended.clear();
        asked = 0;
        Repair();
        client.Steps(2);
        client.StepUntilPlaying();
        ExpectSame(Count(), atStart);
    }

    int Any(int count) { return int(random() % uint32_t(count)); }
    void Repair() {
        client.server.Release();
        for (const auto& [path, bytes] : client.server.files)
            if (path.starts_with("lzmas/") ? path.find("_main_") != path.npos : path.starts_with("scenes/"))
                client.server.On("/game/" + path, {.body = {bytes.begin(), bytes.end()}});
    }
    // A scene or some of its files fail, or are late. The device has lost all.
    void Trouble() {
        Repair();
        std::filesystem::remove_all(client.engine.folders.persistent / "scenes");
        std::filesystem::remove_all(client.engine.folders.persistent / "lzmas");
        for (const auto& [path, bytes] : client.server.files) {
            if (Any(3) || !(path.starts_with("scenes/") || path.find("_main_") != path.npos)) continue;
            const std::string body(bytes.begin(), bytes.end());
            client.server.On("/game/" + path, Any(2) ? test::HttpReply{.status = 503}
                                                     : test::HttpReply{.body = body, .withholdAfter = 9});
        }
    }

    Counts atStart;
    size_t asked = 0;
    std::mt19937 random{std::getenv("SOAK_SEED") ? uint32_t(std::atoi(std::getenv("SOAK_SEED"))) : 1};
};

TEST_F(SceneSwitches, LeaveNothingBehind) {
    const Counts once = CountAtRest(), archivesOnce = TakeArchives();
    Restart();
    for (int i = 0; i < 200; ++i) {
        if (!Any(5)) Trouble();
        Load(Names[Any(3)]);
        ++asked;
        for (int frames = Any(12); frames > 0; --frames) client.Step(Any(10) ? 1.0f / 60 : 1);
        if (!Any(25)) Restart();
    }
    Repair();
    EXPECT_TRUE(Soon([&] { return ended.size() == asked; }, 5000)) << ended.size() << " of " << asked;
    ExpectSame(CountAtRest(), once);
    // One that couldn't be had when its scene was fetched isn't kept for that.
    for (const auto& [name, count] : TakeArchives()) EXPECT_LE(count, archivesOnce.at(name)) << name;
    Restart();
    for (const std::string& line : client.log) {  // a late scene is worth such a line, too
        if (line.find("BigBug") == line.npos) continue;
        EXPECT_NE(line.find("未能在一帧内完成切场景"), line.npos) << line;
    }
}

}  // namespace
