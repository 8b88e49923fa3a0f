#include "assets/ActorAnimControllerSetting.h"

#include <algorithm>
#include <utility>

#include "assets/TypedPools.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "core/WebGLLogs.h"
#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

void ActorAnimControllerSetting::OverrideClipItem::Fields(engine::FieldVisitor& v) {
    v("clip", clip);
    v("overrideBundleName", overrideBundleName);
    v("overrideAssetName", overrideAssetName);
    v("length", length);
}
void ActorAnimControllerSetting::Fields(engine::FieldVisitor& v) {
    v("sourceController", sourceController);
    v("overrideClipItems", overrideClipItems);
}

// ---- actors -------------------------------------------------------------------------------------

void ActorAnimControllerSetting::TryInitialize() {
    if (isInitialized) return;
    if (!sourceController)
        return WebGLLogs::LogError(WebGLLogType::Error_One,
                                   base::Format("[ActorAnimControllerSetting] 配置出错 {0}", Name()));
    isInitialized = true;
    overrideClipStates.resize(overrideClipItems.size());
    if (!clipIndexDic.empty()) return;
    for (size_t slot = 0; slot < overrideClipItems.size(); ++slot) {
        if (const Clip& clip = overrideClipItems[slot].clip)
            clipIndexDic.try_emplace(clip, slot);
        else
            WebGLLogs::LogError(
                WebGLLogType::Error_One,
                base::Format(
                    "[ActorAnimControllerSetting] TryInitialize失败！clip不存在，可能没有使用shared目"
                    "录中的小clip, 而被打包时过滤: {0}, {1}",
                    Name(), slot));
    }
}

void ActorAnimControllerSetting::IncRef() {
    TryInitialize();
    ++refCount;
}

void ActorAnimControllerSetting::DecRef() {
    if (--refCount < 0)
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            base::Format("[ActorAnimControllerSetting] BigBug!!! {0}，引用小于0", Name()));
    if (refCount <= 0) ReleaseAllClips();
}

void ActorAnimControllerSetting::ReleaseAllClips() {
    if (!std::exchange(isInitialized, false)) return;
    defaultClip = nullptr;
    for (size_t slot : std::exchange(loadedOverrideSlotList, {})) {
        const OverrideClipItem& item = overrideClipItems[slot];
        AnimationClipPools::Release(item.overrideBundleName, item.overrideAssetName);
    }
    for (size_t slot : std::exchange(loadingSlotList, {})) {
        const OverrideClipItem& item = overrideClipItems[slot];
        AnimationClipPools::TryCancleLoad(item.overrideBundleName, item.overrideAssetName);
    }
    if (sourceController) sourceController->overrides.clear();
    overrideClipStates.assign(overrideClipItems.size(), OverrideClipState::None);
}

// ---- clips --------------------------------------------------------------------------------------

void ActorAnimControllerSetting::TryActiveClip(const Clip& clip) {
    if (!isInitialized || !clip) return;
    const auto slot = clipIndexDic.find(clip);
    if (slot == clipIndexDic.end()) {
        if (!defaultClip) defaultClip = clip;
    } else if (overrideClipStates[slot->second] == OverrideClipState::None) {
        TryGetOrLoadClip(slot->second);
    }
}

bool ActorAnimControllerSetting::TryGetOrLoadClip(size_t slot) {
    const OverrideClipItem& item = overrideClipItems[slot];
    OverrideClipState& state = overrideClipStates[slot];
    if (state == OverrideClipState::Override) return true;
    if (auto clip = AnimationClipPools::TryGet(item.overrideBundleName, item.overrideAssetName)) {
        defaultClip = clip;
        sourceController->overrides[item.clip] = clip;
        loadedOverrideSlotList.push_back(slot);
        state = OverrideClipState::Override;
        return true;
    }
    const bool isFirst = state == OverrideClipState::None;
    if (isFirst) {
        state = OverrideClipState::Loading;
        sourceController->overrides[item.clip] = defaultClip;
        loadingSlotList.push_back(slot);
    }
    // Asked for again each time: others who wanted the same clip may have withdrawn it.
    AnimationClipPools::TryLoad(item.overrideBundleName, item.overrideAssetName, loadPriority, isFirst);
    return false;
}

void ActorAnimControllerSetting::TryUpdateCheckClipLoad() {
    if (!isInitialized ||
        std::exchange(lastCheckFrameCount, QELTime::GetFrameCount()) == QELTime::GetFrameCount())
        return;
    for (size_t i = loadingSlotList.size(); i-- > 0;)
        if (TryGetOrLoadClip(loadingSlotList[i]))
            loadingSlotList.erase(loadingSlotList.begin() + ptrdiff_t(i));
}

void ActorAnimControllerSetting::SetLoadPriority(LoadPriority value) {
    if (value > loadPriority)
        for (size_t slot : loadingSlotList) {
            const OverrideClipItem& item = overrideClipItems[slot];
            AnimationClipPools::TryChangeLoadPriority(item.overrideBundleName, item.overrideAssetName, value);
        }
    loadPriority = value;
}

// ---- questions ----------------------------------------------------------------------------------

bool ActorAnimControllerSetting::IsActiveClip(const Clip& clip) const {
    const auto slot = clipIndexDic.find(clip);
    return isInitialized && slot != clipIndexDic.end() &&
           overrideClipStates[slot->second] == OverrideClipState::Override;
}

float ActorAnimControllerSetting::GetAnimationClipLength(const Clip& animationClip) {
    if (!animationClip) return 0;
    TryInitialize();
    const auto slot = clipIndexDic.find(animationClip);
    return slot == clipIndexDic.end() ? animationClip->length : overrideClipItems[slot->second].length;
}

ActorAnimControllerSetting::Clip ActorAnimControllerSetting::GetActiveClipInName(
    const std::string& clipName) const {
    const auto found = std::ranges::find_if(overrideClipItems, [&](const OverrideClipItem& item) {
        return item.clip && item.clip->Name() == clipName;
    });
    return found == overrideClipItems.end() ? nullptr : found->clip;
}

}  // namespace QelEngine::WebGL
