// Stage of the pipeline: what all shaders read of the frame and of the camera.
#pragma once

#include "render/PipelineContext.h"

namespace QelEngine {

class ShaderConstants final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& context) override;

private:
    void OnMonitorRender();
    void OnCameraRender(const PipelineContext& context);

    const int32_t timeId = engine::Shader::PropertyToID("_Time");
    const int32_t glossyEnvironmentColorId = engine::Shader::PropertyToID("_GlossyEnvironmentColor");
    const int32_t subtractiveShadowColorId = engine::Shader::PropertyToID("_SubtractiveShadowColor");
    const int32_t worldSpaceCameraPosId = engine::Shader::PropertyToID("_WorldSpaceCameraPos");
    const int32_t screenParamsId = engine::Shader::PropertyToID("_ScreenParams");
    const int32_t cameraRotationId = engine::Shader::PropertyToID("_CameraRotation");
};

}  // namespace QelEngine
