// The whole client under a player who does everything at once: loads, cancels, releases, re-parents and
// destroys at random, on a bad network, with little memory, over many restarts. A short run by default; a
// long one, or another, with SOAK_FRAMES and SOAK_SEED in the environment.
#include <gtest/gtest.h>

#include <iostream>
#include <random>
#include <set>
#include <unordered_map>

#include "assets/AssetRecords.h"
#include "assets/ImageAttach.h"
#include "assets/MaterialDatas.h"
#include "assets/RawImageAttach.h"
#include "assets/SceneObjects.h"
#include "assets/TypedPools.h"
#include "base/Format.h"
#include "core/RunNumber.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/SpriteAtlas.h"
#include "support/AuthoredArchive.h"
#include "support/Soak.h"
#include "support/TestClient.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;

namespace {

// Archives refer to their neighbours in a ring, so archive 39 leads back to archive 0.
// ChangeNetwork picks archives by the last digit of their names; with 40 archives each of the ten
// digits covers four of them.
constexpr int ArchiveCount = 40;
// No archive contains "missing". Create takes index 2 on purpose, now and then, to ask for a
// template that cannot load; Any(2) draws from the two that exist.
constexpr const char* Templates[] = {"statue", "panel", "missing"};

std::string ArchiveName(int index) { return "things/" + std::to_string(index); }

// Each archive has a statue, whose meshes and pictures lie in others, and a panel with pictures.
void AddThings(content::Release& release) {
    auto& materials = release.configuration.materials;
    auto& strings = release.configuration.strings;
    release.AddArchive(
        "shaders",
        content::ArchiveWriter("shaders")
            .AddAuthored("lit", R"({"type":"Engine.Shader"})")
            .AddAuthored("lit.mat",
                         R"({"type":"Engine.Material","shader":{"archive":"shaders","asset":"lit"}})")
            .Write());
    materials.AddShader("Lit", {});
    for (int i = 0; i < ArchiveCount; ++i) {
        const std::string name = ArchiveName(i), next = ArchiveName((i + 1) % ArchiveCount);
        // For archive 3, "_Main" names things/4/picture together with things/3/small, and "_Bump"
        // names things/3/small alone. One material thus needs two archives and uses one texture
        // twice.
        const int32_t material = materials.Add(
            {.shader = "Lit",
             .keywords = {},
             .properties = {},
             .textures = {{"_Main", next + "/picture", name + "/small"}, {"_Bump", name + "/small", ""}}});
        const std::string statue = base::Format(
            R"({"name":"statue","components":[{"type":"Engine.MeshRenderer"},{"type":"Engine.MeshFilter"},
                {"type":"QelEngine.WebGL.MeshAttach","meshs":[{"renderer":"","guidStrId":{0}}]},
                {"type":"QelEngine.WebGL.MaterialAttach","renderers":[{"renderer":"","materialId":{1}}],
                 "materials":[{"materialId":{1}}]}]})",
            strings.Id(next + "/mesh"), material);
        const std::string panel = base::Format(
            R"({"name":"panel","components":[{"type":"Engine.RectTransform"},{"type":"Engine.UI.RawImage"},
                {"type":"QelEngine.WebGL.RawImageAttach","bundleName":"{0}","assetName":"picture"}],
                "children":[{"name":"icon","components":[{"type":"Engine.RectTransform"},
                {"type":"Engine.UI.Image"},
                {"type":"QelEngine.WebGL.ImageAttach","bundleName":"{1}","assetName":"a"}]}]})",
            next, name);
        const std::string atlas = base::Format(
            R"({"type":"Engine.SpriteAtlas","entries":[
                {"name":"a","texture":{"archive":"{0}","asset":"page"},"rect":[0,0,32,16]},
                {"name":"b","texture":{"archive":"{0}","asset":"page"},"rect":[32,0,32,16]}]})",
            name);
        const std::string texture = R"({"type":"Engine.Texture","width":256,"height":256})";
        test::AddAuthoredArchive(
            release, name,
            {{"statue", statue},
             {"panel", panel},
             {"images_atlas.spriteatlas", atlas},
             {"picture", texture},
             {"small", texture},
             {"page", texture},
             {"mesh", R"({"type":"Engine.Mesh","vertexCount":100,"attributeCount":3,"indexCounts":[300]})"},
             {"clip", R"({"type":"Engine.AnimationClip"})"}});
        // Archives 0, 4, 8 and so on up to 36 also declare the next one as a dependency. Their
        // neighbours declare none, so the dependencies cannot form a circle although the assets
        // do. This must follow AddAuthoredArchive, because back() has to be the archive just
        // added.
        if (i % 4 == 0) release.configuration.archives.back().dependencies = {next};
    }
}

