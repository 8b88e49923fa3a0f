// A still copy of one of an actor's renderers, in its present pose, which goes where the actor goes.
#pragma once

#include "engine/Renderer.h"

class ActorGhost final : public engine::Component {
    TYPED(ActorGhost, engine::Component, "ActorGhost")

    // Below the renderer; used ones are used again.
    static engine::Ref<ActorGhost> CreateActorGhost(const engine::Ref<engine::SkinnedMeshRenderer>& skin);
    static void DestoryActorGhost(const engine::Ref<ActorGhost>& ghost);

    bool Bake();  // shows the pose of this moment in place of the renderer; false when it can't
    void LateUpdate() override { Follow(); }
    void Follow();  // looks as the renderer would, which stays switched off
    void OnDestroy() override { DropMesh(); }

private:
    void DropMesh();

    engine::Ref<engine::SkinnedMeshRenderer> sourceSkinRender;
    engine::Ref<engine::MeshRenderer> meshRenderer;
    engine::Ref<engine::MeshFilter> meshFilter;
    int32_t bakeId = 0;  // 0: none
};
