// What every stage and feature of the pipeline is told: the settings of the frame and the camera being drawn.
#pragma once

#include <unordered_map>
#include <vector>

#include "engine/RenderContext.h"
#include "render/RenderEnums.h"
#include "render/TarnRenderPipelineAsset.h"

namespace QelEngine {

class PipelineContext final : public base::Typed {
    TYPED(PipelineContext, base::Typed, "QelEngine.PipelineContext")

    explicit PipelineContext(const engine::Ref<TarnRenderPipelineAsset>& asset) : setting(asset) {}

    void OnMonitorRenderBegin() { cameraRenderIndex = -1; }
    void AssemblySetting();  // takes over the asset's groups, every frame
    void OnCameraRenderBegin();
    void SetCamera(const engine::Ref<engine::Camera>& current);  // and its class
    void OnPipelineDispose();

    // The one material that stages make of a shader; it lives as long as the pipeline.
    engine::Ref<engine::Material> TryGetSharedMaterial(const engine::Ref<engine::Shader>& shader);

    engine::Ref<TarnRenderPipelineAsset> setting;

    // The asset's groups as of this frame. The records belong to `setting`.
    engine::Ref<PipelineResources> resources;
    engine::Ref<QelFeaturesProfile> qelFeaturesSettings;
    engine::Ref<FeaturesSettings> featuresSetting;
    engine::Ref<TerrainSetting> terrainSetting;
    engine::Ref<ClusterSetting> clusterSetting;
    engine::Ref<CullingSetting> cullingSetting;
    engine::Ref<ModulesSetting> modulesSetting;
    engine::Ref<LodSetting> lodSetting;
    engine::Ref<PipelineOptimizeSetting> optimize;
    const PipelineQualitySetting* quality = nullptr;
    const PipelinePostProcessingSetting* postProcessing = nullptr;
    PipelineShadowSetting* shadowSetting = nullptr;
    const PipelineAnalyzeSetting* analyzeSetting = nullptr;
    DepthMapOption depthMapOption = DepthMapOption::Auto;
    GPUDrivenFlag gpuDrivenFlag = GPUDrivenFlag::None;

    engine::RenderContext* context = nullptr;  // during a frame

    engine::Ref<engine::Camera> camera;
    int32_t cameraRenderIndex = -1;  // in the frame's list
    // Of the frame's cameras that draw where this one does: on the screen, or into a texture of its own.
    bool isFirstOfTarget = true, isLastOfTarget = true;
    CameraTag cameraTag = CameraTag::Untagged;
    bool isMainCamera = false, isEditModeCamera = false, isUIcamera = false, isUISceneCamera = false;

    engine::CullingHandle cullingResults;
    int32_t mainLightIndex = 0;  // of the visible lights, -1 when there is none
    int32_t additionalLightCount = 0;
    CameraCalcedFlag calcedFlag = CameraCalcedFlag::None;

    AttributeFlag camerasAttributeFlag{};      // what this camera and all later ones of its target need
    AttributeFlag nextCamerasAttributeFlag{};  // the later ones
    AttributeFlag curCameraAtrributeFlag{};    // this one

    engine::Ref<engine::RenderTexture> lastHizMipmap;
    engine::Matrix4x4 lastVpMatrix = engine::Matrix4x4::Zero();  // that it was made with

private:
    std::unordered_map<engine::Ref<engine::Shader>, engine::Ref<engine::Material>> sharedMaterials;
};

// Takes part in every processing step of every frame.
class IExecute {
public:
    virtual ~IExecute() = default;
    virtual void Execute(ProcessStep processStep, PipelineContext& pipelineContext) = 0;
};

}  // namespace QelEngine
