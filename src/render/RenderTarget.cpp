/*
 * Keeps a stack of bound targets and, for each target that cameras draw to, a Picture held in up
 * to two textures until it is copied there. At CameraRenderBegin the camera's Picture is selected;
 * PushCamera or PushIntermediate then binds a target, passes may push, pop or move to the other
 * texture, and PopCamera ends the camera. The stack is shared by all pictures, while the textures,
 * the waiting flag and the last bound target belong to one Picture. Pushes and pops must balance
 * within a frame, since the reset at its begin and end empties the stack.
 */
#include "render/RenderTarget.h"

#include "engine/Log.h"
#include "render/Cameras.h"
#include "render/RenderTextures.h"

namespace QelEngine {

using engine::ClearFlag;
using engine::TargetId;

// Carries the default id of -1 and so equals any handle on which Init was never called.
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
    // Only the colour action's clear flag counts, for depth too; a flag in depthAction has no
    // effect. Whoever wants depth cleared must put ClearFlag::Depth into the colour action, as
    // PushIntermediate does.
    commands.ClearRenderTarget(colorAction.clearFlag, colorAction.clearColor);
}

void RenderTarget::Bind(PipelineContext& context, const TargetId& colorRT, RenderBufferAction colorAction) {
    // The action is a parameter by value, so adapting it here leaves the caller's action as it
    // was.
    colorAction.OptimizeAction(context);
    Current().active = colorRT;
    engine::Commands commands(RenderBufferAction::GetCmdName(colorAction));
    WrapperTarget(*commands, colorRT, colorAction);
}
void RenderTarget::Bind(PipelineContext& context, const Bound& bound, RenderBufferAction colorAction,
                        RenderBufferAction depthAction) {
    colorAction.OptimizeAction(context);
    depthAction.OptimizeAction(context);
    Current().active = bound.color;
    engine::Commands commands(RenderBufferAction::GetCmdName(colorAction, depthAction));
    WrapperTarget(*commands, bound.color, colorAction, bound.depth, depthAction);
}

void RenderTarget::PushColorRt(PipelineContext& context, const TargetId& colorRt,
                               RenderBufferAction colorAction) {
    // The colour target is recorded as its own depth, because a later revert binds both halves of
    // the entry.
    stateStack.push_back({colorRt, colorRt});
    Bind(context, colorRt, colorAction);
}
void RenderTarget::PushColorRt(PipelineContext& context, const TargetId& colorRt,
                               RenderBufferAction colorAction, RenderBufferAction depthAction) {
    stateStack.push_back({colorRt, colorRt});
    Bind(context, Bound{colorRt, colorRt}, colorAction, depthAction);
}

// The target below is bound again with load and store, so what it held is kept. When the last
// entry goes, nothing is bound in its place.
void RenderTarget::Pop(PipelineContext& context) {
    if (stateStack.empty()) return;
    stateStack.pop_back();
    if (!stateStack.empty()) RevertRenderTarget(context);
}

// The order matters: the copy needs the picture's texture, so it comes before the release, and the
// release comes last because it also forgets textures, blit and active target.
void RenderTarget::PopCamera(PipelineContext& context) {
    if (context.isLastOfTarget) TryFinalBlit(context);
    Pop(context);
    if (context.isLastOfTarget) Release(Current());
}

void RenderTarget::RevertRenderTarget(PipelineContext& context, RenderBufferAction colorAction,
                                      RenderBufferAction depthAction) {
    if (stateStack.empty()) return engine::LogError("[RenderTarget] RevertRenderTarget, nothing was pushed");
    Bind(context, Bound(stateStack.back()), colorAction, depthAction);
}

// ---- cameras ------------------------------------------------------------------------------------

