// One pass over the pools while nothing happens: what is loaded must cost next to nothing. And scene objects
// made again, beside the engine's bare work on the same trees.
#include <benchmark/benchmark.h>

#include <chrono>

#include "Profiles.h"
#include "assets/BakeMeshPools.h"
#include "assets/SceneObjects.h"
#include "assets/SkeletonDataPools.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TypedPools.h"
#include "content/ArchiveWriter.h"
#include "content/Release.h"
#include "core/QELTime.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "engine/Engine.h"
#include "render/RegisterTypes.h"

using namespace QelEngine::WebGL;

// World starts an engine and runs through Starts, and its destructor runs through Stops. Pass
// fills the pools with FillAll and then times UpdateAll alone, with no frame between passes. The
// second half puts a thousand trees into the scene again and again: CreateAgain times either
// FromPool, which asks SceneObjects for them, or ByEngine, which only activates and reparents the
// trees it has. The pools are reached through static functions, so one World has to end before the
// next begins.
static constexpr void (*Starts[])() = {
    &AssetLoadPools::Initialize,    &AnimationClipPools::Initialize, &AvatarPools::Initialize,
    &SkeletonDataPools::Initialize, &TexturePools::Initialize,       &SpriteAtlasPools::Initialize,
    &SpritePools::Initialize,       &MeshPools::Initialize,          &BakeMeshPools::Initialize,
    &TemplatePools::Initialize,     &SceneObjects::Initialize};
// One entry for each pool in Starts, with ClearInEveryFrame ahead of them. A pool missing here
// would be started but not measured.
static constexpr void (*Updates[])() = {&WebGLAssetPools::ClearInEveryFrame,
                                        &AssetLoadPools::Update,
                                        &SceneObjects::Update,
                                        &AnimationClipPools::Update,
                                        &AvatarPools::Update,
                                        &MeshPools::Update,
                                        &BakeMeshPools::Update,
                                        &SpritePools::Update,
                                        &SpriteAtlasPools::Update,
                                        &SkeletonDataPools::Update,
                                        &TexturePools::Update,
                                        &TemplatePools::Update};
// SceneObjects starts after the asset pools but stops ahead of all those with assets of one kind,
// and the cache of archives goes last.
static constexpr void (*Stops[])() = {
    &AssetLoadPools::OnGameStop, &SceneObjects::OnGameStop,      &AnimationClipPools::OnGameStop,
    &AvatarPools::OnGameStop,    &SkeletonDataPools::OnGameStop, &TemplatePools::OnGameStop,
    &TexturePools::OnGameStop,   &SpriteAtlasPools::OnGameStop,  &SpritePools::OnGameStop,
    &MeshPools::OnGameStop,      &BakeMeshPools::OnGameStop,     &WebGLBundleCache::OnGameStop};

// `count` assets in archives of 100, every second one held.
template <class Pools>
static void Fill(const std::string& kind, const std::string& json, int64_t count) {
    // Only whole archives are made: 400 textures fill four, while 50 templates would give none.
    for (int64_t archive = 0; archive < count / 100; ++archive) {
        const std::string name = kind + std::to_string(archive);
        content::ArchiveWriter writer(name);
        for (int i = 0; i < 100; ++i) writer.AddAuthored(std::to_string(i), json);
        WebGLBundleCache::CacheAssetBundle(name, engine::Archive::Open(writer.Write()), 1);
        for (int i = 0; i < 100; ++i) {
            Pools::TryGetOrLoad(name, std::to_string(i), LoadPriority::WxSync, false);
            // The odd ones are given back, so a pass meets 50 held and 50 released assets from
            // each archive.
            if (i % 2) Pools::Release(name, std::to_string(i));
        }
    }
}

// An engine with the pools at work.
class World {
public:
    // The engine has run a frame and QELTime is up to date before any pool starts, and so are the
    // shared buffers and the archive cache in place.
    World() : folder(std::filesystem::temp_directory_path()), engine({folder, folder}) {
        engine.log.enabled = false;
        engine.Frame();
        QelEngine::QELTime::Update();
        WebGLSharedBuffers::Initialize();
        WebGLBundleCache::Initialize();
        for (auto start : Starts) start();
    }
    ~World() {
        for (auto stop : Stops) stop();
    }
    void NextFrame() {
        engine.Frame();
        QelEngine::QELTime::Update();
        SceneObjects::Update();
    }

    const std::filesystem::path folder;
    engine::Engine engine;
};

// `count` assets of four kinds, and half as many objects.
static void FillAll(int64_t count) {
    Fill<TexturePools>("texture", R"({"type":"Engine.Texture"})", count * 4 / 10);
    Fill<MeshPools>("mesh", R"({"type":"Engine.Mesh"})", count * 3 / 10);
    Fill<AnimationClipPools>("clip", R"({"type":"Engine.AnimationClip"})", count * 2 / 10);
    Fill<TemplatePools>("template", R"({"name":"template"})", count / 10);
    // All of these come from one template, which Fill leaves held because its index is even. Its
    // archive exists only if count / 10 reaches 100, so count must be at least 1,000: that makes
    // 400, 300, 200 and 100 assets, and 500 objects.
    for (int64_t i = 0; i < count / 2; ++i) SceneObjects::TryGetOrCreate("template0", "0", true);
}

static void UpdateAll() {
    for (auto update : Updates) update();
}

