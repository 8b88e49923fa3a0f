// Plays single clips by name, without a controller.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/AnimationClip.h"
#include "engine/Component.h"

namespace engine {

// A clip under the name by which an animation plays it.
class AnimationState final : public base::Typed {
    TYPED(AnimationState, base::Typed, "Engine.AnimationState")

    float Length() const { return clip ? clip->length : 0; }  // seconds

    std::string name;
    Ref<AnimationClip> clip;
    float speed = 1;

private:
    friend class Animation;
    double moment = 0;  // in lengths of the clip
    ClipTargets targets;
};

class Animation final : public Component {
    TYPED(Animation, Component, "Engine.Animation")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void Animate() override;
    void OnDisable() override { Stop(); }

    void AddClip(const Ref<AnimationClip>& added, const std::string& name);
    Ref<AnimationClip> GetClip(const std::string& name);
    std::shared_ptr<AnimationState> GetState(const std::string& name);  // null when there is none
    const std::vector<std::shared_ptr<AnimationState>>& States();       // in the order in which they came

    bool Play();  // the default clip, from its start; false without one
    bool Play(const std::string& name);
    void Stop() { playing = nullptr; }
    Ref<AnimationClip> Playing() const { return playing ? playing->clip : nullptr; }  // until its end

    Ref<AnimationClip> clip;                // the default
    std::vector<Ref<AnimationClip>> clips;  // under their own names
    bool playAutomatically = true;          // the default clip, with each enabling

private:
    bool Begin(const std::shared_ptr<AnimationState>& state);

    std::vector<std::shared_ptr<AnimationState>> states;
    std::shared_ptr<AnimationState> playing;
};

}  // namespace engine
