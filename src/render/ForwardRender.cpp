/*
 * Drives a frame by sending each processing step through one list of stages that share a single
 * PipelineContext. MonitorRenderBegin first works out what each camera needs; then every camera
 * goes through CameraRenderBegin and CameraRender, where its needs are combined with those of
 * later cameras on the same target. The needs are found by position, so cameras must be begun in
 * the order in which they were passed in.
 */
#include "render/ForwardRender.h"

#include "render/Cameras.h"
#include "render/Cullings.h"
#include "render/Executers.h"
#include "render/Features.h"
#include "render/RenderPipelineUtil.h"

namespace QelEngine {

ForwardRender::ForwardRender(const engine::Ref<TarnRenderPipelineAsset>& asset)
    : pipelineContext(asset), executeList{&Executers::Instance(),
                                          &Features::Instance(),
                                          &shaderConstants,
                                          &renderTarget,
                                          &Cullings::Instance(),
                                          &forwardLight,
                                          &mainShadowmap,
                                          &earlyDrawPass,
                                          &depthMap,
                                          &drawPass,
                                          &postProcessing} {}

void ForwardRender::Execute(ProcessStep processStep) {
    for (IExecute* stage : executeList) stage->Execute(processStep, pipelineContext);
}

AttributeFlag ForwardRender::NeedOf(const engine::Ref<engine::Camera>& camera) {
    // The flag queries read the shared context, so it is pointed at the camera being asked about.
    // After the loop in MonitorRenderBegin it stands at the last camera, and CameraRenderBegin
    // sets it anew.
    pipelineContext.SetCamera(camera);
    AttributeFlag need =
        postProcessing.GetAttributeFlag(pipelineContext) | DepthMap::GetAttributeFlag(pipelineContext) |
        MainShadowmap::GetAttributeFlag(pipelineContext) | DrawPass::GetAttributeFlag(pipelineContext) |
        Features::Instance().GetAttributeFlag(pipelineContext) | Cullings::GetAttributeFlag(pipelineContext);
    const bool needsDepth = Has(need, AttributeFlag::DepthMap | AttributeFlag::IncludeTransparentDepthMap);
    // A main camera at another scale than 1 gets the intermediate flag even when nobody asks for
    // depth.
    if (needsDepth || (pipelineContext.isMainCamera && Cameras::mainCameraScale() != 1))
        need |= AttributeFlag::Intermediate;
    return need;
}

void ForwardRender::MonitorRenderBegin(engine::RenderContext& context,
                                       const std::vector<engine::Ref<engine::Camera>>& cameras) {
    Cameras::SetCameras(cameras);
    pipelineContext.OnMonitorRenderBegin();
    pipelineContext.AssemblySetting();
    pipelineContext.context = &context;
    Execute(ProcessStep::MonitorRenderBegin);
    needs.clear();
    // Asked after the stages have handled MonitorRenderBegin, so the answers reflect what they set
    // up there.
    for (const auto& camera : cameras) needs.push_back({camera->targetTexture, NeedOf(camera)});
}

// Those that draw elsewhere don't count.
void ForwardRender::LookAtOtherCameras() {
    PipelineContext& context = pipelineContext;
    const size_t index = size_t(context.cameraRenderIndex);
    context.curCameraAtrributeFlag = needs[index].flags;
    context.nextCamerasAttributeFlag = AttributeFlag::None;
    context.isFirstOfTarget = context.isLastOfTarget = true;
    for (size_t i = 0; i < needs.size(); ++i) {
        // With cameras 0 and 2 on the screen and 1 on a texture, camera 0 is first but not last
        // and takes over the flags of 2; camera 1 is both first and last; camera 2 is only last.
        if (i == index || needs[i].target != needs[index].target) continue;
        (i < index ? context.isFirstOfTarget : context.isLastOfTarget) = false;
        if (i > index) context.nextCamerasAttributeFlag |= needs[i].flags;
    }
    context.camerasAttributeFlag = needs[index].flags | context.nextCamerasAttributeFlag;
}

void ForwardRender::CameraRenderBegin(const engine::Ref<engine::Camera>& camera) {
    pipelineContext.OnCameraRenderBegin();
    pipelineContext.SetCamera(camera);
    ++pipelineContext.cameraRenderIndex;
    Cameras::SetCurrentCamera(pipelineContext);
    Execute(ProcessStep::CameraRenderBegin);
}

void ForwardRender::CameraRender() {
    pipelineContext.context->SetupCameraProperties(*pipelineContext.camera);
    // Must precede the stages, since ForwardLight reads and edits these results.
    pipelineContext.cullingResults = RenderPipelineUtil::GetCullingResults(pipelineContext, false);
    LookAtOtherCameras();
    depthMap.CalcDepthDrawMode(pipelineContext);
    Execute(ProcessStep::CamerRender);
    earlyDrawPass.OnCameraRenderExecuteComplete(pipelineContext);
}

void ForwardRender::Dispose() {
    Execute(ProcessStep::PipelineDispose);
    pipelineContext.OnPipelineDispose();
    // Comes after the stages have had their dispose step.
    if (pipelineContext.setting) pipelineContext.setting->RemoveConfigureFeatures();
}

}  // namespace QelEngine
