// Gives the tracks of a timeline their clips, and starts it when all are here. Those that
// can't be had don't keep it back.
#pragma once

#include <map>
#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "engine/PlayableDirector.h"

namespace QelEngine::WebGL {

class TimelineAssetAttach final : public engine::Component {
    TYPED(TimelineAssetAttach, engine::Component, "QelEngine.WebGL.TimelineAssetAttach")

    enum class TrackType : int32_t { AnimationTrack };
    struct PlayableAssetItem {
        int32_t assetGuidStrId = 0;
        engine::Ref<engine::AnimationPlayableAsset> playableAsset;
        void Fields(engine::FieldVisitor& v);
    };
    struct TrackItem {
        TrackType trackType = TrackType::AnimationTrack;
        engine::Ref<engine::Object> trackObj;
        std::vector<PlayableAssetItem> playableAssetItems;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { TryInitialize(); }
    void Update() override;
    void OnDestroy() override { loadAssetDic.clear(); }

    void TryPlay();                            // now, or as soon as all clips are here
    void CancelPlay() { isCancelled = true; }  // what still waits for its clips doesn't begin

    std::vector<TrackItem> tracks;

private:
    using AssetLoadItem = PoolSlot<AnimationClipPools, Unfinished::LetCome>;

    void TryInitialize();
    void ApplyAllAssets();
    void ApplyAnimationClips(const TrackItem& track);
    engine::Ref<engine::PlayableDirector> FindDirector() const;

    std::map<int32_t, AssetLoadItem> loadAssetDic;  // by GUID
    bool isInitialized = false;
    bool isReady = false;  // to be played, maybe without some that couldn't be had
    bool isAllLoaded = false;
    bool isCancelled = false;
};

}  // namespace QelEngine::WebGL
