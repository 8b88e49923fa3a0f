// What the level of detail and the profiles ask of an actor.
#pragma once

#include <vector>

#include "engine/Renderer.h"

namespace QelEngine::WebGL {

class MaterialAttach;
class MeshAttach;

class IActorRender {
public:
    virtual ~IActorRender() = default;
    virtual void SetUseMeshLODLevel(int32_t meshLodLevel) = 0;
    virtual void SetUseMaterialLODLevel(int32_t materialLodLevel) = 0;  // of what is asked for from now on
    virtual void GetAttach(engine::Ref<MeshAttach>& meshes, engine::Ref<MaterialAttach>& materials) const = 0;
    virtual engine::Ref<engine::SceneObject> GetSceneObject() const = 0;
    virtual std::vector<engine::Ref<engine::SkinnedMeshRenderer>> GetSkinnedMeshRenderers() const = 0;
    virtual engine::Vector3 GetBoundExtents() const = 0;  // of its largest renderer, in the world
};

}  // namespace QelEngine::WebGL
