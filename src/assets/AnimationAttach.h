// Gives animations their clips, and hides what they move until all are here. Those that can't be had don't
// keep it back; they are added when they come after all.
#pragma once

#include <optional>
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
        struct Awaited {
            std::string name;
            engine::Ref<engine::AnimationClip> instead;  // what goes on meanwhile
        };
        std::optional<Awaited> awaited;  // asked for last, but not here yet
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;

    // Now, or in place of the first clip while nothing is shown yet. One that is missing begins when it
    // comes.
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
    void Show();
    void AddLateClip(const LoadClipItem& late);
    static void NoteAsked(AnimationItem& item, const std::string& name, bool plays);
    void PlayAllAnimaion();
    void SetAllRenderreForRenderingOff(bool isForceRendererOff);

    std::vector<LoadClipItem> loadClipList;
    bool isInitialized = false;
    bool isShown = false;  // and plays, maybe without some that couldn't be had
    bool isAllLoaded = false;
};

}  // namespace QelEngine::WebGL