// Plays rounds of random actions and keeps its own account of what it has asked for: objects and
// assets hold the request ids that still have to be given back. Callbacks arrive during
// client.Step or inside the request itself, and may release, create or restart in turn. The
// methods therefore take an id out of the account before releasing it, and compare run numbers
// before adding one. Step watches the log, LetGo checks that nothing stays held, and Measure
// compares the heap between runs.
class Soak {
public:
    // The seed fixes the sequence of draws. A draw added or removed anywhere shifts all later
    // ones, so the same seed then plays a different run.
    explicit Soak(int seed) : random(uint32_t(seed)) {
        client.server.addContent = AddThings;
        client.server.firstArchives.push_back("shaders");
        client.server.Publish();
        // The device asks through this hook, so assigning memoryMb is enough to change the memory
        // pressure. It captures this, so the Soak must stay where it was constructed.
        client.engine.device.reservedMemory = [this] { return memoryMb << 20; };
        Play();
    }

    void Run(int frames) {
        // The frame limit is looked at between rounds, not within one, so a run goes past it: a
        // round begun at frame 2999 of 3000 still plays its 500 to 1499 frames.
        while (frame < frames && !testing::Test::HasFailure()) {
            for (int end = frame + 500 + Any(1000); frame < end && !testing::Test::HasFailure();) {
                for (int actions = Any(5); actions > 0; --actions) Act();
                // 49 steps of 50 are an ordinary frame. The other one jumps by 0 to 39 whole
                // seconds, so that timeouts and delayed unloading meet large and zero time steps
                // too.
                Step(Any(50) ? 1.0f / 60 : float(Any(40)));
            }
            // Two rounds of three are cleared up first. The third restarts with requests pending
            // and objects alive, so the restart itself has to get rid of them, and Measure sees it
            // if it doesn't.
            if (Any(3)) LetGo();
            Restart();
            Play();
            Measure();
        }
    }

private:
    // ---- time and restarts ----

    void Step(float seconds = 1.0f / 60) {
        client.Step(seconds);
        ++frame;
        for (const std::string& line : client.log)
            if (IsFault(line)) ADD_FAILURE() << "frame " << frame << ": " << line;
        client.log.clear();
        // An action or a callback may have restarted the client. Without waiting here, the next
        // actions would run against a root that is gone or has not started yet.
        if (!GameRoot::Instance || GameRoot::Instance != root) Play();  // somebody restarted
    }
    // The exempt message is tested first, so it passes even if the line also contains "BigBug". It
    // says that an asset was released elsewhere, which LoadAsset brings about by destroying assets
    // that the pools still hold.
    static bool IsFault(const std::string& line) {
        if (line.find("资源已被其他地方释放") != line.npos) return false;  // see LoadAsset
        return line.find("BigBug") != line.npos || line.starts_with("[exception]");
    }
    // The ids belong to the run that ends here, so they are dropped without being released; in the
    // next run they would stand for other requests or none.
    void Restart() {
        if (GameRoot::Instance) GameRoot::Instance->Restart();
        objects.clear();
        assets.clear();
        parents.clear();
    }
    // Until the next run has started.
    void Play() {
        // Waits for a root that differs from the one last seen, since after a restart the old one
        // can still be in place for a while. At the first call root is null, so the first started
        // root will do. These steps are not counted in frame.
        for (int i = 0; i < 1000; ++i) {
            client.Step();
            if (GameRoot::Instance && GameRoot::Instance != root && GameRoot::Instance->HasStarted()) {
                root = GameRoot::Instance;
                // The capacity is chosen anew for each run, and set before Initialize so that it
                // starts from the new value.
                WebGLMemory::memoryCapacity = MemoryCapacity(Any(3));
                WebGLMemory::Initialize();
                return;
            }
        }
        ADD_FAILURE() << "the client didn't come back, frame " << frame;
    }

    // ---- what a player does ----

