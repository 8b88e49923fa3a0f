// What a populated world costs in a frame: actors that walk, actors that stand around out of view, and hair
// that swings.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "Profiles.h"
#include "actors/ActorRender.h"
#include "actors/BindBones.h"
#include "actors/Bones.h"
#include "actors/MoveableObject.h"
#include "actors/RegisterTypes.h"
#include "actors/Trelvin.h"
#include "actors/WebGLActors.h"
#include "app/ObjectLayers.h"
#include "core/SystemInfos.h"
#include "engine/Animator.h"
#include "engine/AuthoredData.h"
#include "engine/Camera.h"
#include "engine/Collider.h"
#include "engine/Engine.h"

using engine::Ref;
using engine::SceneObject;
using nlohmann::json;

namespace {

// World gives the engine a clock of its own, and Populate fills it with a camera, a ground and
// actors read from JSON, which either walk on ahead of the camera or stand behind it. Frames times
// whole frames of that world, and ActorsWithProfiles hands its frame to RunWithProfiles instead.
// The springs are measured alone: Swing builds one skeleton and calls Update and LateUpdate
// itself, with no engine frame. Every benchmark makes its World before it creates any scene
// object.
constexpr float FrameTime = 1.0f / 60;

class World {
public:
    World() : folder(std::filesystem::temp_directory_path()), engine({folder, folder}) {
        actors::RegisterTypes(engine.types);
        engine.layers = app::ObjectLayers();
        engine.log.enabled = false;
        // Each reading moves time on by a 60th of a second, whatever the machine takes, so clips
        // and walks advance alike in fast and slow runs.
        engine.time.clock = [this] { return now += FrameTime; };
        QelEngine::SystemInfos::s_isAssetBundle = true;
        QelEngine::WebGL::WebGLActors::Initialize();
    }
    // A destructor's body runs before the members go, so the actors stop while engine still
    // exists.
    ~World() { QelEngine::WebGL::WebGLActors::OnGameStop(); }

    void Frame() {
        engine.Frame();
        QelEngine::WebGL::WebGLActors::Update();
    }

