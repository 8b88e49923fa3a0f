/*
 * Holds one pool slot for each distinct clip id of the animation tracks, polls them, and writes
 * the clips into the playable assets before the director is started. OnEnable or TryPlay fills the
 * slots, whichever comes first. isReady tells that clips were applied once; isAllLoaded ends the
 * polling.
 */
#include "assets/TimelineAssetAttach.h"

#include <utility>

#include "base/Format.h"
#include "core/SystemInfos.h"
#include "core/WebGLLogs.h"
#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

void TimelineAssetAttach::PlayableAssetItem::Fields(engine::FieldVisitor& v) {
    v("assetGuidStrId", assetGuidStrId);
    v("playableAsset", playableAsset);
}
void TimelineAssetAttach::TrackItem::Fields(engine::FieldVisitor& v) {
    v("trackType", trackType);
    v("trackObj", trackObj);
    v("playableAssetItems", playableAssetItems);
}
void TimelineAssetAttach::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("tracks", tracks);
}

void TimelineAssetAttach::TryInitialize() {
    // The left side is tested first, so outside asset bundles isInitialized stays false and Update
    // does nothing.
    if (!SystemInfos::s_isAssetBundle || std::exchange(isInitialized, true)) return;
    for (const TrackItem& track : tracks)
        for (const PlayableAssetItem& item : track.playableAssetItems) {
            // Items that share a clip share its slot: ids 7, 7, 9 make two entries.
            if (track.trackType != TrackType::AnimationTrack || loadAssetDic.contains(item.assetGuidStrId))
                continue;
            if (AssetLoadItem clip(item.assetGuidStrId); clip.HasName())
                loadAssetDic[item.assetGuidStrId] = std::move(clip);
        }
}

void TimelineAssetAttach::Update() {
    if (!isInitialized || isAllLoaded) return;
    isAllLoaded = true;
    bool isWaiting = false;
    for (auto& [guidStrId, clip] : loadAssetDic) {
        if (clip.Poll(LoadPriority::WxSync)) continue;
        isAllLoaded = false;
        // The loop doesn't stop at the first missing clip, so every slot gets polled. A lost clip
        // counts as missing but isn't waited for.
        isWaiting |= !clip.IsLost();
    }
    // With two clips loaded and one lost, nothing is waited for, so the two are applied now;
    // isReady then keeps this from repeating each frame. If the lost one turns up, isAllLoaded
    // brings one more pass.
    if (isAllLoaded || (!isWaiting && !isReady)) ApplyAllAssets();
}

void TimelineAssetAttach::ApplyAllAssets() {
    if (loadAssetDic.empty()) return;
    for (const TrackItem& track : tracks)
        if (track.trackType == TrackType::AnimationTrack) ApplyAnimationClips(track);
    if (std::exchange(isReady, true)) return;  // what was lost has come after all, for the next play
    const auto director = FindDirector();
    // CancelPlay holds back only a start that is still pending; a director already playing is
    // started over with its clips.
    if (!director || !(director->IsPlaying() || (director->playOnAwake && !isCancelled))) return;
    director->Stop();
    director->Play();
}

void TimelineAssetAttach::ApplyAnimationClips(const TrackItem& track) {
    for (size_t i = 0; i < track.playableAssetItems.size(); ++i) {
        const PlayableAssetItem& item = track.playableAssetItems[i];
        // A bad item ends the work on this track only; the other tracks still get their clips.
        if (!item.playableAsset)
            return WebGLLogs::LogError(
                WebGLLogType::Error_One,
                base::Format(
                    "[TrimelineAssetAttach] 1 ApplyAllAssets，playableAsset is null，请重新收集资源, "
                    "{0}  index:{1}",
                    Name(), i));
        const auto loaded = loadAssetDic.find(item.assetGuidStrId);
        if (loaded == loadAssetDic.end())
            return WebGLLogs::LogError(
                WebGLLogType::Error_One,
                base::Format(
                    "[TrimelineAssetAttach] 2 ApplyAllAssets，animtionClip使用出错，请重新收集资源, {0}",
                    Name()));
        item.playableAsset->clip = loaded->second.Get();
    }
}

engine::Ref<engine::PlayableDirector> TimelineAssetAttach::FindDirector() const {
    const auto directors = Owner().GetInChildren<engine::PlayableDirector>();
    return directors.empty() ? nullptr : directors.front();
}

void TimelineAssetAttach::TryPlay() {
    TryInitialize();
    isCancelled = false;
    const auto director = FindDirector();
    if (!director) return;
    // playOnAwake serves as the note that ApplyAllAssets reads later. With no clips to load
    // isReady never turns true, hence the check for an empty map, which plays at once.
    if (!isReady && !loadAssetDic.empty())
        director->playOnAwake = true;
    else
        director->Play();
}

}  // namespace QelEngine::WebGL