    void Act() {
        static constexpr struct {
            int share;
            void (Soak::*act)();
        } Actions[] = {{6, &Soak::Create},       {3, &Soak::LoadAsset},     {4, &Soak::ReleaseObject},
                       {2, &Soak::ReleaseAsset}, {1, &Soak::Reparent},      {1, &Soak::Switch},
                       {1, &Soak::Destroy},      {1, &Soak::ChangeNetwork}, {1, &Soak::ChangeMemory}};
        // The shares add up to 20, the range of the draw; keep the two equal, or some draws do
        // nothing or the last actions are never reached. A draw of 10 goes 10 - 6 = 4, 4 - 3 = 1,
        // 1 - 4 = -3 and so picks ReleaseObject.
        int left = Any(20);
        for (const auto& [share, act] : Actions)
            if ((left -= share) < 0) return (this->*act)();
    }
    void ChangeMemory() {
        memoryMb = Any(1300);
        WebGLLoadUtility::SetIsUseUIHighPriority(Any(2));
    }
    // Gives 0 to count - 1. The count must be positive, as a remainder by zero is undefined;
    // callers that pick from a container check first that it isn't empty.
    int Any(int count) { return int(random() % uint32_t(count)); }
    std::string AnyArchive() { return ArchiveName(Any(ArchiveCount)); }
    LoadPriority AnyPriority() { return LoadPriority(Any(MaxPriorityCount)); }
    template <class Map>
    auto AnyOf(Map& map) {
        return std::next(map.begin(), Any(int(map.size())));
    }
    // An entry in objects can be null, while its request is pending or after its object was
    // destroyed; then a parent is taken instead. Parents are made as needed, up to five. A parent
    // may have been destroyed too, so the result can be null.
    Ref<SceneObject> AnyObject() {
        const auto object = objects.empty() ? Ref<SceneObject>() : AnyOf(objects)->second;
        if (object && Any(2)) return object;
        if (parents.size() < 5) parents.push_back(SceneObject::Create("parent"));
        return parents[size_t(Any(int(parents.size())))];
    }

