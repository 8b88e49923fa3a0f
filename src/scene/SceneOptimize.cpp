/*
 * Carries an engine scene from its start to its removal. Awake sets up the four parts (models,
 * effects, sky, lightmaps) and Update steps them. StartLoadEngineAssets starts four loads that
 * share one answer, and the fourth answer ends the wait, starts the second round with the real
 * textures and tells those who asked. DestroySceneData takes the parts down again, and
 * isInitialized keeps everything before and after that from running.
 */
#include "scene/SceneOptimize.h"

#include <utility>

#include "assets/MaterialAttach.h"
#include "core/SystemInfos.h"
#include "core/WebGLProfiles.h"
#include "engine/Camera.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "render/Cameras.h"

namespace QelEngine::WebGL {

void SceneOptimize::SkyboxData::Fields(engine::FieldVisitor& v) {
    v("backgroundDome", backgroundDome);
    v("meshGuidStrId", meshGuidStrId);
    v("textureGuidStrId", textureGuidStrId);
    v("textureGuidStrIdLod", textureGuidStrIdLod);
}

void SceneOptimize::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("cullingDisTypes", cullingDisTypes);
    v("meshSizeTypes", meshSizeTypes);
    v("meshIds", meshIds);
    v("materialIds", materialIds);
    v("skyboxData", skyboxData);
    v("lightmapGuidStrIds", lightmapGuidStrIds);
    v("lightmapGuidStrIdsLod", lightmapGuidStrIdsLod);
    v("effectCullingDisTypes", effectCullingDisTypes);
    v("linkTransforms", linkTransforms);
    v("volumeProfile", volumeProfile);
    v("shadowLightRotation", shadowLightRotation);
    v("sceneDriverPos", sceneDriverPos);
}

void SceneOptimize::Awake() {
    if (Name() != "Main")
        return engine::LogError("请将SceneOptimize脚本挂在Main节点上，当前节点名称：" + Name());
    // Set only past the name check: on another node Update stays idle and StartLoadEngineAssets
    // answers false.
    isInitialized = true;
    materialAttach = Get<MaterialAttach>();
    if (materialAttach) materialAttach->CreateSharedMaterials();
    cullingModels.Initialize(&Owner(), cullingDisTypes, meshSizeTypes, meshIds, materialIds);
    cullingEffects.Initialize(&Owner(), effectCullingDisTypes);
    sceneSkybox.Initialize(skyboxData);
    sceneLightmap.Initialize(lightmapGuidStrIds, lightmapGuidStrIdsLod, Get<engine::SceneEnvironment>());
}

void SceneOptimize::Update() {
    if (!isInitialized) return;
    TrySetVolumeProfile();
    cullingModels.Update();
    // Otherwise the render pipeline's monitor steps them.
    if (SystemInfos::s_isAssetBundle) cullingModels.UpdateAssetLoader();
    if (cullingEffects.IsInitialized()) cullingEffects.UpdateCull(2);
    if (sceneSkybox.IsInitialized()) sceneSkybox.UpdateLoadSkyAssets();
    if (sceneLightmap.IsInitialized()) sceneLightmap.UpdateLoadLightmaps();
}

void SceneOptimize::TrySetVolumeProfile() {
    // Done once, but tried again in each Update until there is a main camera to carry the volume.
    if (!volumeProfile || !isNeedSetVolumeProfile) return;
    const auto camera = Cameras::mainCamera();
    if (!camera) return;
    camera->Owner().GetOrAdd<engine::Volume>()->profile = volumeProfile;
    isNeedSetVolumeProfile = false;
}

void SceneOptimize::SetCenterPoint(const engine::Ref<engine::Transform>& transform) {
    cullingModels.SetCenterPoint(transform);
    cullingEffects.SetCenterPoint(transform);
    WebGLProfiles::OnSceneFocusTransformChange(transform);
}

void SceneOptimize::SetCullingDistanceFactor(float factor) {
    cullingModels.SetCullingDistanceFactor(factor);
    cullingEffects.SetCullingDistanceFactor(factor);
}

// ---- content ------------------------------------------------------------------------------------

// Each of the four may answer inside its call.
void SceneOptimize::StartLoadEngineAssets(const std::string& bundleName,
                                          const Callback& loadAllAssetsComplete) {
    if (!isInitialized) return loadAllAssetsComplete(false);
    if (content == Content::Shown) return loadAllAssetsComplete(!isLoadAssetsError);
    // Queued before the loads start, because their answers may come inside the calls below.
    waitingForAssets.push_back(loadAllAssetsComplete);
    // A second caller during the load only joins the queue; the bundle name of the first stays in
    // force.
    if (std::exchange(content, Content::Loading) == Content::Loading) return;
    engineSceneBundleName = bundleName;
    // Given to four loads, which must each call it once, as waitLoadAssetsCount starts at 4. The
    // warming of the effects isn't counted.
    const auto answer = [self = engine::Ref<SceneOptimize>(this)](bool isSucc) {
        if (self) self->OnLoadEngineAssetsComlete(isSucc);
    };
    cullingModels.StartLoadMesh(bundleName, answer);
    cullingModels.StartLoadMaterial(bundleName, true, answer);
    cullingModels.StartCullingForLoad();
    sceneSkybox.LoadSkyboxAsset(bundleName, true, answer);
    sceneLightmap.LoadLightmaps(bundleName, true, answer);
    cullingEffects.CheckWarming(bundleName);
}

void SceneOptimize::OnLoadEngineAssetsComlete(bool isSucc) {
    if (!isSucc) isLoadAssetsError = true;
    // The count goes 3, 2, 1 and only the fourth answer, at 0, gets past here. After
    // DestroySceneData a late answer ends here too, since those waiting have already been told.
    if (--waitLoadAssetsCount > 0 || !isInitialized) return;
    // Set before anyone is told, so that a callback that asks again is answered at once and not
    // queued.
    content = Content::Shown;
    // The second round has no callback, as nobody waits for it. The sky and the lightmaps accept
    // it only because their small phase has ended by now.
    cullingModels.StartLoadMaterial(engineSceneBundleName, false, {});
    sceneSkybox.LoadSkyboxAsset(engineSceneBundleName, false, {});
    sceneLightmap.LoadLightmaps(engineSceneBundleName, false, {});
    TellWaiting(!isLoadAssetsError);
}

void SceneOptimize::TellWaiting(bool isSucc) {
    // The list is emptied first, so a callback may ask again or destroy the scene data without
    // disturbing the loop.
    for (const Callback& complete : std::exchange(waitingForAssets, {}))
        engine::Guarded([&] { complete(isSucc); });
}

void SceneOptimize::DestroySceneData() {
    // OnDestroy comes here too, so after an earlier call by hand nothing is released twice.
    if (!std::exchange(isInitialized, false)) return;
    cullingModels.OnDestroy();
    cullingEffects.OnDestroy();
    sceneSkybox.OnDestroy();
    sceneLightmap.OnDestroy();
    TellWaiting(false);
}

void SceneOptimize::OnDestroy() {
    DestroySceneData();
    // Not part of DestroySceneData: the materials stay until the component itself goes.
    if (materialAttach) materialAttach->ReleaseMaterials();
}

}  // namespace QelEngine::WebGL
