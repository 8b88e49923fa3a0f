// Gives renderers that must change their materials clones of their own, and later the shared ones back.
#pragma once

#include <vector>

#include "engine/Renderer.h"

namespace QelEngine::WebGL {

class MaterialMgr {
public:
    using Materials = std::vector<engine::Ref<engine::Material>>;

    // The clones, made by the first call.
    static Materials GetClonedMaterials(const engine::Ref<engine::Renderer>& renderer);
    static engine::Ref<engine::Material> GetClonedMaterial(const engine::Ref<engine::Renderer>& renderer);
    // These two give nothing for a renderer without clones.
    static Materials TryGetClonedMaterials(const engine::Ref<engine::Renderer>& renderer);
    static Materials TryGetSharedMaterials(const engine::Ref<engine::Renderer>& renderer);
    // What the renderer showed before it got clones, or shows now.
    static Materials GetSharedMaterials(const engine::Ref<engine::Renderer>& renderer);
    static engine::Ref<engine::Material> GetSharedMaterial(const engine::Ref<engine::Renderer>& renderer);

    // All three take the clones back.
    static void ResumeSharedMaterials(const engine::Ref<engine::Renderer>& renderer);
    static void SetSharedMaterial(const engine::Ref<engine::Renderer>& renderer,
                                  const engine::Ref<engine::Material>& material);
    static void TryDestroyCloneMats(const engine::Ref<engine::Renderer>& renderer);

    static void Update();
    static void OnGameStop();  // the clones go with the material data
};

}  // namespace QelEngine::WebGL