    void Create() {
        const auto parent = Any(3) ? AnyObject() : nullptr;
        if (!Any(20)) {  // what can be had at once is known only by itself
            const auto go = SceneObjects::TryGetOrCreate(AnyArchive(), Templates[Any(2)], true);
            // Half of the time the object is already marked for destruction when it is given back,
            // so ReleaseInObj has to cope with both. The object goes into no account, and an
            // ordinary request follows in any case.
            if (go && Any(2)) engine::Destroy(go);
            if (go) SceneObjects::ReleaseInObj(go);
        }
        const auto complete = [this, run = RunNumber::Current()](int32_t id, const Ref<SceneObject>& go) {
            // A callback from before a restart must not reach the new run, where its id would be
            // entered among the ids of other requests.
            EXPECT_EQ(run, RunNumber::Current());
            if (!go) return;
            objects[id] = go;
            if (!Any(20)) ReleaseObject();
            if (!Any(20)) Create();
            // Restarting from inside a callback is the hardest moment for the pools, as their own
            // code is still on the stack. It is rare, so that most rounds last their full length.
            if (!Any(2000)) Restart();
        };
        const auto make = Any(2) ? &SceneObjects::CreateInId : &SceneObjects::CreateAndAttachInId;
        const std::string archive = AnyArchive(), asset = Templates[Any(50) ? Any(2) : 2];
        const int32_t run = RunNumber::Current();
        const int32_t id =
            make(StringPool::LuaStringToId(archive), StringPool::LuaStringToId(asset), Any(4) > 0, complete,
                 AnyPriority(), parent ? Ref<engine::Transform>(&parent->Transform()) : nullptr);
        // If make called complete at once, the object is already entered and try_emplace leaves it
        // there. If that callback restarted the client, the id belongs to the old run and is not
        // entered.
        if (run == RunNumber::Current()) objects.try_emplace(id);
    }
    void ReleaseObject() {
        if (objects.empty()) return;
        // The id leaves the map before Release is called, so a nested call cannot pick it again,
        // and the loop in LetGo gets shorter with each turn. Where the object is still null, this
        // withdraws the pending request.
        const int32_t id = objects.extract(AnyOf(objects)).key();
        SceneObjects::Release(
            id, Any(3) ? Callback_SceneObject() : [](const Ref<SceneObject>&) {}, !Any(3));
    }
    void LoadAsset() {
        static constexpr std::pair<const char*, const base::TypeInfo*> Kinds[] = {
            {"picture", &engine::Texture::Info},
            {"mesh", &engine::Mesh::Info},
            {"clip", &engine::AnimationClip::Info},
            {"statue", &SceneObject::Info},
            {"images_atlas.spriteatlas", &engine::SpriteAtlas::Info}};
        const auto [name, type] = Kinds[Any(int(std::size(Kinds)))];
        const int32_t run = RunNumber::Current();
        const bool isTemplate = type == &SceneObject::Info;
        const int32_t id =
            (isTemplate ? &AssetLoadPools::LoadAssetAttachInId : &AssetLoadPools::LoadAssetInId)(
                StringPool::LuaStringToId(AnyArchive()), StringPool::LuaStringToId(name), *type,
                [this, run](int32_t, const Ref<engine::Object>& asset) {
                    EXPECT_EQ(run, RunNumber::Current());
                    // Destroys an asset behind the pool's back, while its id stays in the account
                    // and is still released later. The cast limits this to what is an
                    // engine::Asset.
                    if (!Any(20) && engine::Cast<engine::Asset>(asset)) engine::Destroy(asset);
                    if (!Any(20)) ReleaseAsset();
                },
                AnyPriority(), Any(2));
        // An id of 0 is not a request that could be released, so it is left out, as is an id from
        // before a restart.
        if (id && run == RunNumber::Current()) assets.push_back(id);
    }
    void ReleaseAsset() {
        if (assets.empty()) return;
        // The chosen id is swapped to the end so that removing it moves no others; their order has
        // no meaning. It is gone from the list before Release runs.
        std::swap(assets[size_t(Any(int(assets.size())))], assets.back());
        const int32_t id = assets.back();
        assets.pop_back();
        AssetLoadPools::Release(id);
    }
    void Reparent() {
        // The two draws are independent, so an object can be offered itself or its own descendant
        // as a parent. One time in five it goes to the top level.
        if (const auto object = AnyObject()) object->SetParent(Any(5) ? AnyObject() : nullptr);
    }
    void Switch() {
        const auto object = AnyObject();
        if (!object) return;
        object->SetActive(!object->IsActiveSelf());
        // The new picture is requested whether or not the last one has arrived, so loads are
        // replaced halfway. When the object is one of the parents, the loop below reaches the
        // icons of the panels beneath it.
        if (const auto image = object->Get<RawImageAttach>()) image->LoadTexture(AnyArchive(), "picture", {});
        for (const auto& image : object->GetInChildren<ImageAttach>(true))
            image->LoadSprite(AnyArchive(), Any(2) ? "a" : "b", {});
    }
    void Destroy() {
        const auto object = AnyObject();
        Any(2) ? engine::Destroy(object) : engine::DestroyImmediate(object);
        // Only parents are cleared out. A destroyed object keeps its entry in objects, because its
        // request still has to be released by id.
        std::erase_if(parents, [](const auto& parent) { return !parent; });
    }

    // Some archives at a time are missing, cut off, damaged or late at the server. The device has lost all.
    void ChangeNetwork() {
        // Must come before troubled changes: Serve works on the current digit, so the previous
        // group would otherwise keep its bad replies.
        EndTrouble();
        std::filesystem::remove_all(client.engine.folders.persistent / "things");
        troubled = AnyArchive().back();
        // The kind is drawn once and holds for the whole group. Kind 4 serves the files as they
        // are, so that the lost local copies are the only trouble.
        Serve([kind = Any(5)](const std::string& file) -> test::HttpReply {
            switch (kind) {
                case 0:
                    return {.status = 503};
                case 1:
                    return {.body = file, .cutAfter = file.size() / 2};
                case 2:
                    return {.body = std::string(file.size(), 'x')};
                case 3:
                    return {.body = file, .withholdAfter = file.size() / 2};
                default:
                    return {.body = file};
            }
        });
    }
    void EndTrouble() {
        Serve([](const std::string& file) { return test::HttpReply{.body = file}; });
        client.server.Release();
    }
    // The troubled archives are those whose names end alike.
    void Serve(const std::function<test::HttpReply(const std::string&)>& reply) {
        // The character before the first underscore is the last digit of the archive's number: a
        // path beginning "things/17_" gives '7', which also takes in 7, 27 and 37. Paths under
        // "things/" must contain an underscore, and archive names none, for this to hold.
        for (const auto& [path, bytes] : client.server.files)
            if (path.starts_with("things/") && path[path.find('_') - 1] == troubled)
                client.server.On("/game/" + path, reply({bytes.begin(), bytes.end()}));
    }

    // ---- what must be left ----

