/*
 * Names the texture, its lod variant and the mesh of a scene's sky, has the two-phase base class
 * load them, and puts the results on a background dome. Initialize has to come before
 * LoadSkyboxAsset, which passes on the scene name stored there. Release takes the dome out of
 * Features again.
 */
#include "scene/RSceneSkybox.h"

#include "base/Format.h"
#include "core/WebGLLogs.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

void RSceneSkybox::Initialize(RSceneDatas::Data sceneData) {
    sceneName = sceneData->sceneName;
    backgroundDome->Initialize(*sceneData);
    AddTextures({sceneData->skyboxTextureGuidStrId}, {sceneData->skyboxTextureGuidStrIdLod});
    if (!HasLod())
        engine::LogError(base::Format(
            "[RSceneSkybox] Initialize，天空盒TextureLod纹理不存在，将导致转场景渲染效果不佳！{0}",
            sceneName));
    mesh = Slot<MeshPools>(sceneData->skyboxMeshGuidStrId);
    if (!mesh.HasName())
        engine::LogError(base::Format(
            "[RSceneSkybox] Initialize，天空盒Mesh不存在，将导致转场景渲染效果不佳！{0}", sceneName));
}

void RSceneSkybox::LoadSkyboxAsset(bool isUseLod, Callback loadCompleteCallback) {
    Load(sceneName, isUseLod, std::move(loadCompleteCallback));
}

void RSceneSkybox::Apply() {
    backgroundDome->ChangeMesh(mesh.Get());
    backgroundDome->ChangeTexture(GetTexture(0));
    // With the mesh or the texture still lacking, the dome isn't offered as the override.
    if (mesh.Get() && GetTexture(0)) Features::Instance().SetOverrideSkybox(backgroundDome);
}

void RSceneSkybox::OnLoadFail(const std::string& abName, const std::string& assetName) {
    WebGLLogs::LogError(WebGLLogType::Error_One,
                        base::Format("[RSceneSkybox] 重要！ 天空盒资源异常，转场景失败 {0} ,{1}, {2}",
                                     sceneName, abName, assetName));
}

void RSceneSkybox::Release() {
    // Withdrawn first, so that Features doesn't hold a dome whose content is already released.
    Features::Instance().WithdrawOverrideSkybox(backgroundDome);
    backgroundDome->Release();
    TwoPhaseLoader::Release();
}

}  // namespace QelEngine::WebGL
