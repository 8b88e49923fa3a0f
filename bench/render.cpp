// A frame of a full scene through the pipeline: 10,000 renderers of which 2,000 are in view, a sun with two
// cascades, 20 lamps, 200 effects, three cameras. And culling with sorting beside a bare loop over the same
// boxes and keys: at most 1.5 times its cost. A frame takes about 2 ms or less, at most 2.2 times that with
// twice as much in view, and allocates nothing a draw.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <new>
#include <random>

#include "InTurn.h"
#include "Profiles.h"
#include "app/ObjectLayers.h"
#include "assets/RegisterTypes.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "engine/Engine.h"
#include "engine/Visuals.h"
#include "render/QELEffect.h"
#include "render/RegisterTypes.h"
#include "render/TarnRenderPipelineAsset.h"
#include "root/Connections.h"

using namespace engine;
using namespace QelEngine;

// Village builds the scene and runs it until it's steady. Frame and FrameWithProfiles then time
// whole frames of it, and CullingAndSorting sets one camera's culling and drawing against a plain
// loop over the same boxes. The operator new below raises this counter, for the default array form
// too, and Frame divides its growth by the number of frames. The village draws its random numbers
// from one generator with a fixed seed, so the order in which things are added decides where they
// stand.
static int64_t allocations = 0;
[[gnu::noinline]] void* operator new(size_t size) {
    ++allocations;
    // malloc may answer a size of 0 with null, which would look like running out of memory.
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
// The memory comes from malloc, so delete has to be replaced as well, with and without a size.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

constexpr int Interface = 11;  // the layer "UIScene"

class Village {
public:
    explicit Village(int inView)
        : engine({std::filesystem::temp_directory_path(), std::filesystem::temp_directory_path()}) {
        engine.log.enabled = false;
        core::RegisterTypes(engine.types);
        assets::RegisterTypes(engine.types);
        render::RegisterTypes(engine.types);
        root::ConnectAreas();
        engine.layers = app::ObjectLayers();
        engine.graphics->SetPipelineAsset(Asset());
        QELEngine::OnFirstSceneLoaded();
        AddCameras();
        AddLights();
        // Makes the mesh and the material that AddEffect uses, so it has to come first.
        AddThings(inView);
        for (int i = 0; i < 200; ++i) AddEffect();
        for (int i = 0; i < 20; ++i) engine.Frame();  // until it runs evenly
    }
    ~Village() { QELEngine::DisposeEngine(); }

    // Declared ahead of the references below, so it's destroyed after them.
    Engine engine;
    Ref<Camera> camera;

private:
    static Ref<Shader> MakeShader(const char* name, int32_t queue, std::initializer_list<const char*> tags) {
        auto shader = CreateAsset<Shader>(name);
        shader->renderQueue = queue;
        // One string serves as the pass's name and as its tag, and gives the id; CullingAndSorting
        // asks for "Forward" through the same PropertyToID.
        for (const char* tag : tags) shader->passes.push_back({tag, tag, Shader::PropertyToID(tag)});
        return shader;
    }

    static Ref<TarnRenderPipelineAsset> Asset() {
        auto asset = CreateAsset<TarnRenderPipelineAsset>("pipeline");
        asset->keep = true;
        asset->builtinResources = CreateAsset<PipelineResources>("resources");
        auto& shaders = asset->builtinResources->builtinShaders;
        shaders.blit = MakeShader("Blit", 2000, {"Screen", "Blend"});
        shaders.finalBlit = MakeShader("FinalBlit", 2000, {"Screen", "Blend"});
        asset->optimizeSetting = CreateAsset<PipelineOptimizeSetting>("optimize");
        asset->cullingSetting = CreateAsset<CullingSetting>("culling");
        asset->modulesSetting = CreateAsset<ModulesSetting>("modules");
        asset->modulesSetting->effect.useCulling = true;
        asset->modulesSetting->effect.cullings = {{.assetMask = -1}};
        asset->shadow.isSupportShadow = true;
        asset->shadow.shadowCascades = ShadowCascadesOption::TwoCascades;
        return asset;
    }

    void AddCameras() {
        for (const char* tag : {"MainCamera", "UISceneCamera", "UICamera"}) {
            auto object = SceneObject::Create(tag);
            object->tag = tag;
            auto made = object->AddComponent<Camera>();
            // camera is still null in the first round, so MainCamera sees every layer but 11, at
            // depth 0 and with a sky. The two others see only layer 11, a mask of 2048, at depth
            // 1. That's why camera is set last.
            made->cullingMask = camera ? 1 << Interface : ~(1 << Interface);
            made->depth = camera ? 1 : 0;
            made->clearFlags = camera ? CameraClear::Depth : CameraClear::Skybox;
            if (!camera) camera = made;
        }
    }

    void AddLights() {
        for (int i = 0; i < 21; ++i) {
            auto light = SceneObject::Create("light")->AddComponent<Light>();
            light->type = i ? LightType::Point : LightType::Directional;
            light->shadows = i ? LightShadows::None : LightShadows::Hard;
            light->Transform().SetPlace(InView());
        }
    }

    // Sideways and up it goes at most half as far as ahead: at a depth of 100, x and y lie between
    // -50 and 50, within about 27 degrees of the axis. Braces guarantee that x is drawn before y.
    Vector3 InView() {
        const float depth = std::uniform_real_distribution<float>(5, 300)(random);
        std::uniform_real_distribution<float> across(-0.5f, 0.5f);
        return {across(random) * depth, across(random) * depth, depth};
    }

    Ref<SceneObject> Thing(const char* name, Vector3 at) {
        auto object = SceneObject::Create(name);
        object->Transform().SetPlace(at);
        object->AddComponent<MeshFilter>()->SetSharedMesh(mesh);
        return object;
    }

    void AddThings(int inView) {
        mesh = CreateAsset<Mesh>("mesh");
        mesh->SetBounds({{}, {0.5f, 0.5f, 0.5f}});
        std::vector<Ref<Material>> materials;
        // Each material has a shader of its own. Every tenth goes into queue 3000, the other 90
        // into 2000.
        for (int i = 0; i < 100; ++i)
            materials.push_back(
                Material::Create(MakeShader("lit", i % 10 ? 2000 : 3000, {"Forward", "ShadowCaster"})));
        constexpr int Count = 10000;
        std::vector<bool> isSeen(Count);
        // Exactly inView flags are set and then shuffled, so what's visible is spread over the
        // order of creation. A number above Count would write past the end.
        std::fill_n(isSeen.begin(), inView, true);
        std::shuffle(isSeen.begin(), isSeen.end(), random);
        for (int i = 0; i < Count; ++i) {
            const Vector3 at = InView();
            auto object = Thing("thing", isSeen[size_t(i)] ? at : at * -1);
            auto renderer = object->AddComponent<MeshRenderer>();
            renderer->SetSharedMaterial(materials[random() % materials.size()]);
            renderer->renderingLayerMask = 1 | int32_t(RenderingLayerMask::ShadowCaster);
            // Takes 100 of the things away from the main camera, whose mask leaves this layer out,
            // and gives them to the two others.
            if (i % 100 == 0) object->layer = Interface;
        }
        glow = materials.front();
    }

    void AddEffect() {
        auto object = Thing("effect", InView());
        // Switched off while it's put together, so that QELEffect first becomes active with its
        // list of renderers filled.
        object->SetActive(false);
        object->AddComponent<ParticleSystem>();
        auto renderer = object->AddComponent<ParticleRenderer>();
        renderer->SetSharedMaterial(glow);
        object->AddComponent<QELEffect>()->cullingRendererList = {{renderer, 1}};
        object->SetActive(true);
    }

    std::mt19937 random{1};
    Ref<Mesh> mesh;
    Ref<Material> glow;
};

void Frame(benchmark::State& run) {
    Village village(int(run.range(0)));
    // Read after the village is built, so its own allocations don't count.
    const int64_t before = allocations;
    for (auto _ : run) village.engine.Frame();
    run.counters["draws"] = double(village.engine.graphics->draws);
    run.counters["allocations"] = double(allocations - before) / double(run.iterations());
}
BENCHMARK(Frame)->Arg(2000)->Arg(4000)->Unit(benchmark::kMicrosecond);

void FrameWithProfiles(benchmark::State& run) {
    Village village(2000);
    RunWithProfiles(run, [&] { village.engine.Frame(); });
}
BENCHMARK(FrameWithProfiles)->Unit(benchmark::kMicrosecond);

// ---- culling and sorting ------------------------------------------------------------------------

struct Key {
    uint64_t order;
    uint32_t item;
    // Equal orders fall back on the item, so no two things compare as equal and std::sort, which
    // isn't stable, has only one possible result.
    bool operator<(const Key& other) const {
        return order != other.order ? order < other.order : item < other.item;
    }
};

// As opaque things are sorted: by queue, roughly by distance, by material.
std::vector<Key> KeysOf(const Visuals& visuals, Vector3 from) {
    std::vector<Key> keys;
    for (uint32_t i = 0; i < visuals.Boxes().size(); ++i) {
        const Ref<Material> material = visuals.Renderers()[i]->SharedMaterial();
        // The bits of a float that isn't negative sort like its value. Shifted by 21, the exponent
        // and two bits of the fraction remain, so everything from 96 to just below 112 gives 534,
        // and 112 gives 535. With the sign that's 11 bits, which fill 28 to 38, right below the
        // queue; the instance id has to fit into the 28 bits beneath.
        const uint32_t distance = std::bit_cast<uint32_t>((visuals.Boxes()[i].center - from).Length());
        keys.push_back({uint64_t(material->RenderQueue()) << 39 | uint64_t(distance >> 21) << 28 |
                            uint64_t(material.InstanceId()),
                        i});
    }
    return keys;
}

void CullingAndSorting(benchmark::State& run) {
    Village village(2000);
    RenderContext context;
    context.SetupCameraProperties(*village.camera);
    Commands("target")->SetRenderTarget(TargetId::CameraTarget());
    const CullingParameters look = CullingParametersOf(*village.camera);
    DrawingSettings drawing;
    drawing.AddTag(Shader::PropertyToID("Forward"));

    const Visuals& visuals = village.engine.visuals;
    // Made once, outside the timing. all[i] belongs to Boxes()[i], which holds because no frame
    // runs and nothing is added while the two are compared.
    const std::vector<Key> all = KeysOf(visuals, look.origin);
    std::vector<Key> seen;
    InTurn times;
    for (auto _ : run)
        times.Run([&] { context.DrawRenderers(context.Cull(look), drawing, {}); },
                  [&] {
                      // Clearing keeps the memory, so after the first round the bare side has no
                      // need to allocate.
                      seen.clear();
                      for (size_t i = 0; i < all.size(); ++i)
                          if (Intersects(look.planes, visuals.Boxes()[i])) seen.push_back(all[i]);
                      std::sort(seen.begin(), seen.end());
                      benchmark::DoNotOptimize(seen.data());
                  });
    const auto [ours, bare] = times.Microseconds();
    run.counters["ours_us"] = ours;
    run.counters["bare_us"] = bare;
    // The limit of 1.5 applies to this ratio; the time that the benchmark itself reports covers
    // both sides together.
    run.counters["times_bare"] = ours / bare;
}
BENCHMARK(CullingAndSorting)->Unit(benchmark::kMicrosecond);

}  // namespace
