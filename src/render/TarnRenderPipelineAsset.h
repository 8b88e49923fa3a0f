// Settings of the client's render pipeline, from which the engine makes it; each quality level has its own.
#pragma once

#include <array>
#include <span>

#include "engine/Graphics.h"
#include "render/FeaturesSettings.h"
#include "render/ModulesSetting.h"
#include "render/PipelineSettings.h"

namespace QelEngine {

class BaseScriptableRender;
class PipelineContext;

class TarnRenderPipelineAsset final : public engine::RenderPipelineAsset {
    TYPED(TarnRenderPipelineAsset, engine::RenderPipelineAsset, "QelEngine.TarnRenderPipelineAsset")

    static engine::Ref<TarnRenderPipelineAsset>
    GetPipelineAsset();  // that the engine draws with; null for another's

    void Fields(engine::FieldVisitor& v) override;
    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override;

    void GetSetting(PipelineContext& context);  // at every frame's start
    void TryAddConfigureFeatures();
    void RemoveConfigureFeatures();  // with the pipeline that ran them
    void MarkDirty();

    // The game's own resources answer first.
    engine::Ref<engine::Material> defaultMaterial() const;
    engine::Ref<engine::Material> defaultParticleMaterial() const;
    engine::Ref<engine::Material> defaultTerrainMaterial() const;
    engine::Ref<engine::Material> defaultUIMaterial() const;
    engine::Ref<engine::Shader> defaultShader() const;
    engine::Ref<engine::Shader> terrainDetailGrassShader() const;
    const std::vector<std::string>& renderingLayerMaskNames() const;

    engine::Ref<PipelineResources> builtinResources;
    engine::Ref<BasePipelineResources> userResources;
    engine::Ref<QelFeaturesProfile> qelFeaturesSetting;  // switches of unnamed features
    engine::Ref<FeaturesSettings> featuresSetting;       // of named ones
    engine::Ref<TerrainSetting> terrainSetting;
    engine::Ref<ClusterSetting> clusterSetting;
    engine::Ref<CullingSetting> cullingSetting;
    engine::Ref<ModulesSetting> modulesSetting;
    engine::Ref<LodSetting> lodSetting;
    engine::Ref<PipelineOptimizeSetting> optimizeSetting;
    GPUDrivenFlag gpuDrivenFlag{};
    bool useQELBatch = true;
    DepthMapOption depthmap = DepthMapOption::Auto;
    PipelineShadowSetting shadow;
    PipelinePostProcessingSetting postProcessing;
    PipelineQualitySetting quality;
    PipelineAnalyzeSetting analyzeSetting;
    std::vector<engine::Ref<BaseScriptableRender>> renderFeatures;
    bool isDirty = true;
    bool enableLimitFrameRate = true;
    float resetFrameTime = 0.1f;

private:
    std::vector<engine::Ref<BaseScriptableRender>> lastRenderFeautes;  // registered now
    static std::vector<std::string> layerMaskNames;
};

}  // namespace QelEngine
