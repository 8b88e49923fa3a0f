// Tells an animator what to play when: layers of states, the parameters that decide between them, and what
// reacts to their changes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/Typed.h"
#include "engine/AnimationClip.h"

namespace engine {

class Animator;
class AnimatorController;

// What stands for a name of a parameter or a state, also in authored data: its CRC-32.
constexpr int32_t NameHash(std::string_view name) {
    uint32_t crc = ~0u;
    for (char c : name) {
        crc ^= uint8_t(c);
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320u : 0);
    }
    return int32_t(~crc);
}

// ---- behaviours ---------------------------------------------------------------------------------

struct AnimatorStateInfo final : base::Typed {
    TYPED(AnimatorStateInfo, base::Typed, "Engine.AnimatorStateInfo")

    int32_t shortNameHash = 0;  // 0: no state
    float speed = 1;
    float length = 0;           // seconds, of its clip
    double normalizedTime = 0;  // in lengths; counts the rounds of a loop, for weeks
    bool loop = false;
};

// What a behaviour may ask about the controller that calls it.
struct AnimatorControllerPlayable {
    std::vector<Ref<AnimationClip>> NextClips(int layer) const;
    Animator& animator;
};

// Reacts to one state. Each animator has copies of its own.
class StateMachineBehaviour : public Asset {
    TYPED(StateMachineBehaviour, Asset, "Engine.StateMachineBehaviour")

    virtual void OnStateEnter(Animator&, const AnimatorStateInfo&, int /*layer*/,
                              const AnimatorControllerPlayable&) {}
    virtual void OnStateUpdate(Animator&, const AnimatorStateInfo&, int /*layer*/,
                               const AnimatorControllerPlayable&) {}
    virtual void OnStateExit(Animator&, const AnimatorStateInfo&, int /*layer*/,
                             const AnimatorControllerPlayable&) {}
};

// ---- authored data ------------------------------------------------------------------------------

enum class AnimatorParameterType : int32_t { Float = 1, Int = 3, Bool = 4, Trigger = 9 };

struct AnimatorParameter {
    std::string name;
    AnimatorParameterType type = AnimatorParameterType::Float;
    float value = 0;  // to begin with; 1 for true
    int32_t nameHash = 0;
    void Fields(FieldVisitor& v);
};

enum class AnimatorComparison : int32_t { IsTrue, IsFalse, Greater, Less, Equal, NotEqual };

struct AnimatorCondition {
    std::string parameter;
    AnimatorComparison comparison = AnimatorComparison::IsTrue;
    float value = 0;
    int32_t index = -1;  // of the parameter
    void Fields(FieldVisitor& v);
};

// Taken when all its conditions hold; of several the first.
struct AnimatorTransition {
    std::string to;
    std::vector<AnimatorCondition> conditions;
    float exitTime = -1;  // in lengths of the state, which plays until then; below 0: doesn't matter
    float duration = 0;   // seconds in which both states play
    int32_t index = -1;   // of the state it leads to, in the same layer
    void Fields(FieldVisitor& v);
};

struct AnimatorState {
    std::string name;
    Ref<AnimationClip> clip;
    float speed = 1;
    std::vector<AnimatorTransition> transitions;
    std::vector<Ref<StateMachineBehaviour>> behaviours;
    int32_t nameHash = 0;
    void Fields(FieldVisitor& v);
};

struct AnimatorLayer {
    std::string name;
    float weight = 1;                   // of the second and later ones
    std::vector<AnimatorState> states;  // begins with the first
    void Fields(FieldVisitor& v);
};

// ---- controllers --------------------------------------------------------------------------------

// What an animator can take.
class RuntimeAnimatorController : public DataAsset {
    TYPED(RuntimeAnimatorController, DataAsset, "Engine.RuntimeAnimatorController")

    virtual Ref<AnimatorController> Source() = 0;
    virtual Ref<AnimationClip> Played(const Ref<AnimationClip>& clip) const = 0;  // in place of a state's own

    std::vector<Ref<AnimationClip>> Clips();              // that its states name, each once
    Ref<AnimationClip> GetClip(const std::string& name);  // played in place of the first one of this name
};

class AnimatorController final : public RuntimeAnimatorController {
    TYPED(AnimatorController, RuntimeAnimatorController, "Engine.AnimatorController")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;  // finds what the names mean

    Ref<AnimatorController> Source() override { return this; }
    Ref<AnimationClip> Played(const Ref<AnimationClip>& clip) const override { return clip; }

    std::vector<AnimatorParameter> parameters;
    std::vector<AnimatorLayer> layers;
};

// Plays other clips in place of those that another controller's states name.
class AnimatorOverrideController final : public RuntimeAnimatorController {
    TYPED(AnimatorOverrideController, RuntimeAnimatorController, "Engine.AnimatorOverrideController")

    void Fields(FieldVisitor& v) override;

    Ref<AnimatorController> Source() override { return controller; }
    Ref<AnimationClip> Played(const Ref<AnimationClip>& clip) const override;

    Ref<AnimatorController> controller;
    std::unordered_map<Ref<AnimationClip>, Ref<AnimationClip>> overrides;  // by the state's own clip
};

}  // namespace engine
