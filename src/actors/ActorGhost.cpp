/*
 * Shows a skinned renderer's pose as a baked mesh on a pooled object. CreateActorGhost makes or
 * reuses a ghost, Bake gives it a mesh, and DestoryActorGhost takes it back. DropMesh gives up the
 * mesh before a new bake, on return and on destruction. GhostList and GhostRoot are shared by all
 * ghosts and hold the idle ones.
 */
#include "actors/ActorGhost.h"

#include <utility>
#include <vector>

#include "assets/BakeMeshPools.h"
#include "base/Format.h"
#include "engine/Engine.h"

using engine::Ref;
using engine::SceneObject;
using QelEngine::WebGL::BakeMeshPools;

static constexpr size_t MaxIdleGhosts = 21;

static Ref<SceneObject> GhostRoot;  // the idle ones wait below it
static std::vector<Ref<ActorGhost>> GhostList;

static const Ref<SceneObject>& Root() {
    if (GhostRoot) return GhostRoot;
    GhostRoot = SceneObject::Create("GhostPool");
    // Inactive, so that nothing below it is drawn or updated; kept across scenes, as the list of
    // idle ghosts is static and outlives them.
    GhostRoot->SetActive(false);
    engine::Current().KeepOnSceneLoad(GhostRoot);
    return GhostRoot;
}

static Ref<ActorGhost> TakeIdle() {
    // An idle ghost may have been destroyed in the meantime; its null reference is thrown away
    // here and the next one tried.
    while (!GhostList.empty()) {
        const Ref<ActorGhost> ghost = GhostList.back();
        GhostList.pop_back();
        if (ghost) return ghost;
    }
    return nullptr;
}

Ref<ActorGhost> ActorGhost::CreateActorGhost(const Ref<engine::SkinnedMeshRenderer>& skin) {
    Ref<ActorGhost> ghost = TakeIdle();
    if (!ghost) {
        const auto object = SceneObject::Create("ghost", Root());
        ghost = object->AddComponent<ActorGhost>();
        ghost->meshRenderer = object->AddComponent<engine::MeshRenderer>();
        ghost->meshFilter = object->AddComponent<engine::MeshFilter>();
    }
    ghost->SetName(base::Format("ghost_{0}", skin->Name()));
    ghost->sourceSkinRender = skin;
    ghost->meshRenderer->SetEnabled(false);
    ghost->Owner().SetParent(&skin->Owner(), false);
    return ghost;
}

void ActorGhost::DestoryActorGhost(const Ref<ActorGhost>& ghost) {
    if (!ghost) return;
    // Gives the baked mesh back at once, rather than holding it while the ghost is idle.
    ghost->DropMesh();
    ghost->sourceSkinRender = nullptr;
    SceneObject& object = ghost->Owner();
    // One whose actor is being destroyed goes with it.
    if (GhostList.size() < MaxIdleGhosts && object.SetParent(Root(), false))
        GhostList.push_back(ghost);
    else
        engine::Destroy(&object);
}

bool ActorGhost::Bake() {
    DropMesh();
    if (!sourceSkinRender) {
        engine::LogError(base::Format("ActorGhost BakeFaild! sourceSkinRender is null {0}", Name()));
        return false;
    }
    Ref<engine::Mesh> mesh;
    bakeId = BakeMeshPools::GetBakeMesh(sourceSkinRender, mesh);
    if (bakeId <= 0) {
        engine::LogError(base::Format("GetBakeMesh 失败! {0}", Name()));
        return false;
    }
    // A bake of 998 vertices for a mesh of 1000 is given back, and the source is not switched off,
    // since only Follow below does that.
    const int32_t wanted = sourceSkinRender->SharedMesh()->vertexCount;
    if (mesh->vertexCount != wanted) {
        engine::LogError(base::Format("生成的Mesh顶点数量不一致 {0} bakeMesh:{1} sourceMesh:{2}", Name(),
                                      mesh->vertexCount, wanted));
        DropMesh();
        return false;
    }
    meshFilter->SetSharedMesh(mesh);
    Owner().layer = sourceSkinRender->Owner().layer;
    meshRenderer->renderingLayerMask = sourceSkinRender->renderingLayerMask;
    meshRenderer->castShadows = sourceSkinRender->castShadows;
    meshRenderer->sortingOrder = sourceSkinRender->sortingOrder;
    Follow();
    meshRenderer->SetEnabled(true);
    return true;
}

void ActorGhost::Follow() {
    if (bakeId <= 0 || !sourceSkinRender) return;
    // Repeated each frame, because ActorRender switches its renderers on again when materials
    // change.
    sourceSkinRender->SetEnabled(false);
    meshRenderer->sharedMaterials = sourceSkinRender->sharedMaterials;
    meshRenderer->forceRenderingOff = sourceSkinRender->forceRenderingOff;
}

void ActorGhost::DropMesh() {
    // The id is zeroed before the release, so a second call, as from OnDestroy after a return,
    // releases nothing twice.
    if (const int32_t id = std::exchange(bakeId, 0); id > 0) BakeMeshPools::ReleaseBakeMesh(id);
    if (meshRenderer) {
        meshRenderer->SetEnabled(false);
        meshRenderer->sharedMaterials.clear();
    }
    if (meshFilter) meshFilter->SetSharedMesh(nullptr);
}