    // Everything is given back, and nobody holds anything any more.
    void LetGo() {
        // Loads stuck at the server could not finish or be dropped otherwise, and the wait below
        // would run out.
        EndTrouble();
        while (!objects.empty()) ReleaseObject();
        while (!assets.empty()) ReleaseAsset();
        for (const auto& parent : std::exchange(parents, {})) engine::Destroy(parent);
        memoryMb = 1100;
        // The first 100 steps cover 10 seconds finely, then steps of 5 seconds let long delays
        // pass quickly. At most 1500 steps are made, and the wait ends as soon as IsEmpty holds.
        for (int i = 0; i < 1500 && !IsEmpty(); ++i) Step(i < 100 ? 0.1f : 5);
        EXPECT_TRUE(IsEmpty()) << Describe() << "frame " << frame;
        memoryMb = 0;
    }
    // Only what couldn't be loaded is remembered.
    static bool IsEmpty() {
        using LoadState = WebGLAssetPools::LoadState;
        // Collects the archives that may stay open: these two, and those that a remaining record
        // names, with their dependencies. A set counts an archive once though several pools record
        // it. If things/4 is recorded with things/5 as its dependency, four archives are allowed.
        std::set<std::string> archives{"misc/bundle", "shaders"};
        for (const auto& pool : AssetRecords::running)
            if (const auto records = pool.lock())
                for (const auto& [name, bundle] : records->abDic) {
                    archives.insert(name);
                    for (const auto& dependency : bundle->depAbItems) archives.insert(dependency->bundleName);
                    // A record may remain if nobody holds it and either the asset or its archive
                    // failed to load. A loaded asset with no references left still counts as not
                    // empty, so LetGo goes on waiting until it is unloaded.
                    for (const auto& [asset, item] : bundle->assets)
                        if (item->refCount || (item->loadState != LoadState::LoadFail &&
                                               bundle->loadState != LoadState::LoadFail))
                            return false;
                }
        return SceneObjects::GetCounts().goCount == 0 && MaterialDatas::GetCounts().usingMaterialCount == 0 &&
               WebGLBundleCache::GetTotals().totalAbCount <= int32_t(archives.size());
    }
    static std::string Describe() {
        std::string text = base::Format(
            "objects {0}, materials {1}, archives {2}\n", SceneObjects::GetCounts().goCount,
            MaterialDatas::GetCounts().usingMaterialCount, WebGLBundleCache::GetTotals().totalAbCount);
        for (const auto& pool : AssetRecords::running)
            if (const auto records = pool.lock())
                for (const auto& [name, bundle] : records->abDic) {
                    text += base::Format("{0} state {1}:", name, int(bundle->loadState));
                    for (const auto& [asset, item] : bundle->assets)
                        text += base::Format(" {0} state {1} held {2},", asset, int(item->loadState),
                                             item->refCount);
                    text += "\n";
                }
        return text;
    }
    void Measure() {
        // The server's record of calls grows with the length of the test, so it is dropped before
        // the heap is read.
        client.server.ForgetCalls();
        const size_t now = test::HeapInUse();
        std::cout << "frame " << frame << ": " << now / 1024 << " KiB\n";
        if (!heapAtFirst) heapAtFirst = now;
        // Compares with the first reading, not the last one, so that a small leak in each run adds
        // up until it shows. A first reading of 50000 KiB allows anything below 55000.
        EXPECT_LT(now, heapAtFirst + heapAtFirst / 10) << "frame " << frame;
    }

    // Declared first, so it is destroyed last, after the references held by the members below.
    test::TestClient client{""};
    std::mt19937 random;
    Ref<GameRoot> root;
    int frame = 0;
    int64_t memoryMb = 0;
    size_t heapAtFirst = 0;  // as the second run began
    // The last digit of the archives that Serve changes; EndTrouble needs it to find them again.
    char troubled = '0';
    std::unordered_map<int32_t, Ref<SceneObject>> objects;  // by request; null until it is made
    std::vector<int32_t> assets;
    std::vector<Ref<SceneObject>> parents;
};

TEST(Soak, LeavesNothingBehind) {
    const int seed = test::FromEnvironment("SOAK_SEED", 1);
    // Printed so that a failed run can be repeated with the same seed.
    std::cout << "SOAK_SEED=" << seed << "\n";
    Soak(seed).Run(test::FromEnvironment("SOAK_FRAMES", 3000));
}

}  // namespace
