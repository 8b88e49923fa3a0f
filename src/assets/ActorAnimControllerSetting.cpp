/*
 * Loads animation clips on demand and puts them into a source controller in place of the authored
 * ones. Each item has a slot: clipIndexDic leads from an authored clip to it, and overrideClips
 * holds its load state under the same number. TryActiveClip starts a load, loadingSlotList keeps
 * what hasn't come, and TryUpdateCheckClipLoad polls that list. IncRef prepares all this, and the
 * last DecRef lets the clips go.
 */
#include "assets/ActorAnimControllerSetting.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "core/QELTime.h"
#include "core/WebGLLogs.h"
#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

static constexpr float MaxWaitTime = 10;  // seconds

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
    // Stays uninitialized without a controller, so the next call tries and logs again.
    if (!sourceController)
        return WebGLLogs::LogError(WebGLLogType::Error_One,
                                   base::Format("[ActorAnimControllerSetting] 配置出错 {0}", Name()));
    isInitialized = true;
    overrideClips.resize(overrideClipItems.size());
    // The index survives ReleaseAllClips, so a later start reuses it.
    if (!clipIndexDic.empty()) return;
    for (size_t slot = 0; slot < overrideClipItems.size(); ++slot) {
        // When two items name one clip, the first slot keeps it. An item without a clip gets no
        // entry, so TryActiveClip can't reach its slot.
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
    loadingSlotList.clear();
    overrideClips.clear();
    if (sourceController) sourceController->overrides.clear();
}

// ---- clips --------------------------------------------------------------------------------------

void ActorAnimControllerSetting::TryActiveClip(const Clip& clip) {
    if (!isInitialized || !clip) return;
    const auto slot = clipIndexDic.find(clip);
    if (slot == clipIndexDic.end()) {
        // A clip without an item needs no load; the first such clip can stand in for others while
        // they load.
        if (!defaultClip) defaultClip = clip;
    } else if (!overrideClips[slot->second].IsLoading()) {
        TryGetOrLoadClip(slot->second);
    }
}

// Answers whether the slot's clip is in place. The first call makes the request and polls at once;
// if the clip isn't there, defaultClip, which may be null, fills its place and the slot joins the
// list. Later calls only poll.
bool ActorAnimControllerSetting::TryGetOrLoadClip(size_t slot) {
    const OverrideClipItem& item = overrideClipItems[slot];
    auto& override = overrideClips[slot];
    if (override.IsLoaded()) return true;
    const bool isFirst = !override.IsLoading();
    if (isFirst) override = {item.overrideBundleName, item.overrideAssetName};
    if (const Clip clip = override.Poll(loadPriority)) {
        defaultClip = sourceController->overrides[item.clip] = clip;
        return true;
    }
    if (isFirst) {
        sourceController->overrides[item.clip] = defaultClip;
        // Asked for at time 50, the clip counts as given up from 60 on, but it stays in the list
        // and is still put in place if it comes later.
        loadingSlotList.push_back({slot, QELTime::GetFrameTime() + MaxWaitTime});
    }
    return false;
}

void ActorAnimControllerSetting::TryUpdateCheckClipLoad() {
    // However many callers ask in one frame, the exchange lets only the first through.
    if (!isInitialized ||
        std::exchange(lastCheckFrameCount, QELTime::GetFrameCount()) == QELTime::GetFrameCount())
        return;
    // Backwards, so that erasing one moves only entries already seen.
    for (size_t i = loadingSlotList.size(); i-- > 0;)
        if (TryGetOrLoadClip(loadingSlotList[i].slot))
            loadingSlotList.erase(loadingSlotList.begin() + ptrdiff_t(i));
}

void ActorAnimControllerSetting::SetLoadPriority(LoadPriority value) {
    if (value > loadPriority)
        for (const auto& [slot, lateTime] : loadingSlotList) overrideClips[slot].TryChangePriority(value);
    loadPriority = value;
}

// ---- questions ----------------------------------------------------------------------------------

bool ActorAnimControllerSetting::IsActiveClip(const Clip& clip) const {
    const auto slot = clipIndexDic.find(clip);
    // After a release the index still finds the slot but overrideClips is empty, so isInitialized
    // has to be asked before it is read.
    return isInitialized && slot != clipIndexDic.end() && overrideClips[slot->second].IsLoaded();
}

// The pool itself may go on trying for minutes.
bool ActorAnimControllerSetting::IsGivenUp(const LoadingSlot& loading) const {
    return QELTime::GetFrameTime() >= loading.lateTime || overrideClips[loading.slot].IsGivenUp();
}

bool ActorAnimControllerSetting::IsGivenUp(const Clip& clip) const {
    const auto slot = clipIndexDic.find(clip);
    if (slot == clipIndexDic.end()) return false;
    const auto loading = std::ranges::find(loadingSlotList, slot->second, &LoadingSlot::slot);
    return loading != loadingSlotList.end() && IsGivenUp(*loading);
}

bool ActorAnimControllerSetting::IsWaitingForDefaultClip() const {
    // One slot given up ends the wait; an empty list doesn't.
    return !IsHaveDefaultClip() && std::ranges::none_of(loadingSlotList, [this](const LoadingSlot& loading) {
        return IsGivenUp(loading);
    });
}

bool ActorAnimControllerSetting::IsAllOVerrided() const {
    const auto loaded =
        std::ranges::count_if(overrideClips, [](const auto& clip) { return clip.IsLoaded(); });
    return size_t(loaded) >= overrideClipItems.size();
}

float ActorAnimControllerSetting::GetAnimationClipLength(const Clip& animationClip) {
    if (!animationClip) return 0;
    TryInitialize();
    const auto slot = clipIndexDic.find(animationClip);
    // The item's recorded length is used whether or not the real clip has loaded.
    return slot == clipIndexDic.end() ? animationClip->length : overrideClipItems[slot->second].length;
}

ActorAnimControllerSetting::Clip ActorAnimControllerSetting::GetActiveClipInName(
    const std::string& clipName) const {
    // Finds the first authored clip of that name, loaded or not.
    const auto found = std::ranges::find_if(overrideClipItems, [&](const OverrideClipItem& item) {
        return item.clip && item.clip->Name() == clipName;
    });
    return found == overrideClipItems.end() ? nullptr : found->clip;
}

}  // namespace QelEngine::WebGL
