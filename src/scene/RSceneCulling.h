// Shows the renderers of a scene that are near the player, and has their meshes and materials loaded.
#pragma once

#include <memory>
#include <vector>

#include "scene/Culling.h"
#include "scene/RSceneNodeTree.h"

namespace QelEngine::WebGL {

class RSceneMaterials;
class RSceneMeshs;

class RSceneCulling {
public:
    // The two loaders belong to the same scene.
    RSceneCulling(RSceneMeshs& meshs, RSceneMaterials& materials)
        : sceneMeshs(meshs), sceneMaterials(materials) {}

    void Initialize(const RSceneData& sceneData, const RSceneNodeTree& nodeTree);
    void Release();
    void StartCullingForLoad();  // hides all, then asks for everything that is near
    void UpdateCull(int32_t maxCheckCount);

    void SetCenterPosition(engine::Vector3 position) { centerPosition = position; }
    void SetCullingDistanceFactor(float factor) { cullingDistanceFactor = factor; }

private:
    using Item = std::shared_ptr<CullingRenderItem>;
    void SetRendererActive(const Item& item, bool isActive);

    RSceneMeshs& sceneMeshs;
    RSceneMaterials& sceneMaterials;
    std::vector<Item> cullingList;  // in the order of their records
    DistanceSweep sweep;
    engine::Vector3 centerPosition;
    float cullingDistanceFactor = 1;
};

}  // namespace QelEngine::WebGL
