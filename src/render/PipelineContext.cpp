/*
 * Takes over the settings of a frame, resets and fills the state of the camera being drawn, and
 * keeps one material per shader until the pipeline is disposed of. OnCameraRenderBegin empties the
 * camera, so SetCamera has to come after it.
 */
#include "render/PipelineContext.h"

#include "engine/Engine.h"
#include "render/Cameras.h"
#include "render/RenderBufferAction.h"

namespace QelEngine {

void PipelineContext::AssemblySetting() {
    // Comes first because the groups read below, quality and optimize, are taken from the asset
    // here.
    setting->GetSetting(*this);
    engine::Current().graphics->quality.shaderLod = int32_t(quality->shaderQuality);
    RenderBufferAction::isEnableOptimize = optimize->useRenderBuffAction;
}

void PipelineContext::OnCameraRenderBegin() {
    camera = nullptr;
    mainLightIndex = -1;
    additionalLightCount = 0;
    calcedFlag = CameraCalcedFlag::None;
}

void PipelineContext::SetCamera(const engine::Ref<engine::Camera>& current) {
    camera = current;
    cameraTag = Cameras::GetCameraTag(current);
    isMainCamera = cameraTag == CameraTag::MainCamera;
    isEditModeCamera = cameraTag == CameraTag::SceneCamera;
    isUIcamera = cameraTag == CameraTag::UICamera;
    isUISceneCamera = cameraTag == CameraTag::UISceneCamera;
}

engine::Ref<engine::Material> PipelineContext::TryGetSharedMaterial(
    const engine::Ref<engine::Shader>& shader) {
    // A reference into the map, so the assignment below also stores the new material for the next
    // caller.
    engine::Ref<engine::Material>& material = sharedMaterials[shader];
    if (!material) material = engine::Material::Create(shader);
    return material;
}

void PipelineContext::OnPipelineDispose() {
    // The map is emptied before its materials are destroyed, so none of them can be handed out
    // again.
    for (auto& [shader, material] : std::exchange(sharedMaterials, {})) engine::DestroyImmediate(material);
    camera = nullptr;
    cullingResults = nullptr;
}

}  // namespace QelEngine
