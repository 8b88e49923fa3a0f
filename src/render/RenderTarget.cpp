#include "render/RenderTarget.h"

#include "engine/Log.h"
#include "render/Cameras.h"
#include "render/RenderTextures.h"

namespace QelEngine {

using engine::ClearFlag;
using engine::TargetId;

const RenderTargetHandle RenderTargetHandle::CameraTarget;

// ---- binding ------------------------------------------------------------------------------------

void RenderTarget::WrapperTarget(engine::CommandBuffer& commands, const TargetId& colorRT,
                                 const RenderBufferAction& colorAction) {
    commands.SetRenderTarget(colorRT, colorAction.Actions());
    commands.ClearRenderTarget(colorAction.clearFlag, colorAction.clearColor);
}
void RenderTarget::WrapperTarget(engine::CommandBuffer& commands, const TargetId& colorRT,
                                 const RenderBufferAction& colorAction, const TargetId& depthRT,
                                 const RenderBufferAction& depthAction) {
    commands.SetRenderTarget(colorRT, colorAction.Actions(), depthRT, depthAction.Actions());
    commands.ClearRenderTarget(colorAction.clearFlag, colorAction.clearColor);
}

void RenderTarget::Bind(PipelineContext& context, const TargetId& colorRT, RenderBufferAction colorAction) {
    colorAction.OptimizeAction(context);
    activeColorRT = colorRT;
    engine::Commands commands(RenderBufferAction::GetCmdName(colorAction));
    WrapperTarget(*commands, colorRT, colorAction);
}
void RenderTarget::Bind(PipelineContext& context, const TargetId& colorRT, RenderBufferAction colorAction,
                        RenderBufferAction depthAction) {
    colorAction.OptimizeAction(context);
    depthAction.OptimizeAction(context);
    activeColorRT = colorRT;
    engine::Commands commands(RenderBufferAction::GetCmdName(colorAction, depthAction));
    WrapperTarget(*commands, colorRT, colorAction, colorRT, depthAction);
}

void RenderTarget::PushColorRt(PipelineContext& context, const TargetId& colorRt,
                               RenderBufferAction colorAction) {
    stateStack.push_back(colorRt);
    Bind(context, colorRt, colorAction);
}
void RenderTarget::PushColorRt(PipelineContext& context, const TargetId& colorRt,
                               RenderBufferAction colorAction, RenderBufferAction depthAction) {
    stateStack.push_back(colorRt);
    Bind(context, colorRt, colorAction, depthAction);
}

void RenderTarget::Pop(PipelineContext& context) {
    if (stateStack.empty()) return;
    stateStack.pop_back();
    if (!stateStack.empty()) RevertRenderTarget(context);
}

void RenderTarget::PopCamera(PipelineContext& context) {
    if (Cameras::activeCameraCount() == context.cameraRenderIndex + 1) TryFinalBlit(context);
    Pop(context);
}

void RenderTarget::RevertRenderTarget(PipelineContext& context, RenderBufferAction colorAction,
                                      RenderBufferAction depthAction) {
    if (stateStack.empty()) return engine::LogError("[RenderTarget] RevertRenderTarget, nothing was pushed");
    Bind(context, TargetId(stateStack.back()), colorAction, depthAction);
}

// ---- cameras ------------------------------------------------------------------------------------

ClearFlag RenderTarget::GetClearFlag(const PipelineContext& context) {
    switch (context.camera->clearFlags) {
        case engine::CameraClear::Skybox:
        case engine::CameraClear::SolidColor:
            return ClearFlag::All;
        case engine::CameraClear::Depth:
            return context.cameraRenderIndex <= 0 ? ClearFlag::All : ClearFlag::Depth;
        case engine::CameraClear::Nothing:
            break;
    }
    return ClearFlag::None;
}
RenderBufferAction RenderTarget::CameraAction(const PipelineContext& context) {
    return {RenderBufferType::Color, RenderBufferActionType::Load_Store, GetClearFlag(context),
            context.camera->backgroundColor};
}

void RenderTarget::PushCamera(PipelineContext& context) {
    TryFinalBlit(context);  // what earlier cameras drew lies below
    PushColorRt(context, TargetId::CameraTarget(), CameraAction(context));
}

void RenderTarget::PushIntermediate(PipelineContext& context) {
    const int32_t width = Cameras::cameraWidth(), height = Cameras::camerHeight();
    const RenderBufferAction action = CameraAction(context);
    if (intermediateRTIndex == -1) {
        intermediateRTIndex = 0;
        TryCreateIntermediateColorRT(context, 0, width, height);
    } else if (curRtWidth && curRtHeight && (curRtWidth != width || curRtHeight != height)) {
        const bool keepsPicture = !(int32_t(action.clearFlag) & int32_t(ClearFlag::Color));
        TryCreateNextIntermediateColorRT(context, width, height, keepsPicture);
    }
    isPictureWaiting = true;
    PushColorRt(context, GetIntermediateColorRT(), action);
}

// ---- intermediate textures ----------------------------------------------------------------------

RenderTarget::Texture RenderTarget::GetIntermediateColorRT() const {
    return intermediateRTIndex < 0 ? nullptr : intermediateColorRTs[size_t(intermediateRTIndex)];
}

void RenderTarget::TryCreateIntermediateColorRT(PipelineContext& context, int32_t index, int32_t width,
                                                int32_t height) {
    if (width == 0) width = Cameras::cameraWidth();
    if (height == 0) height = Cameras::camerHeight();
    Texture& texture = intermediateColorRTs[size_t(index)];
    if (texture && (texture->width != width || texture->height != height))
        RenderTextures::ReleaseTemporary(std::exchange(texture, nullptr));
    if (!texture) {
        auto descriptor =
            RenderTextures::GetHDRColorDepthRtDescriptor(context, RtDimensionSize::Full, false, 24);
        descriptor.width = width;
        descriptor.height = height;
        texture = RenderTextures::GetTemporary(descriptor);
        texture->SetName(index ? "IntermediateColor2" : "IntermediateColor1");
    }
    curRtWidth = width;
    curRtHeight = height;
}

void RenderTarget::TryCreateNextIntermediateColorRT(PipelineContext& context, int32_t width, int32_t height,
                                                    bool isBlitColor) {
    Texture source = GetIntermediateColorRT();
    if (source && source->width == width && source->height == height) source = nullptr;
    intermediateRTIndex = (intermediateRTIndex + 1) % 2;
    TryCreateIntermediateColorRT(context, intermediateRTIndex, width, height);
    if (!source || !isBlitColor) return;
    engine::Commands commands("BlitInDiffIntermediateColorRT");
    commands->Blit(source, GetIntermediateColorRT(),
                   context.TryGetSharedMaterial(context.resources->builtinShaders.blit));
}

RenderTarget::Texture RenderTarget::NextIntermediateColorRT(PipelineContext& context,
                                                            RenderBufferAction colorAction) {
    const bool isPicture = activeColorRT == TargetId::CameraTarget() ||
                           (intermediateRTIndex != -1 && activeColorRT == TargetId(GetIntermediateColorRT()));
    const bool isBetweenCameras = stateStack.empty();  // the next one pushes its own
    if (isPicture && !isBetweenCameras) stateStack.pop_back();
    TryCreateNextIntermediateColorRT(context, curRtWidth, curRtHeight, true);
    isPictureWaiting = true;
    if (isBetweenCameras)
        Bind(context, GetIntermediateColorRT(), colorAction);
    else
        PushColorRt(context, GetIntermediateColorRT(), colorAction);
    return GetIntermediateColorRT();
}

// Once a picture: a second copy would cover what later cameras drew on the screen.
void RenderTarget::TryFinalBlit(PipelineContext& context) {
    const Texture picture = GetIntermediateColorRT();
    if (!std::exchange(isPictureWaiting, false) || !finalBlit || !picture) return;
    std::exchange(finalBlit, nullptr)->BlitToBackBuffer(context, picture);
}

void RenderTarget::ReleaseIntermediates() {
    for (Texture& texture : intermediateColorRTs)
        RenderTextures::ReleaseTemporary(std::exchange(texture, nullptr));
}

// Also at the frame's begin: an exception may have ended the last one anywhere.
void RenderTarget::Execute(ProcessStep processStep, PipelineContext&) {
    if (processStep == ProcessStep::CameraRenderBegin || processStep == ProcessStep::CamerRender ||
        processStep == ProcessStep::CamerRenderEnd)
        return;
    if (processStep == ProcessStep::MonitorRenderEnd && !stateStack.empty())
        engine::LogError("[RenderTarget] a target was pushed and never popped");
    ReleaseIntermediates();
    intermediateRTIndex = -1;
    stateStack.clear();
    activeColorRT = {};
    finalBlit = nullptr;
    isPictureWaiting = false;
    curRtWidth = curRtHeight = 0;
}

}  // namespace QelEngine
