// Clips and what plays them.
#pragma once

#include <map>
#include <string>
#include <unordered_map>

#include "engine/Asset.h"
#include "engine/Component.h"

namespace engine {

class AnimationClip final : public Asset {
    TYPED(AnimationClip, Asset, "Engine.AnimationClip")

    void Fields(FieldVisitor& v) override;

    float length = 1;  // seconds
};

// How the bones of a model are named and joined.
class Avatar final : public Asset {
    TYPED(Avatar, Asset, "Engine.Avatar")
};

// Plays other clips in place of those that an animator's states name.
class AnimatorOverrideController final : public Asset {
    TYPED(AnimatorOverrideController, Asset, "Engine.AnimatorOverrideController")

    std::unordered_map<Ref<AnimationClip>, Ref<AnimationClip>> overrides;  // by the state's own clip
};

class Animator final : public Component {
    TYPED(Animator, Component, "Engine.Animator")

    void Fields(FieldVisitor& v) override;

    Ref<Avatar> avatar;
};

// Plays one of its clips by name.
class Animation final : public Component {
    TYPED(Animation, Component, "Engine.Animation")

    void Fields(FieldVisitor& v) override;

    void AddClip(const Ref<AnimationClip>& added, const std::string& name) { clips[name] = added; }
    Ref<AnimationClip> GetClip(const std::string& name) const;
    bool Play() { return Begin(clip); }  // false without a clip
    bool Play(const std::string& name) { return Begin(GetClip(name)); }
    const Ref<AnimationClip>& Playing() const { return playing; }

    Ref<AnimationClip> clip;

private:
    bool Begin(const Ref<AnimationClip>& what);

    std::map<std::string, Ref<AnimationClip>> clips;
    Ref<AnimationClip> playing;
};

}  // namespace engine