static void Pass(benchmark::State& run) {
    World world;
    FillAll(run.range(0));
    run.counters["assets"] = TexturePools::GetCount() + MeshPools::GetCount() +
                             AnimationClipPools::GetCount() + TemplatePools::GetCount();
    run.counters["objects"] = SceneObjects::GetCounts().goCount;

    for (auto _ : run) UpdateAll();
}
BENCHMARK(Pass)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMicrosecond);

static void PassWithProfiles(benchmark::State& run) {
    World world;
    FillAll(10'000);
    RunWithProfiles(run, &UpdateAll);
}
BENCHMARK(PassWithProfiles)->Unit(benchmark::kMicrosecond);

// ---- a thousand objects again and again ---------------------------------------------------------

static const std::string TreeArchive = "effects/bundle_of_trees";
static constexpr int TemplateCount = 10, ObjectsOfEach = 100;

// Templates with drawn parts, as an effect or a small character has them; in archives that are here.
static void AddTemplates(int64_t parts, const std::string& components = "") {
    // The text stays open, and each asset closes it with "]}" below. What components holds goes in
    // as it stands, so it has to be the inside of a JSON list, or empty.
    std::string json = R"({"name":"tree","components":[)" + components + R"(],"children":[)";
    for (int64_t i = 0; i < parts; ++i)
        json +=
            std::string(i ? "," : "") +
            R"({"name":"part","components":[{"type":"Engine.MeshFilter"},{"type":"Engine.MeshRenderer"}]})";
    content::ArchiveWriter writer(TreeArchive);
    for (int i = 0; i < TemplateCount; ++i) writer.AddAuthored(std::to_string(i), json + "]}");
    content::Release release("v1");
    release.AddArchive(TreeArchive, writer.Write());
    // The file's name ends in the release's version, so it has to change along with "v1"; at()
    // throws if there is no such file.
    auto tables = std::make_shared<content::Bytes>(release.Files().at("lzmas/initcfg_brotli_v1"));
    WebGLInitCfgLzmaBundle::ReadLzma("", "", WebGLSharedBuffers::Wrap(tables, ""), "");
    WebGLBundleCache::CacheAssetBundle(TreeArchive, engine::Archive::Open(writer.Write()), 1);
}

using Objects = std::vector<engine::Ref<engine::SceneObject>>;

static void FromPool(Objects& objects, const engine::Ref<engine::Transform>& parent) {
    objects.clear();
    // The callers go through objects right after FromPool returns, so they count on every Create
    // having called back by then; that's why the priority is Sync.
    const Callback_int_SceneObject keep = [&](int32_t, const auto& go) { objects.push_back(go); };
    for (int i = 0; i < TemplateCount; ++i) {
        const std::string assetName = std::to_string(i);
        for (int n = 0; n < ObjectsOfEach; ++n)
            SceneObjects::Create(TreeArchive, assetName, true, keep, LoadPriority::Sync, parent);
    }
}

static void ByEngine(Objects& objects, const engine::Ref<engine::Transform>& parent) {
    // Works on the list as it finds it and never refills it. CreateAgain has FromPool fill it once
    // before the loop, for this variant too.
    for (const auto& go : objects) {
        go->SetActive(true);
        go->SetParent(&parent->Owner(), false);
    }
}

// Only the way back into the scene is timed.
template <auto& Create>
static void CreateAgain(benchmark::State& run) {
    World world;
    AddTemplates(run.range(0));
    const engine::Ref<engine::Transform> parent = &engine::SceneObject::Create("parent")->Transform();
    const auto hidden = engine::SceneObject::Create("hidden");
    hidden->SetActive(false);
    Objects objects;
    FromPool(objects, parent);
    for (auto _ : run) {
        // Neither way out is timed. Pooled trees go back through ReleaseInObj, while the bare ones
        // are hung under an inactive parent, which takes them out of the scene without touching
        // their own active flags.
        for (const auto& go : objects)
            if (&Create == &FromPool)
                SceneObjects::ReleaseInObj(go);
            else
                go->SetParent(hidden, false);
        const auto begin = std::chrono::steady_clock::now();
        Create(objects, parent);
        // With UseManualTime this is all that counts for the iteration, so the frame after it
        // stays out of the result.
        run.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
        world.NextFrame();
    }
    run.counters["objects"] = SceneObjects::GetCounts().goCount;
}
BENCHMARK(CreateAgain<ByEngine>)->Arg(20)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(CreateAgain<FromPool>)->Arg(20)->UseManualTime()->Unit(benchmark::kMicrosecond);

// Effects come and go: of all that the pools do, most profiles hear of this.
static void EffectsWithProfiles(benchmark::State& run) {
    World world;
    render::RegisterTypes(world.engine.types);
    AddTemplates(20, R"({"type":"QelEngine.QELEffect"})");
    const engine::Ref<engine::Transform> parent = &engine::SceneObject::Create("parent")->Transform();
    Objects objects;
    // Unlike CreateAgain, this times the release as well. In the very first call objects is empty,
    // so 1,000 are created and none released; over many rounds the median keeps that from showing.
    auto comeAndGo = [&] {
        for (const auto& go : objects) SceneObjects::ReleaseInObj(go);
        FromPool(objects, parent);
    };
    RunWithProfiles(run, comeAndGo, [&] { world.NextFrame(); });
}
BENCHMARK(EffectsWithProfiles)->Unit(benchmark::kMicrosecond);
