// Plays what its controller's states say, tells their behaviours, and moves the objects below it.
#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "base/Numbers.h"
#include "engine/AnimatorController.h"
#include "engine/Component.h"

namespace engine {

class OptimizedHierarchy;
class Renderer;

// How the bones of a model are named and joined.
class Avatar final : public Asset {
    TYPED(Avatar, Asset, "Engine.Avatar")
};

// What goes on while no camera sees anything of it.
enum class AnimatorCulling : int32_t { AlwaysAnimate, CullUpdateTransforms, CullCompletely };

// A parameter or state, by its name or its hash.
struct AnimatorKey {
    AnimatorKey(int32_t h) : hash(h) {}
    template <std::convertible_to<std::string_view> S>
    AnimatorKey(const S& name) : hash(NameHash(name)) {}
    int32_t hash;
};

class Animator final : public Component {
    TYPED(Animator, Component, "Engine.Animator")

    Animator();
    ~Animator() override;

    void Fields(FieldVisitor& v) override;
    void OnEnable() override { IsReady(); }
    void Animate() override;
    void OnDisable()
        override;  // it begins anew with the next enabling; until then its last state can be read
    void OnDestroy() override;

    const Ref<RuntimeAnimatorController>& Controller() const { return controller; }
    void SetController(const Ref<RuntimeAnimatorController>& value);  // another one begins anew
    bool IsInitialized() { return IsActiveAndEnabled() && IsReady(); }
    void Rebind();  // all begins anew, and stands as before any clip

    // Unknown names and other types do nothing, and read 0.
    float GetFloat(AnimatorKey key) { return float(Value(key, AnimatorParameterType::Float)); }
    int32_t GetInteger(AnimatorKey key) { return base::TruncToInt(Value(key, AnimatorParameterType::Int)); }
    bool GetBool(AnimatorKey key) { return Value(key, AnimatorParameterType::Bool) != 0; }
    void SetFloat(AnimatorKey key, float value) { Set(key, AnimatorParameterType::Float, value); }
    void SetInteger(AnimatorKey key, int32_t value) { Set(key, AnimatorParameterType::Int, value); }
    void SetBool(AnimatorKey key, bool value) { Set(key, AnimatorParameterType::Bool, value); }
    void SetTrigger(AnimatorKey key) { Set(key, AnimatorParameterType::Trigger, 1); }
    void ResetTrigger(AnimatorKey key) { Set(key, AnimatorParameterType::Trigger, 0); }
    std::vector<AnimatorParameter> Parameters();  // as the controller lists them

    // With the next step. Layer -1: whichever has the state. Without a time, a state that plays already goes
    // on. False when there is no such state.
    bool Play(AnimatorKey state, int32_t layer = -1, std::optional<float> normalizedTime = {});
    void Advance(float seconds);  // a step at once

    int32_t LayerCount() { return IsReady() ? int32_t(layers.size()) : 0; }
    float LayerWeight(int32_t layer);
    void SetLayerWeight(int32_t layer, float weight);

    // While one state fades into another, that is the next one.
    AnimatorStateInfo CurrentState(int32_t layer);
    AnimatorStateInfo NextState(int32_t layer);
    std::vector<Ref<AnimationClip>> CurrentClips(int32_t layer);
    std::vector<Ref<AnimationClip>> NextClips(int32_t layer);

    // Its own copies, which last as long as it keeps the controller.
    template <class T>
    std::vector<Ref<T>> Behaviours() {
        std::vector<Ref<T>> found;
        IsReady();
        for (const Attached& one : behaviours)
            if (const Ref<T> typed = Cast<T>(one.behaviour)) found.push_back(typed);
        return found;
    }

    // Takes the bones below it out of the scene, but for those at the exposed paths.
    void OptimizeHierarchy(const std::vector<std::string>& exposedPaths);
    void RestoreHierarchy();  // with new transforms
    // For others that move its bones with clips; Rebind undoes it.
    void Move(ClipTargets& targets, const AnimationClip& clip, float seconds, float weight,
              const ClipTargets::Offset& offset = {});

    Ref<Avatar> avatar;
    AnimatorCulling cullingMode = AnimatorCulling::AlwaysAnimate;
    float speed = 1;

private:
    struct Moment {
        int32_t state = -1;  // -1: none
        double time = 0;     // in lengths of its clip
    };
    struct Playing : Moment {
        double lastTime = 0;
        ClipTargets targets;
    };
    struct Layer {
        float weight = 1;
        bool begun = false;  // the first state has been entered
        Playing now, next;
        double faded = 0, fadeSeconds = 0;  // from `now` into `next`
        Moment asked;                       // by Play
    };
    struct Attached {
        size_t layer;
        int32_t state;
        Ref<StateMachineBehaviour> behaviour;
    };
    using Reaction = void (StateMachineBehaviour::*)(Animator&, const AnimatorStateInfo&, int,
                                                     const AnimatorControllerPlayable&);
    using Events = std::vector<AnimationEvent>;

    bool IsReady();  // has a controller; prepares what that needs
    void Begin();
    void CopyBehaviours(const AnimatorController& source);
    void DropBehaviours();

    double* Find(AnimatorKey key, AnimatorParameterType type);
    double Value(AnimatorKey key, AnimatorParameterType type);
    void Set(AnimatorKey key, AnimatorParameterType type, double value);

    Layer* LayerAt(int32_t index);
    const AnimatorState* StateAt(size_t layer, const Moment& moment) const;
    Ref<AnimationClip> ClipOf(size_t layer, const Moment& moment) const;
    AnimatorStateInfo InfoOf(size_t layer, const Moment& moment) const;

    void Step(size_t layer, double seconds, Events& due);
    void Proceed(size_t layer, Playing& playing, double seconds, Events& due) const;
    bool TakeAsked(size_t layer);
    bool Fade(size_t layer, double seconds);
    void Change(size_t layer);
    const AnimatorTransition* Choose(size_t layer);
    bool Holds(const AnimatorCondition& condition) const;
    bool Tell(size_t layer, Moment moment, Reaction reaction);  // false when all has begun anew

    // How a bone stood before any clip moved it; what the states of a moment leave out returns there.
    struct Rest {
        Ref<engine::Transform> bone;
        std::optional<Vector3> position, scale;
        std::optional<Quaternion> rotation;
    };
    SceneObject& Bones() const;
    void Remember(const ClipTargets& targets, const AnimationClip& clip);
    void TakeRest();
    void Pose();
    bool IsSeen();

    Ref<RuntimeAnimatorController> controller;
    int32_t sourceId = 0;  // whose states and parameters these are
    std::vector<double> values;
    std::vector<Layer> layers;
    std::vector<Attached> behaviours;
    uint32_t beginning = 0;  // counts them, so that a step sees when a callback made a new one
    bool isStale = false;    // it was disabled
    bool isStepping = false;
    std::vector<Ref<Renderer>> renderers;  // below it, looked for now and then
    std::vector<Rest> rests;
    std::unique_ptr<OptimizedHierarchy> hierarchy;
};

}  // namespace engine
