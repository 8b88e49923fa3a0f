/*
 * Keeps a record for each actor and switches its mesh to the level that fits its size on the
 * screen. Update scans the enabled actors within a cost for the frame, and CalcCulling measures
 * one and picks its level. The scan itself drops disabled actors when it meets them. When the pool
 * announces an object, OnPooled puts its drawing orders and level settings back. Initialize has to
 * come before AddActor, and AddActor before NotifyEnable, or the actor isn't scanned.
 */
#include "actors/WebGLActors.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <utility>

#include "actors/ActorRender.h"
#include "actors/AttachObject.h"
#include "assets/MaterialAttach.h"
#include "assets/MeshAttach.h"
#include "assets/SceneObjects.h"
#include "core/ScanList.h"
#include "core/WebGLProfiles.h"
#include "engine/Rotations.h"
#include "engine/SceneObject.h"
#include "render/Cameras.h"
#include "render/QELEffect.h"
#include "render/WebGLBoundsCullings.h"

namespace QelEngine::WebGL {

using engine::Ref;
using engine::Vector3;

// Units of the scan: a full evaluation reports 2, an actor without a size yet 1, a skipped one 0.
static constexpr int32_t FrameCost = 99, CostOfLevel = 2;
static constexpr float lodScreenSizes[] = {0.3f, 0.15f, 0};  // from which each level serves

namespace {

struct Actor {
    WebGLActors::ActorRef actorRender;
    Ref<MeshAttach> meshAttach;
    Ref<MaterialAttach> materialAttach;
    Vector3 boundExtents;
    Vector3 oldWScale;  // for which these are
    bool isEnabled = false;
    bool isInCullingLinkList = false;
    bool isUseCulling = false;
    int32_t lodLevelBias = 0;
};
using Item = std::shared_ptr<Actor>;

struct State {
    bool isInitialized = false;
    std::unordered_map<WebGLActors::ActorRef, Item> actorDic;
    ScanList<Item> cullingActorList;  // the enabled ones; others leave when they are come by
};
State state;

}  // namespace

// ---- levels -------------------------------------------------------------------------------------

static void TryUseLodLevel(const Actor& actor, int32_t level) {
    if (actor.meshAttach && actor.meshAttach->GetUseLodLevel() != level)
        actor.meshAttach->TryDynamicEnable(level);
}

// Meshes come later than their actor, and only then it has a size.
static bool UpdateExtents(Actor& actor, const engine::SceneObject& object) {
    const Vector3 scale = object.Transform().WorldScale();
    // Zero extents mean that no size was known yet, so they are asked for again at each call until
    // one comes; a changed scale makes the kept ones stale.
    if (actor.boundExtents == Vector3() || !engine::AreNear(scale, actor.oldWScale)) {
        actor.oldWScale = scale;
        actor.boundExtents = actor.actorRender->GetBoundExtents();
    }
    return actor.boundExtents != Vector3();
}

// Answers a cost.
static int32_t CalcCulling(Actor& actor) {
    if (!actor.isUseCulling || !actor.isEnabled || !actor.meshAttach || !actor.materialAttach) return 0;
    const Ref<engine::SceneObject> object = actor.actorRender->GetSceneObject();
    if (!UpdateExtents(actor, *object)) return 1;
    const float size =
        CPUCullingUtility::CalcEvaluteSize(Cameras::mainCameraPosition(), Cameras::mainCameraFOV(),
                                           object->Transform().Position(), actor.boundExtents);
    // Thresholds fall along the list, so the first one reached wins: size 0.2 misses 0.3, reaches
    // 0.15 and gives level 1.
    const auto* reached = std::ranges::find_if(lodScreenSizes, [size](float least) { return size >= least; });
    const auto level = reached == std::end(lodScreenSizes) ? 0 : int32_t(reached - lodScreenSizes);
    constexpr int32_t Last = int32_t(std::size(lodScreenSizes)) - 1;
    // The wider sum keeps a huge bias from overflowing before the cap: level 1 with bias 1 gives
    // 2, with bias 5 also 2.
    TryUseLodLevel(actor, int32_t(std::min<int64_t>(int64_t(level) + actor.lodLevelBias, Last)));
    return CostOfLevel;
}

void WebGLActors::Update() {
    if (!state.isInitialized) return;
    state.cullingActorList.Scan(FrameCost, [](const Item& actor) -> Scanned {
        if (actor->isEnabled) return {.units = CalcCulling(*actor)};
        actor->isInCullingLinkList = false;
        return {.units = 0, .leaves = true};
    });
}

// ---- actors -------------------------------------------------------------------------------------

static Item Find(const WebGLActors::ActorRef& actorRender) {
    const auto found = state.actorDic.find(actorRender);
    return found == state.actorDic.end() ? nullptr : found->second;
}

void WebGLActors::AddActor(const ActorRef& actorRender) {
    if (!state.isInitialized) return;
    const auto actor = std::make_shared<Actor>();
    actor->actorRender = actorRender;
    actorRender->GetAttach(actor->meshAttach, actor->materialAttach);
    // Adding the same actor again replaces its record with one that has culling off and isn't
    // enabled.
    state.actorDic[actorRender] = actor;
}

void WebGLActors::SetIsUseLODCulling(const ActorRef& actorRender, bool useCulling, int32_t lodLevelBias) {
    const Item actor = Find(actorRender);
    if (!actor || (actor->isUseCulling == useCulling && actor->lodLevelBias == lodLevelBias)) return;
    actor->isUseCulling = useCulling;
    actor->lodLevelBias = lodLevelBias;
    // An enabled actor gets its new level at once instead of waiting for the scan. With culling
    // off this does nothing, and level 0 is put back below.
    CalcCulling(*actor);
    if (!useCulling) TryUseLodLevel(*actor, 0);
}

void WebGLActors::NotifyEnable(const ActorRef& actorRender) {
    WebGLProfiles::OnActorEnable(actorRender);
    const Item actor = Find(actorRender);
    if (!actor) return;
    actor->isEnabled = true;
    // An actor disabled and enabled again before the scan came by is still in the list; the flag
    // keeps it from a second entry.
    if (!std::exchange(actor->isInCullingLinkList, true)) state.cullingActorList.Add(actor);
}

void WebGLActors::NotifyDisable(const ActorRef& actorRender) {
    WebGLProfiles::OnActorDisable(actorRender);
    if (const Item actor = Find(actorRender)) actor->isEnabled = false;
}

void WebGLActors::NotifyDestroy(const ActorRef& actorRender) {
    WebGLProfiles::OnActorDestroy(actorRender);
    // The scan list holds its own share of the record and lets go only of a disabled actor, so
    // NotifyDisable has to come before this.
    state.actorDic.erase(actorRender);
}

// ---- the pool and the run -----------------------------------------------------------------------

static bool HasRenderers(const engine::SceneObject& tree) {
    return tree.Get<engine::Renderer>() ||
           std::ranges::any_of(tree.Children(), [](const auto* child) { return HasRenderers(*child); });
}

// Windows and scripts give others. Children are known by their names: scripts add some, and remove some.
static void ReturnOrders(const engine::SceneObject& go, const engine::SceneObject& authored) {
    if (const auto own = authored.Get<engine::Renderer>())
        if (const auto renderer = go.Get<engine::Renderer>()) renderer->sortingOrder = own->sortingOrder;
    const auto ownEffect = authored.Get<QELEffect>();
    const auto effect = ownEffect ? go.Get<QELEffect>() : nullptr;
    if (effect) effect->ReturnOrders(*ownEffect);

    const auto& children = go.Children();
    size_t next = 0;  // several may have one name
    for (const engine::SceneObject* child : authored.Children()) {
        if (!HasRenderers(*child)) continue;  // most are bones
        for (size_t i = 0; i < children.size(); ++i) {
            // Starts behind the last match and wraps round, so children of one name pair up in
            // order: with two named A, the first match is 0, `next` becomes 1, and the second
            // search starts at the other A. Without children the loop doesn't run, so there is no
            // division by zero.
            const engine::SceneObject& same = *children[(next + i) % children.size()];
            if (same.Name() != child->Name()) continue;
            ReturnOrders(same, *child);
            next += i + 1;
            break;
        }
    }
    if (effect) effect->AddOrderOffset();  // effects inside have added theirs
}

static void OnPooled(const Ref<engine::SceneObject>& go, const Ref<engine::SceneObject>& templateObject) {
    ReturnOrders(*go, *templateObject);
    if (const auto worn = go->Get<AttachObject>()) worn->ReturnToTemplate(templateObject->Transform());
    const auto actorRender = go->Get<ActorRender>(), authored = templateObject->Get<ActorRender>();
    if (!actorRender || !authored) return;
    actorRender->ReturnToTemplate(*authored);
    const Item actor = Find(actorRender);
    if (!actor) return;
    actor->lodLevelBias = 0;
    // Unlike SetIsUseLODCulling, this doesn't switch to level 0; the mesh is told to forget its
    // level instead.
    if (std::exchange(actor->isUseCulling, false) && actor->meshAttach) actor->meshAttach->ForgetLodLevel();
}

static const SceneObjects::Pooled PooledListener(&OnPooled);

void WebGLActors::Initialize() {
    if (!std::exchange(state.isInitialized, true)) SceneObjects::pooled += PooledListener;
}
void WebGLActors::OnGameStop() {
    SceneObjects::pooled -= PooledListener;
    // The old records die at the end of this function, when `state` is already the fresh one, so
    // whatever their release calls back finds no actor.
    auto old = std::exchange(state, {});
}

}  // namespace QelEngine::WebGL
