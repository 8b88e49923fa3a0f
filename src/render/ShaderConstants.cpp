/*
 * Publishes global shader values at two steps of the pipeline. When the monitor's rendering begins
 * it sets time and ambient light, which hold for the frame; at the camera step it sets position,
 * pixel size and rotation again from the context's camera.
 */
#include "render/ShaderConstants.h"

#include "render/ColorSpace.h"

namespace QelEngine {

void ShaderConstants::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep == ProcessStep::MonitorRenderBegin) OnMonitorRender();
    if (processStep == ProcessStep::CamerRender) OnCameraRender(context);
}

void ShaderConstants::OnMonitorRender() {
    engine::Engine& engine = engine::Current();
    const engine::Environment& around = engine.graphics->environment;
    engine::Commands commands("Setup Frame Constants");
    const float t = float(engine.time.scaled);
    // At t = 20 seconds this is {1, 20, 40, 60}.
    commands->SetGlobalVector(timeId, {t * 0.05f, t, t * 2, t * 3});
    const auto& probe = around.ambientProbe.coefficients;
    const float by = around.reflectionIntensity;
    // Takes the first coefficient of each colour channel, the part of the probe that does not
    // depend on direction; alpha carries the intensity itself.
    commands->SetGlobalColor(glossyEnvironmentColorId,
                             LinearToActive({probe[0][0] * by, probe[1][0] * by, probe[2][0] * by, by}));
    commands->SetGlobalColor(subtractiveShadowColorId, GammaToActive(around.subtractiveShadowColor));
}

void ShaderConstants::OnCameraRender(const PipelineContext& context) {
    const engine::Transform& place = context.camera->Transform();
    const engine::Vector3 at = place.Position();
    const engine::Rect pixels = context.camera->PixelRect();
    engine::Commands commands("Setup Camera Constants");
    commands->SetGlobalVector(worldSpaceCameraPosId, {at.x, at.y, at.z, 0});
    // A camera of 1920 by 1080 gives about {1920, 1080, 1.00052, 1.00093}; subtracting 1 from the
    // last two yields the size of one pixel.
    commands->SetGlobalVector(screenParamsId,
                              {pixels.width, pixels.height, 1 + 1 / pixels.width, 1 + 1 / pixels.height});
    commands->SetGlobalMatrix(cameraRotationId, engine::Matrix4x4::Place({}, place.Rotation(), {1, 1, 1}));
}

}  // namespace QelEngine
