// Stage of the pipeline: the main light, and up to 32 more, as the shaders read them.
#pragma once

#include <array>

#include "render/PipelineContext.h"

namespace QelEngine {

class ForwardLight final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& context) override;

private:
    static constexpr int32_t maxAdditionalLightCount = 32;

    void ClearLightState();
    static void ReSetupLightIndices(PipelineContext& context);
    void SetupMainLightConstants(engine::CommandBuffer& commands, const PipelineContext& context);
    void SetupAdditionalLightConstants(engine::CommandBuffer& commands, PipelineContext& context);

    // What a slot doesn't use keeps what it held.
    std::array<engine::Vector4, maxAdditionalLightCount> additionalLightPositions{}, additionalLightColors{},
        additionalLightAttenuations{};

    struct {
        int32_t MainLightDirection = engine::Shader::PropertyToID("_MainLightDirection");
        int32_t MainLightDirectionForCamera = engine::Shader::PropertyToID("_MainLightDirectionForCamera");
        int32_t MainLightColor = engine::Shader::PropertyToID("_MainLightColor");
        int32_t MainLightInstensity = engine::Shader::PropertyToID("_MainLightInstensity");
        int32_t AdditionalLightsCount = engine::Shader::PropertyToID("_AdditionalLightsCount");
        int32_t AdditionalLightsColor = engine::Shader::PropertyToID("_AdditionalLightsColor");
        int32_t AdditionalLightsPosition = engine::Shader::PropertyToID("_AdditionalLightsPosition");
        int32_t AdditionalLightsAttenuation = engine::Shader::PropertyToID("_AdditionalLightsAttenuation");
    } const ids;
};

class LightProbeUtility {
public:
    // The light at each place, as the seven variables that shaders know it by.
    static void SampleLightProbe(const std::vector<engine::Vector3>& positions,
                                 engine::MaterialPropertyBlock& properties);
};

}  // namespace QelEngine
