// The clips that all actors of one kind play: each is loaded when the first actor needs it, and given back
// with the last actor.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"

namespace QelEngine::WebGL {

class ActorAnimControllerSetting final : public engine::DataAsset {
    TYPED(ActorAnimControllerSetting, engine::DataAsset, "QelEngine.WebGL.ActorAnimControllerSetting")

    using Clip = engine::Ref<engine::AnimationClip>;

    struct OverrideClipItem {
        Clip clip;  // of the controller; stands for the slot
        std::string overrideBundleName, overrideAssetName;
        float length = 0;  // seconds, of the clip that takes its place
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    void IncRef();  // once for each actor
    void DecRef();

    void TryActiveClip(const Clip& clip);
    void TryUpdateCheckClipLoad();  // works once a frame, whoever calls
    void SetLoadPriority(LoadPriority value);

    bool IsActiveClip(const Clip& clip) const;  // its slot plays its own clip
    bool IsGivenUp(const Clip& clip) const;     // won't come soon, if at all
    bool IsActiveClipsAllLoaded() const { return loadingSlotList.empty(); }
    bool IsAllOVerrided() const;
    bool IsHaveDefaultClip() const { return overrideClipItems.empty() || defaultClip; }
    bool IsWaitingForDefaultClip() const;  // none is here, and none that was asked for is given up
    float GetAnimationClipLength(const Clip& animationClip);  // seconds
    Clip GetActiveClipInName(const std::string& clipName) const;

    engine::Ref<engine::AnimatorOverrideController> sourceController;
    std::vector<OverrideClipItem> overrideClipItems;

private:
    struct LoadingSlot {
        size_t slot;
        float lateTime;  // from when on nobody waits for it
    };

    void TryInitialize();
    void ReleaseAllClips();
    bool TryGetOrLoadClip(size_t slot);
    bool IsGivenUp(const LoadingSlot& loading) const;

    int32_t refCount = 0;
    bool isInitialized = false;
    Clip defaultClip;  // shown by slots whose own clip is still loading
    std::vector<PoolSlot<AnimationClipPools>> overrideClips;  // each empty until its clip is needed
    std::vector<LoadingSlot> loadingSlotList;
    std::unordered_map<Clip, size_t> clipIndexDic;
    LoadPriority loadPriority = LoadPriority::ActorAnimationClip;
    int32_t lastCheckFrameCount = -1;
};

}  // namespace QelEngine::WebGL
