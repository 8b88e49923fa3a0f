/*
 * Finds the open engine scene and passes calls on to its SceneOptimize. Clients without archives
 * look it up by its path in the scene and keep it, while clients with archives search the active
 * roots by bundle name when a load is asked for. The forwarding methods rely on GetSceneOptimizer
 * giving null in the latter, which makes them do nothing.
 */
#include "scene/SceneOptimizeMgr.h"

#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/Resources.h"
#include "scene/SceneOptimize.h"

namespace QelEngine::WebGL {

engine::Ref<SceneOptimize> SceneOptimizeMgr::GetSceneOptimizer() {
    if (SystemInfos::s_isAssetBundle) return nullptr;
    if (sceneOptimize) return sceneOptimize;
    // The search runs again on each call for as long as nothing has been found.
    const auto models = engine::Current().Find("Main/Models");
    if (models) sceneOptimize = models->GetInParents<SceneOptimize>();
    return sceneOptimize;
}

void SceneOptimizeMgr::SetCenterPoint(const engine::Ref<engine::Transform>& centerPoint) {
    if (const auto found = GetSceneOptimizer()) found->SetCenterPoint(centerPoint);
}
void SceneOptimizeMgr::SetCullDistanceFactor(float factor) {
    if (const auto found = GetSceneOptimizer()) found->SetCullingDistanceFactor(factor);
}
void SceneOptimizeMgr::UnloadSceneAsync(const std::string& sceneName) {
    engine::Current().resources->scenes.Unload(sceneName);
}
void SceneOptimizeMgr::DestorySceneData() {
    if (const auto found = GetSceneOptimizer()) found->DestroySceneData();
}
// The last scene that nobody has asked for, unless this one has been asked for already.
static engine::Ref<SceneOptimize> FindToLoad(const std::string& bundleName) {
    engine::Ref<SceneOptimize> found;
    for (const auto& root : engine::Current().Roots()) {
        // Looks at the root's own component only, so a SceneOptimize deeper in the tree isn't
        // found.
        const auto scene = root->IsActive() ? root->Get<SceneOptimize>() : nullptr;
        if (!scene) continue;
        // With roots named "x", none and none, "x" gives the first and "y" the third. The name is
        // set by StartLoadEngineAssets, so a repeated request reaches the same scene.
        if (scene->GetEngineSceneBundleName() == bundleName) return scene;
        if (scene->GetEngineSceneBundleName().empty()) found = scene;
    }
    return found;
}

void SceneOptimizeMgr::StartLoadEngineMeshs(const std::string& bundleName,
                                            const Callback_bool& loadAssetComplete) {
    const auto found = SystemInfos::s_isAssetBundle ? FindToLoad(bundleName) : GetSceneOptimizer();
    if (!found)
        engine::LogError("[SceneOptimizeMgr] StartLoadEngineMeshs Fail, 未找到SceneOptimize " + bundleName);
    // Without archives there is nothing to load, and without a scene nothing to wait for, so the
    // caller is answered at once.
    if (!found || !SystemInfos::s_isAssetBundle) return loadAssetComplete(true);
    found->StartLoadEngineAssets(bundleName, [loadAssetComplete](bool) { loadAssetComplete(true); });
}
void SceneOptimizeMgr::OnPipelineMonitorRenderBegin() {
    if (const auto found = GetSceneOptimizer()) found->OnPipelineMonitorRenderBegin();
}

// Null without a scene, without such a child, or while the child is inactive.
engine::Ref<engine::Light> SceneOptimizeMgr::GetHeroLight() {
    const auto found = GetSceneOptimizer();
    const auto light = found ? found->Owner().FindChild("Hero light") : nullptr;
    return light && light->IsActive() ? light->Get<engine::Light>() : nullptr;
}
engine::Vector3 SceneOptimizeMgr::GetShadowLightRotation() {
    const auto found = GetSceneOptimizer();
    return found ? found->shadowLightRotation : engine::Vector3();
}

}  // namespace QelEngine::WebGL
