// Shows those models of an engine scene that are near, and has the loaders bring what these need.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/SceneObject.h"
#include "scene/Culling.h"
#include "scene/SceneMaterialLoader.h"
#include "scene/SceneMeshLoader.h"

namespace QelEngine::WebGL {

class SceneCullingModels {
public:
    using Callback = std::function<void(bool)>;
    using RenderItem = std::shared_ptr<CullingRenderItem>;

    struct CullingItem {  // a direct child of "Models", "Waters" or "Colliders"
        engine::Ref<engine::Transform> transform;
        CullingDisType cullingDisType;
        engine::Vector3 position;  // where it stood at the scan
        std::vector<RenderItem> cullingRenderers;
        bool isActive = true;
    };

    // The first list has the class of each item followed by those of its renderers, the others have an entry
    // for each of GetCullingMeshFilters.
    void Initialize(const engine::Ref<engine::SceneObject>& main, std::vector<int32_t> disTypes,
                    std::vector<int32_t> sizeTypes, std::vector<int32_t> itsMeshIds,
                    std::vector<int32_t> itsMaterialIds);
    void Update();
    void OnDestroy();  // takes the scene's models with it

    void StartLoadMesh(const std::string& bundleName, const Callback& highPriorityMeshLoadComplete);
    void StartLoadMaterial(const std::string& bundleName, bool isUseLod, const Callback& loadComplete);
    void StartCullingForLoad();  // shows again what is near from nothing
    void UpdateAssetLoader();

    void SetCullEnable(bool enable, bool immediately);
    void SetCenterPoint(const engine::Ref<engine::Transform>& transform) {
        centerPoint.transform = transform;
    }
    void SetCullingDistanceFactor(float factor) { cullingDistanceFactor = factor; }

    std::vector<CullingItem> GetAllObjects() const;
    std::vector<engine::Ref<engine::MeshFilter>> GetCullingMeshFilters() const;
    std::map<CullingDisType, std::vector<engine::Ref<engine::Transform>>> GetFilterCullingObjects() const;
    static bool CalcIsRenererValid(const engine::Renderer& renderer);

private:
    class Scan;

    engine::Ref<engine::SceneObject> FindPart(const char* name) const;
    void CheckCullingCountMatch() const;
    void UpdateCull(int32_t maxCheckCount);
    void SetCullingObjActive(CullingItem& item, engine::Vector3 center, bool isChildRule, bool isVisible);
    void SetRendererActive(const RenderItem& item, bool isVisible);

    engine::Ref<engine::SceneObject> rootGo;
    std::vector<int32_t> cullingDisTypes, meshSizeTypes, meshIds, materialIds;
    std::vector<CullingItem> cullingList;
    DistanceSweep sweep;
    CullingCenter centerPoint;
    float cullingDistanceFactor = 1;
    bool isInitialized = false, isCullEnable = true;
    std::shared_ptr<SceneMeshLoader> sceneMeshLoader;          // null until the scene's content is asked for
    std::shared_ptr<SceneMaterialLoader> sceneMaterialLoader;  // the same
};

}  // namespace QelEngine::WebGL
