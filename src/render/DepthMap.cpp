/*
 * Gives shaders the camera's depth under one global name, by one of two routes. CalcDepthDrawMode
 * chooses the route for a camera and must run before its render. PreDraw renders opaque depth into
 * a temporary target when the main camera's render step arrives; DelayBlit waits until DrawPass
 * calls CopyDepthMap, which copies the intermediate depth target with a compute shader. The copy's
 * texture is kept from camera to camera until the size changes or the pipeline is disposed.
 */
#include "render/DepthMap.h"

#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "render/Cameras.h"
#include "render/RenderPipelineUtil.h"
#include "render/RenderTextures.h"
#include "render/ShaderNames.h"

namespace QelEngine {

DepthMap::DepthMap() {
    impl = this;
    rtHandle.Init("_CameraDepthTexture");
}
DepthMap::~DepthMap() {
    // Clears the pointer only if it still names this object, so destroying an older instance does
    // not unhook a newer one.
    if (impl == this) impl = nullptr;
}

AttributeFlag DepthMap::GetAttributeFlag(const PipelineContext& context) {
    if (context.depthMapOption != DepthMapOption::DelayBlit || context.isUIcamera) return AttributeFlag::None;
    // The copy reads the intermediate depth target, so asking for depth means asking for that
    // target too.
    return AttributeFlag::Intermediate | AttributeFlag::DepthMap;
}

void DepthMap::CalcDepthDrawMode(const PipelineContext& context) {
    switch (context.depthMapOption) {
        case DepthMapOption::Auto:
            // The costlier flag is tested first: a camera with both ExpensivePreDepthMap and
            // DepthMap gets PreDraw, not DelayBlit.
            drawMode = Has(context.curCameraAtrributeFlag, AttributeFlag::ExpensivePreDepthMap)
                           ? DrawMode::PreDraw
                       : Has(context.curCameraAtrributeFlag, AttributeFlag::DepthMap) ? DrawMode::DelayBlit
                                                                                      : DrawMode::None;
            break;
        case DepthMapOption::PerDraw:
            drawMode = DrawMode::PreDraw;
            break;
        case DepthMapOption::DelayBlit:
            drawMode = DrawMode::DelayBlit;
            break;
    }
}

void DepthMap::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep == ProcessStep::PipelineDispose) ReleaseGPUDepthMap();
    if (processStep == ProcessStep::CamerRender && context.isMainCamera) PreDrawDepthMap(context);
}

// Shaders read the texture by its name until the camera is done.
void DepthMap::PreDrawDepthMap(PipelineContext& context) {
    if (drawMode != DrawMode::PreDraw) return;
    {
        engine::Commands commands("PerDrawDepthmap");
        commands->GetTemporary(rtHandle.id, RenderTextures::GetDepthRtDescriptor(16),
                               engine::FilterMode::Point);
    }
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(context, rtHandle.Identifier(), RenderBufferAction::ColorOnlyStoreClearAll());
    const auto drawing =
        RenderPipelineUtil::CreateDrawingSettings(context, {&ShaderTagIds::DepthOnly, 1}, engine::SortOpaque);
    // -1 sets every bit of the culling mask, so the camera's own mask is not applied; 9 is 1 | 8,
    // the full and middle detail layers of DrawPass.
    const auto filtering =
        RenderPipelineUtil::CreateFilteringSettings(context, engine::QueueRange::Opaque(), -1, 9);
    context.context->DrawRenderers(context.cullingResults, drawing, filtering);
    target.Pop(context);
}

static bool IsCopiedByCompute(const PipelineContext& context) {
    return SystemInfos::IsSupportComputeShader() && Has(context.gpuDrivenFlag, GPUDrivenFlag::GenDepthMap);
}

void DepthMap::CopyDepthMap(PipelineContext& context) {
    if (drawMode != DrawMode::DelayBlit || !IsCopiedByCompute(context)) return;
    if (auto source = RenderTarget::Instance().GetIntermediateDepthRT()) CopyDepthMapInGPU(context, source);
}

void DepthMap::CopyDepthMapInGPU(PipelineContext& context, const engine::Ref<engine::RenderTexture>& source) {
    static const int32_t destTex = engine::Shader::PropertyToID(ComputeParamNames::DestTex),
                         sourceTex = engine::Shader::PropertyToID(ComputeParamNames::SourceTex);
    const engine::Ref<engine::ComputeShader>& shader = context.resources->builtinShaders.copyDepthCS;
    // Leaves before a texture is created, so a missing shader costs no memory.
    if (!shader) return;
    TryCreateGPUDepthMap();
    const int32_t kernel = shader->FindKernel("CopyDepth");
    engine::Commands commands("CopyDetphMap(GPUDriven)");
    commands->SetComputeTexture(shader, kernel, destTex, gpuDepthMap);
    commands->SetComputeTexture(shader, kernel, sourceTex, source);
    commands->Dispatch(shader, kernel, gpuDepthMap->width / 32, gpuDepthMap->height / 16, 1);
    commands->SetGlobalTexture(rtHandle.id, gpuDepthMap);
}

void DepthMap::TryCreateGPUDepthMap() {
    // A texture of the camera's present size is used again; any other size releases the old one
    // before a new one is taken.
    if (gpuDepthMap && gpuDepthMap->width == Cameras::cameraWidth() &&
        gpuDepthMap->height == Cameras::camerHeight())
        return;
    ReleaseGPUDepthMap();
    gpuDepthMap = engine::Current().graphics->GetTemporary(
        RenderTextures::GetGPUDepthRtDescriptor(RtDimensionSize::Full, 16));
    gpuDepthMap->SetName("_CameraDepthTexture");
    gpuDepthMap->wrapMode = engine::WrapMode::Clamp;
    gpuDepthMap->filterMode = engine::FilterMode::Point;
}
void DepthMap::ReleaseGPUDepthMap() {
    // The id is tested, not the reference: it stays non-zero for a texture the engine has
    // destroyed, so the global name is cleared in that case too.
    if (!gpuDepthMap.InstanceId()) return;
    // Unbinds the name first, so shaders do not go on reading a texture that has gone back to the
    // pool.
    engine::Commands("CopyDetphMap(GPUDriven)")->SetGlobalTexture(rtHandle.id, {});
    engine::Current().graphics->ReleaseTemporary(std::exchange(gpuDepthMap, nullptr));
}

engine::TargetId DepthMap::GetDepthmapIdentifier(const PipelineContext& context) {
    // Uses the same test as CopyDepthMap, so callers get the texture the copy fills. An instance
    // must exist, as impl is not checked.
    return IsCopiedByCompute(context) ? engine::TargetId(impl->gpuDepthMap) : impl->rtHandle.Identifier();
}

}  // namespace QelEngine