    double now = 0;
    // Has to stay above engine: members are initialized in the order of declaration, and engine's
    // initializer reads it.
    const std::filesystem::path folder;
    engine::Engine engine;
};

// ---- actors -------------------------------------------------------------------------------------

constexpr int BoneCount = 20, PartCount = 3;

std::string BoneName(int i) { return "bone" + std::to_string(i); }

Ref<engine::AnimatorController> MakeWalk() {
    json bones = json::array();
    // Each bone tilts by about 11 degrees around x and back, as the sine of half the angle is 0.1.
    // The keys at 0 and 1 are equal, so the loop closes without a jump.
    for (int i = 0; i < BoneCount; ++i)
        bones.push_back({{"path", BoneName(i)},
                         {"rotations",
                          {{{"time", 0}, {"value", {0, 0, 0, 1}}},
                           {{"time", 0.5}, {"value", {0.1, 0, 0, 0.995}}},
                           {{"time", 1}, {"value", {0, 0, 0, 1}}}}}});
    const json walk{{"type", "Engine.AnimationClip"}, {"length", 1}, {"loop", true}, {"transforms", bones}};
    const json controller{{"type", "Engine.AnimatorController"},
                          {"layers", {{{"name", "body"}, {"states", {{{"name", "walk"}, {"clip", walk}}}}}}}};
    return engine::Cast<engine::AnimatorController>(engine::ReadAsset(controller, engine::ResolvePackaged));
}

// A skeleton that its parts share.
Ref<SceneObject> MakeActor(const Ref<engine::AnimatorController>& walk, const Ref<engine::Mesh>& mesh) {
    json children = json::array(), paths = json::array();
    for (int i = 0; i < BoneCount; ++i) {
        children.push_back({{"name", BoneName(i)}});
        paths.push_back(BoneName(i));
    }
    const json body{{"name", "actor"},
                    {"components",
                     {{{"type", "Engine.Animator"}},
                      {{"type", "BindBones"}, {"allBones", paths}},
                      {{"type", "ActorRender"}},
                      {{"type", "MoveableObject"}}}},
                    {"children", children}};
    // Both "#1" mean the SkinnedMeshRenderer. The six indexes pick bones out of the actor's 20, so
    // they must stay below BoneCount.
    const json part{{"name", "part"},
                    {"components",
                     {{{"type", "Engine.SkinnedMeshRenderer"}},
                      {{"type", "ActorRender"}, {"renderList", {{{"renderer", "#1"}}}}},
                      {{"type", "Bones"},
                       {"skinnedMeshRenderer", "#1"},
                       {"bonesIndex", {{"type", "BonesIndex"}, {"m_Indexes", {0, 1, 2, 3, 4, 5}}}}}}}};
    const auto actor = engine::ReadTree(body, engine::ResolvePackaged, false);
    actor->Get<engine::Animator>()->SetController(walk);
    for (int i = 0; i < PartCount; ++i) {
        const auto made = engine::ReadTree(part, engine::ResolvePackaged, false);
        made->SetParent(actor);
        made->Get<engine::SkinnedMeshRenderer>()->SetSharedMesh(mesh);
        made->Get<Bones>()->BindBones(actor->Get<BindBones>());
        made->Get<ActorRender>()->SetIsUseLODCulling(true, 0);
    }
    return actor;
}

void Populate(World& world, int64_t count, bool isWalking) {
    const auto camera = SceneObject::Create("camera")->AddComponent<engine::Camera>();
    camera->Owner().tag = "MainCamera";
    const auto ground = SceneObject::Create("ground");
    ground->layer = world.engine.LayerByName("Walkable");
    ground->AddComponent<engine::BoxCollider>()->size = {1e4f, 1, 1e4f};
    const auto mesh = engine::CreateAsset<engine::Mesh>("body");
    mesh->SetBounds({{0, 1, 0}, {0.5f, 1, 0.5f}});
    const auto walk = MakeWalk();
    for (int64_t i = 0; i < count; ++i) {
        const auto actor = MakeActor(walk, mesh);
        // Rows of 20, one unit apart, from 30 ahead: actor 45 gets x = 5 - 10 = -5 and z = 2 + 30
        // = 32. An idle actor gets the negated place, which lies behind the camera.
        const engine::Vector3 place{float(i % 20) - 10, 0, float(i / 20) + 30};
        actor->Transform().SetPosition(isWalking ? place : place * -1);
        if (isWalking) {
            actor->Get<MoveableObject>()->MoveTo(place + engine::Vector3{0, 0, 1000}, 0.1f);
        } else {
            actor->Get<engine::Animator>()->cullingMode = engine::AnimatorCulling::CullCompletely;
        }
    }
    for (int i = 0; i < 10; ++i) world.Frame();
}

void Frames(benchmark::State& state, bool isWalking) {
    World world;
    Populate(world, state.range(0), isWalking);
    for (auto _ : state) world.Frame();
}
void WalkingActors(benchmark::State& state) { Frames(state, true); }
void IdleActors(benchmark::State& state) { Frames(state, false); }
// A tenth of them comes back into the world in each frame.
void ActorsWithProfiles(benchmark::State& state) {
    World world;
    Populate(world, 200, true);
    std::vector<Ref<SceneObject>> returning;
    // An actor's parts are its children, not roots, and the camera and the ground have no
    // MoveableObject, so this finds 20 of the 200 actors.
    for (const auto& object : world.engine.Roots())
        if (object->Get<MoveableObject>() && returning.size() < 20) returning.push_back(object);
    RunWithProfiles(state, [&] {
        // All 20 leave before the first comes back, both inside the timed step, so the frame that
        // follows meets them newly activated.
        for (const bool isThere : {false, true})
            for (const auto& actor : returning) actor->SetActive(isThere);
        world.Frame();
    });
}
// Without any, to see what the frame itself costs.
BENCHMARK(WalkingActors)->Arg(0)->Arg(200)->Unit(benchmark::kMicrosecond);
BENCHMARK(IdleActors)->Arg(0)->Arg(200)->Unit(benchmark::kMicrosecond);
BENCHMARK(ActorsWithProfiles)->Unit(benchmark::kMicrosecond);

// ---- springs ------------------------------------------------------------------------------------

// All chains that a man has, of five bones each, and both thighs.
Ref<Trelvin> MakeSprings() {
    const auto hero = SceneObject::Create("hero");
    const auto skeleton = SceneObject::Create("Bip001", SceneObject::Create("SceneObject", hero));
    const auto spine = SceneObject::Create("Bip001 Spine", SceneObject::Create("Bip001 Pelvis", skeleton));
    for (const char* thigh : {"Bip001 L Thigh", "Bip001 R Thigh"}) SceneObject::Create(thigh, spine);
    const auto springs = hero->AddComponent<Trelvin>();
    // One chain for each name in manBoneRoots: the root and four bones named lock, each 0.1 below
    // the one before. InitTrelvin is called only after this loop, when all the bones are there.
    for (const std::string& root : springs->manBoneRoots) {
        auto bone = SceneObject::Create(root, spine);
        for (int i = 1; i < 5; ++i) {
            bone = SceneObject::Create("lock", bone);
            bone->Transform().SetPlace({0, -0.1f, 0});
        }
    }
    springs->InitTrelvin(0, 60, 0.1f, 0.1f, 0.1f, 0.5f, 0.02f, 0, -0.01f, 0, 0, 0, 0);
    return springs;
}

void Swing(benchmark::State& state, bool isFar) {
    World world;
    const Ref<Trelvin> springs = MakeSprings();
    const auto watcher = SceneObject::Create("watcher");
    // The hero stays within 0.1 of the origin, so the watcher is either about 100 away or right
    // beside it. Nothing else sets the two benchmarks apart.
    watcher->Transform().SetPosition({isFar ? 100.0f : 0.0f, 0, 0});
    springs->m_DistantDisable = true;
    springs->m_ReferenceObject = &watcher->Transform();
    // No engine.Frame() runs here to set the length of a step, so it's given once by hand.
    world.engine.time.delta = FrameTime;
    int64_t particles = 0;
    for (const Trelvin::Chain& chain : springs->Chains()) particles += int64_t(chain.particles.size());
    float x = 0;
    for (auto _ : state) {  // a step each
        springs->Update();
        // x goes 0.1, 0, 0.1, 0, so every step moves the hero and the chains always have something
        // to follow.
        springs->Transform().SetPosition({x = 0.1f - x, 0, 0});
        springs->LateUpdate();
    }
    state.SetItemsProcessed(state.iterations() * particles);
    // Inverted, the rate becomes seconds for one particle: 1,000 steps of 50 particles in 1 ms are
    // 50 million a second, or 20 ns each.
    state.counters["time/particle"] = benchmark::Counter(
        double(state.iterations() * particles), benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
void SwingingHair(benchmark::State& state) { Swing(state, false); }
void HairFarAway(benchmark::State& state) { Swing(state, true); }
BENCHMARK(SwingingHair);
BENCHMARK(HairFarAway);

}  // namespace
