// The way from scripts and the root component to the engine scene that is open.
#pragma once

#include <string>

#include "engine/Light.h"
#include "engine/Transform.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class SceneOptimize;

// All but UnloadSceneAsync and StartLoadEngineMeshs are for clients that run without archives, and do nothing
// in the others.
class SceneOptimizeMgr {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.SceneOptimizeMgr", &base::Typed::Info};

    static engine::Ref<SceneOptimize> GetSceneOptimizer();
    static void SetCenterPoint(const engine::Ref<engine::Transform>& centerPoint);
    static void SetCullDistanceFactor(float factor);
    static void UnloadSceneAsync(const std::string& sceneName);  // an additive one
    static void DestorySceneData();
    // Has the open scene's content loaded. Always answers true, when the scene can be shown.
    static void StartLoadEngineMeshs(const std::string& bundleName, const Callback_bool& loadAssetComplete);
    static void OnPipelineMonitorRenderBegin();
    // What casts the hero's shadow, and how it is turned for that.
    static engine::Ref<engine::Light> GetHeroLight();
    static engine::Vector3 GetShadowLightRotation();

private:
    static inline engine::Ref<SceneOptimize> sceneOptimize;
};

}  // namespace QelEngine::WebGL
