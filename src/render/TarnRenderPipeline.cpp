/*
 * Draws the cameras of a frame through a ForwardRender that is made on the first frame for which
 * the engine core runs and an asset is set. Until then, and again once the core stops, a frame is
 * only cleared to opaque black. Each camera passes through begin, draw, submit and end in turn,
 * between one begin and one end for the whole frame, and the profilers are told along the way.
 */
#include "render/TarnRenderPipeline.h"

#include <optional>

#include "core/QELEngine.h"
#include "core/WebGLProfiles.h"
#include "engine/Engine.h"
#include "render/Cameras.h"
#include "render/ForwardRender.h"
#include "render/MaterialPropertyBlocks.h"

namespace QelEngine {

using WebGL::WebGLProfiles;

TarnRenderPipeline::TarnRenderPipeline(const engine::Ref<TarnRenderPipelineAsset>& asset)
    : pipelineAsset(asset) {}

TarnRenderPipeline::~TarnRenderPipeline() {
    // A pipeline that never got past TryInitialize has nothing to dispose of.
    if (!forwardRender) return;
    engine::LogInfo("[TarnRenderPipeline] Dispose");
    engine::Guarded([&] { forwardRender->Dispose(); });
}

bool TarnRenderPipeline::TryInitialize() {
    if (!QELEngine::isEngineRunning || !pipelineAsset) return false;
    // The lines below run once for each pipeline, so a later change of useQELBatch or of the
    // texture limit in the asset isn't copied into the quality settings by this pipeline.
    if (forwardRender) return true;
    engine::LogInfo("[TarnRenderPipeline] Initialize");
    forwardRender = std::make_unique<ForwardRender>(pipelineAsset);
    engine::QualitySettings& quality = engine::Current().graphics->quality;
    quality.pipelineBatching = pipelineAsset->useQELBatch;
    quality.linearLightIntensity = engine::Current().device.isLinearColorSpace;
    quality.masterTextureLimit = int32_t(pipelineAsset->quality.masterTextureLimit);
    return true;
}

void TarnRenderPipeline::ClearColor() {
    engine::Commands commands("ClearColor");
    commands->SetRenderTarget(engine::TargetId::CameraTarget());
    commands->ClearRenderTarget(engine::ClearFlag::All, {0, 0, 0, 1});
}

void TarnRenderPipeline::Render(engine::RenderContext& context,
                                const std::vector<engine::Ref<engine::Camera>>& cameras) {
    if (!TryInitialize()) return ClearColor();
    std::optional<Cameras::Kept> frame;
    // The optional is a local of the whole function, so the object lives until all cameras are
    // drawn and MonitorRenderEnd is through; other renders leave it empty.
    if (context.isByHand) frame.emplace();
    WebGLProfiles::OnPipelineMonitorRenderBegin();
    WebGL::MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    forwardRender->MonitorRenderBegin(context, cameras);
    for (const auto& camera : cameras) {
        WebGLProfiles::OnCameraRenderBegin(camera);
        forwardRender->CameraRenderBegin(camera);
        forwardRender->CameraRender();
        // Submitted camera by camera, before CameraRenderEnd and before the next camera begins.
        context.Submit();
        forwardRender->CameraRenderEnd();
    }
    forwardRender->MonitorRenderEnd();
    WebGLProfiles::OnPipelineMonitorRenderEnd();
}

}  // namespace QelEngine
