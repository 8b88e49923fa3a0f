// Gives animations their clips, and hides what they move until all are here.
#pragma once

#include <string>
#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "engine/Animation.h"
#include "engine/Renderer.h"

namespace QelEngine::WebGL {

class AnimationAttach final : public engine::Component {
    TYPED(AnimationAttach, engine::Component, "QelEngine.WebGL.AnimationAttach")

    struct AnimationClipItem {
        int32_t guidStrId = 0;
        int32_t nameStrId = 0;  // what the animation knows it by
        void Fields(engine::FieldVisitor& v);
    };
    struct AnimationItem {
        engine::Ref<engine::Animation> animation;
        int32_t defaultNameId = 0;
        std::vector<AnimationClipItem> clips;
        std::vector<engine::Ref<engine::Renderer>> renderers;
        std::string defaultName;  // the clip to begin with
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;

    // Now, or in place of the first clip as soon as all are here.
    void PlayClip(const engine::Ref<engine::Animation>& animation, const std::string& name);

    std::vector<AnimationItem> animations;

private:
    struct LoadClipItem {
        engine::Ref<engine::Animation> animation;
        std::string clipName;
        LoadPriority loadPriority;
        PoolSlot<AnimationClipPools, Unfinished::LetCome> clip;
    };

    void TryInitialize();
    void PlayAllAnimaion();
    void SetAllRenderreForRenderingOff(bool isForceRendererOff);

    std::vector<LoadClipItem> loadClipList;
    bool isInitialized = false;
    bool isAllLoaded = false;
};

}  // namespace QelEngine::WebGL
