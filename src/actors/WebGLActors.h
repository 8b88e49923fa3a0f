// Chooses each actor's meshes by its size on the screen, a part of the actors in a frame.
#pragma once

#include "actors/IActorRender.h"

namespace QelEngine::WebGL {

class WebGLActors {
public:
    using ActorRef = engine::Ref<IActorRender>;

    static void Initialize();
    static void Update();
    static void OnGameStop();

    // The bias is added to each level.
    static void SetIsUseLODCulling(const ActorRef& actorRender, bool useCulling, int32_t lodLevelBias);

    // ---- for the actors ----
    static void AddActor(const ActorRef& actorRender);
    static void NotifyEnable(const ActorRef& actorRender);
    static void NotifyDisable(const ActorRef& actorRender);
    static void NotifyDestroy(const ActorRef& actorRender);
};

}  // namespace QelEngine::WebGL
