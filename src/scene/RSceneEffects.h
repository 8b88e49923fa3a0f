// The effects of a streamed scene, which exist only while they are near enough.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "scene/Culling.h"
#include "scene/RSceneNodeTree.h"

namespace QelEngine::WebGL {

// Belongs to one scene at a time: Initialize fills it, Update needs the centre position set
// before, and Release returns it to its initial state, factor included.
class RSceneEffects {
public:
    void Initialize(RSceneDatas::Data sceneData, const RSceneNodeTree& nodeTree);
    void Update();
    void Release();

    void SetCenterPosition(engine::Vector3 position) { centerPosition = position; }
    void SetCullingDistanceFactor(float factor) { cullingDistanceFactor = factor; }

private:
    struct EffectItem : std::enable_shared_from_this<EffectItem> {
        engine::Ref<engine::Transform> transform;
        CullingDisType cullingDisType = CullingDisType::CullNone;
        // Taken once at Initialize, so the distance is measured to where the effect stood then.
        engine::Vector3 position;
        std::string abName, assetName;
        bool isActive = false;
        // The request or object held from SceneObjects; 0 when none is.
        int32_t goItemId = 0;

        void SetActive(bool value);

    private:
        void Create();
        void CreateLater();
    };

    // Shared, because pending callbacks refer to the items weakly.
    std::vector<std::shared_ptr<EffectItem>> effectList;
    DistanceSweep sweep;
    engine::Vector3 centerPosition;
    float cullingDistanceFactor = 1;
};

}  // namespace QelEngine::WebGL