ClearFlag RenderTarget::GetClearFlag(const PipelineContext& context) {
    switch (context.camera->clearFlags) {
        case engine::CameraClear::Skybox:
        case engine::CameraClear::SolidColor:
            return ClearFlag::All;
        case engine::CameraClear::Depth:
            // The first camera of a target finds nothing worth keeping and clears everything.
            // Later ones clear depth only, which lets them draw over the earlier cameras' colour.
            return context.isFirstOfTarget ? ClearFlag::All : ClearFlag::Depth;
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

static bool Clears(const RenderBufferAction& action, ClearFlag what) {
    return int32_t(action.clearFlag) & int32_t(what);
}
static bool HasSize(const RenderTarget::Texture& texture, int32_t width, int32_t height) {
    return texture && texture->width == width && texture->height == height;
}

// Makes the picture fit the camera's size, carries over old colour where the camera does not clear
// it, and then decides whose depth to use. Example: after a 1280x720 camera, one of 640x360 that
// clears only depth gets the other texture, the old colour scaled into it, and fresh depth.
void RenderTarget::PushIntermediate(PipelineContext& context) {
    const int32_t width = Cameras::cameraWidth(), height = Cameras::camerHeight();
    RenderBufferAction action = CameraAction(context);
    Picture& picture = Current();
    if (!HasSize(picture.color, width, height)) {
        // Taken before the move, which changes picture.color. The old texture sits in the other
        // slot and is not released by the move, so it can still be read.
        const Texture before = picture.color;
        MoveToNextTexture(context, width, height);
        if (before && !Clears(action, ClearFlag::Color)) {
            engine::Commands commands("BlitInDiffIntermediateColorRT");
            commands->Blit(before, picture.color,
                           context.TryGetSharedMaterial(context.resources->builtinShaders.blit));
        }
    }
    // Depth that is absent or of another size cannot be used with the new colour, so it is cleared
    // even if the camera did not ask for it.
    if (!HasSize(picture.depth, width, height)) action.AddClear(ClearFlag::Depth, action.clearColor);
    // Once depth is cleared nothing old is needed, and the colour texture's own depth can serve.
    if (Clears(action, ClearFlag::Depth)) picture.depth = picture.color;
    // Here the valid depth still lies in the other texture, so colour and depth are bound from two
    // textures.
    if (picture.depth != picture.color) return BindPicture(context, action);
    picture.isWaiting = true;
    PushColorRt(context, picture.color, action);
}

// ---- pictures -----------------------------------------------------------------------------------

void RenderTarget::SelectPicture(const Texture& target) {
    // The member itself is the loop counter. When no picture matches, it ends at the old size,
    // which is the index of the picture appended below. Appending may move the pictures, so no
    // reference from Current() may be held across this call.
    for (current = 0; current < pictures.size(); ++current)
        if (pictures[current].target == target) return;
    pictures.push_back({.target = target});
}

void RenderTarget::Release(Picture& picture) {
    for (const Texture& texture : picture.textures) RenderTextures::ReleaseTemporary(texture);
    // Only the target survives, so a later camera on the same target finds this entry again and
    // starts with an empty picture.
    picture = {.target = picture.target};
}

// The depth is loaded whatever happens to the colour.
void RenderTarget::BindPicture(PipelineContext& context, RenderBufferAction colorAction) {
    Picture& picture = Current();
    picture.isWaiting = true;
    // Pushed first, because RevertRenderTarget binds whatever is on top.
    stateStack.push_back({picture.color, picture.depth});
    RevertRenderTarget(context, colorAction);
}

void RenderTarget::MoveToNextTexture(PipelineContext& context, int32_t width, int32_t height) {
    Picture& picture = Current();
    // Slot 0 is followed by slot 1; slot 1 or no picture at all leads to slot 0. The contents are
    // not copied, and picture.depth stays where it is.
    const size_t next = picture.color && picture.color == picture.textures[0] ? 1 : 0;
    Texture& texture = picture.textures[next];
    if (!HasSize(texture, width, height)) {
        // The slot is emptied as its texture is given back, before another is requested, so it
        // never names a returned texture.
        RenderTextures::ReleaseTemporary(std::exchange(texture, nullptr));
        auto descriptor =
            RenderTextures::GetHDRColorDepthRtDescriptor(context, RtDimensionSize::Full, false, 24);
        descriptor.width = width;
        descriptor.height = height;
        texture = RenderTextures::GetTemporary(descriptor);
        texture->SetName(next ? "IntermediateColor2" : "IntermediateColor1");
    }
    picture.color = texture;
}

RenderTarget::Texture RenderTarget::NextIntermediateColorRT(PipelineContext& context,
                                                            RenderBufferAction colorAction) {
    Picture& picture = Current();
    const bool isPicture = picture.active == TargetId::CameraTarget() ||
                           (picture.color && picture.active == TargetId(picture.color));
    const bool isBetweenCameras = stateStack.empty();  // the next one pushes its own
    // Only the picture's own entry is replaced. If a pass has bound something else on top, that
    // entry stays and the picture goes above it.
    if (isPicture && !isBetweenCameras) stateStack.pop_back();
    if (const Texture before = picture.color)
        MoveToNextTexture(context, before->width, before->height);
    else
        MoveToNextTexture(context, Cameras::cameraWidth(), Cameras::camerHeight());
    if (picture.depth)
        colorAction.clearFlag = ClearFlag(int32_t(colorAction.clearFlag) & int32_t(ClearFlag::Color));
    else
        picture.depth = picture.color;
    BindPicture(context, colorAction);
    // The new texture stays bound, but its entry is taken off so that the stack is as empty as
    // before for the next camera.
    if (isBetweenCameras) stateStack.pop_back();
    return picture.color;
}

// Once a picture: a second copy would cover what later cameras drew on the target.
void RenderTarget::TryFinalBlit(PipelineContext& context) {
    Picture& picture = Current();
    // The waiting flag is lowered even when no blit is set. The blit is used up as well, so each
    // further copy needs SetFinalBlit and a new binding of the picture.
    if (!std::exchange(picture.isWaiting, false) || !picture.blit) return;
    std::exchange(picture.blit, nullptr)->BlitToBackBuffer(context, picture.color);
}

// Also at the frame's begin: an exception may have ended the last one anywhere.
void RenderTarget::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep == ProcessStep::CameraRenderBegin) return SelectPicture(context.camera->targetTexture);
    if (processStep == ProcessStep::CamerRender || processStep == ProcessStep::CamerRenderEnd) return;
    if (processStep == ProcessStep::MonitorRenderEnd && !stateStack.empty())
        engine::LogError("[RenderTarget] a target was pushed and never popped");
    stateStack.clear();
    for (Picture& picture : pictures) Release(picture);
    // The first picture has no target and stands for the screen; it is kept so that index 0 stays
    // valid.
    pictures.resize(1);
    current = 0;
}

}  // namespace QelEngine
