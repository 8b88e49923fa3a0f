// Keeps those effects of an engine scene alive that are near.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/SceneObject.h"
#include "scene/Culling.h"
#include "scene/SceneObjectAttach.h"

namespace QelEngine::WebGL {

class SceneCullingEffects {
public:
    using Effects = std::vector<engine::Ref<Game::SceneObjectAttach>>;

    // The list has a class for each of GetAllEffects; those beyond it stay off.
    void Initialize(const engine::Ref<engine::SceneObject>& main, std::vector<int32_t> disTypes);
    bool IsInitialized() const { return isInitialized; }
    void UpdateCull(int32_t maxCheckCount);
    void OnDestroy() { isInitialized = false; }

    void CheckWarming(const std::string& bundleName) const;
    void SetCenterPoint(const engine::Ref<engine::Transform>& transform) {
        centerPoint.transform = transform;
    }
    void SetCullingDistanceFactor(float factor) { cullingDistanceFactor = factor; }

    static Effects GetAllEffects(const engine::Ref<engine::SceneObject>& main);

private:
    std::vector<int32_t> cullingDisTypes;
    Effects effectList;
    DistanceSweep sweep;
    CullingCenter centerPoint;
    float cullingDistanceFactor = 1;
    bool isInitialized = false;
};

}  // namespace QelEngine::WebGL
