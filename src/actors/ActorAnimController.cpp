/*
 * Requests clips from the setting as the animator reaches them, and switches the actor's rendering
 * off while needed ones are awaited. TryInitialize registers the component, takes a reference on
 * the setting and saves the animator's culling mode; TryDestroy undoes all three. In between,
 * Update picks the culling mode, polls the two waiting lists and calls the pending action once
 * both are empty. State changes reach a controller through a static map keyed by animator.
 * Animator and setting are replaced only after TryDestroy, so the map entry and the reference
 * given back are those of the old pair.
 */
#include "actors/ActorAnimController.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "actors/ActorRender.h"
#include "core/SystemInfos.h"
#include "delivery/WebGLMemory.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "render/Cameras.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;
using engine::AnimatorCulling;

void ActorAnimController::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("animator", animator);
    v("setting", setting);
}

// ---- life ---------------------------------------------------------------------------------------

void ActorAnimController::TryInitialize() {
    if (isInitialized || !SystemInfos::s_isAssetBundle) return;
    // isInitialized stays false here, so the next OnEnable tries again.
    if (!animator || !setting) return engine::LogError("setting或animator为空请检查:" + Name());
    isInitialized = true;
    ActorAnimControllers::AddController(*this);
    setting->IncRef();
    orignalCullingMode = animator->cullingMode;
    actorRender = Get<ActorRender>();
    isNeedUpdateAnimatorClipInfo = true;
}

void ActorAnimController::TryDestroy() {
    // The exchange makes a second call do nothing, so OnDisable followed by OnDestroy gives the
    // reference back just once.
    if (!std::exchange(isInitialized, false)) return;
    ActorAnimControllers::RemoveController(*this);
    if (setting) setting->DecRef();
    if (animator) animator->cullingMode = orignalCullingMode;
    isRenderingOff = false;
    if (actorRender) actorRender->TrySetForceRenderingOff(false, RenderingReason::Anim);
}

void ActorAnimController::OnDisable() {
    // With Big memory, or as main role, it stays initialized and keeps its reference;
    // TryInitialize in the next OnEnable then returns at once.
    if (!isMainRole && WebGLMemory::memoryCapacity != MemoryCapacity::Big) TryDestroy();
}

void ActorAnimController::Clear() {
    // A waiting action is dropped without being called.
    preActiveAction = {};
    isMainRole = isInUI = isAlwaysAnimate = isCullComplete = false;
    preActiveClipActiveList.clear();
    onlyPreActiveClipList.clear();
    SetLoadPriority(LoadPriority::ActorAnimationClip);
}

// ---- a frame ------------------------------------------------------------------------------------

AnimatorCulling ActorAnimController::ChooseCullingMode() const {
    // The order decides: in the UI it animates even with the main camera off, and isCullComplete
    // wins over isAlwaysAnimate.
    if (isInUI) return AnimatorCulling::AlwaysAnimate;
    if (!Cameras::IsMainCameraEnable() || isCullComplete) return AnimatorCulling::CullCompletely;
    return isAlwaysAnimate ? AnimatorCulling::AlwaysAnimate : orignalCullingMode;
}

void ActorAnimController::Update() {
    if (!isInitialized || !animator || !setting) return;
    animator->cullingMode = ChooseCullingMode();
    UpdateClipActive();
    // Asked again because the action called in UpdateClipActive may have led to TryDestroy.
    if (!isInitialized || !std::exchange(isNeedUpdateAnimatorClipInfo, false)) return;
    for (int32_t layer = 0; layer < animator->LayerCount(); ++layer)
        TryActiveClips(animator->CurrentClips(layer));
    UpdateRenderingOff();
}

void ActorAnimController::UpdateClipActive() {
    setting->TryUpdateCheckClipLoad();
    // The && leaves onlyPreActiveClipList alone until the first list is empty, so the clips that
    // hide the actor are requested first.
    const bool isReady = UpdateClipList(preActiveClipActiveList) && UpdateClipList(onlyPreActiveClipList);
    UpdateRenderingOff();
    // Emptied before it is called, so the action may itself call PreActiveClip and set a new one.
    // With none waiting, an empty Callback is called each frame, which it has to bear.
    if (isReady) std::exchange(preActiveAction, {})();
}

// A clip that can't be had isn't waited for: it comes later, if at all.
bool ActorAnimController::UpdateClipList(Clips& clips) const {
    std::erase_if(clips, [this](const Clip& clip) {
        if (!clip || setting->IsActiveClip(clip) || setting->IsGivenUp(clip)) return true;
        setting->TryActiveClip(clip);
        return false;
    });
    return clips.empty();
}

void ActorAnimController::UpdateRenderingOff() {
    if (!isInitialized) return;
    const bool isOff = setting->IsWaitingForDefaultClip() || !preActiveClipActiveList.empty();
    // Tells actorRender only when the state changes.
    if (actorRender && std::exchange(isRenderingOff, isOff) != isOff)
        actorRender->TrySetForceRenderingOff(isOff, RenderingReason::Anim);
}

void ActorAnimController::TryActiveClips(const Clips& clips) const {
    for (const Clip& clip : clips) setting->TryActiveClip(clip);
}

void ActorAnimController::OnStateChange(int32_t layerIndex,
                                        const engine::AnimatorControllerPlayable& playable) {
    if (!isInitialized || !animator || !setting) return;
    if (setting->IsAllOVerrided()) return std::exchange(preActiveAction, {})();
    TryActiveClips(animator->CurrentClips(layerIndex));
    TryActiveClips(playable.NextClips(layerIndex));
}

// ---- for owners and scripts ---------------------------------------------------------------------

void ActorAnimController::PreActiveClip(const std::string& clipNameStr, bool isForceRenderingOff,
                                        const Callback& action) {
    if (!animator || !setting || setting->IsAllOVerrided() || !SystemInfos::s_isAssetBundle) return action();
    Clips& clips = isForceRenderingOff ? preActiveClipActiveList : onlyPreActiveClipList;
    // A name without a clip is skipped, and spaces are kept: "run, idle" looks for "run" and "
    // idle". If no clip is added and none is waiting, UpdateClipActive calls the action at once.
    for (const auto& name : std::views::split(clipNameStr, ','))
        if (const Clip clip = setting->GetActiveClipInName(std::string(name.begin(), name.end())))
            clips.push_back(clip);
    preActiveAction = action;
    UpdateClipActive();
}

void ActorAnimController::SetLoadPriority(LoadPriority loadPriority) {
    if (setting) setting->SetLoadPriority(loadPriority);
}

float ActorAnimController::GetAnimationClipLength(const Clip& clip) const {
    if (!clip) return 0;
    return SystemInfos::s_isAssetBundle && setting ? setting->GetAnimationClipLength(clip) : clip->length;
}

// ---- animators ----------------------------------------------------------------------------------

void ActorAnimControllers::AddController(ActorAnimController& controller) {
    controllerDic.try_emplace(controller.Animator(), &controller);
}
void ActorAnimControllers::RemoveController(ActorAnimController& controller) {
    const auto found = controllerDic.find(controller.Animator());
    // The entry may belong to another controller of the same animator, which came first and has to
    // stay.
    if (found != controllerDic.end() && found->second.Get() == &controller) controllerDic.erase(found);
}

void ActorAnimControllers::OnStateChange(engine::Animator& animator, int32_t layerIndex,
                                         const engine::AnimatorControllerPlayable& playable) {
    const auto found = controllerDic.find(&animator);
    if (found != controllerDic.end() && found->second) found->second->OnStateChange(layerIndex, playable);
}
