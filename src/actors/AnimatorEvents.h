// Named events that animators raise while they play, and helpers that set their parameters and keep them.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "core/Signal.h"
#include "engine/Animator.h"
#include "engine/Routine.h"
#include "script/CallbackTypes.h"

namespace Kestrel {

// Beside an animator: its events by name.
class AnimatorEventDispatcher final : public engine::Component {
    TYPED(AnimatorEventDispatcher, engine::Component, "Kestrel.AnimatorEventDispatcher")

    using Listener = Callback_string_AnimStateInfo;  // gets the event's parameter and the state

    void DispatchEvent(const std::string& eventName, const std::string& param,
                       const engine::AnimatorStateInfo& stateInfo) const;

    std::shared_ptr<SignalHandle> ListenEvent(const std::string& eventName, const Listener& listener);
    void WaitEvent(const std::string& eventName, const Listener& complete);  // once
    engine::Until WaitEvent(const std::string& eventName);                   // for a routine

private:
    std::unordered_map<std::string, Signal> eventTable;
};

// The same on the animator itself.
class AnimatorExtensions {
public:
    using Listener = AnimatorEventDispatcher::Listener;

    static std::shared_ptr<SignalHandle> ListenEvent(const engine::Animator& animator,
                                                     const std::string& eventName, const Listener& listener);
    static void WaitEvent(const engine::Animator& animator, const std::string& eventName,
                          const Listener& complete);
    static engine::Until WaitEvent(const engine::Animator& animator, const std::string& eventName);

    // What it plays under that name; none without a controller or such a clip.
    static engine::Ref<engine::AnimationClip> GetAnimationClip(const engine::Animator& animator,
                                                               const std::string& name);
};

struct AnimatorAction {
    std::string eventName, eventParam;

    const std::string& EventName() const { return eventName; }
    void TriggerAction(const engine::Animator& animator, const engine::AnimatorStateInfo& stateInfo) const;
    void Fields(engine::FieldVisitor& v);
};

// ---- on a state ---------------------------------------------------------------------------------

class AnimatorStateBehaviour final : public engine::StateMachineBehaviour {
    TYPED(AnimatorStateBehaviour, engine::StateMachineBehaviour, "Kestrel.AnimatorStateBehaviour")

    using Handle = engine::AnimatorControllerPlayable;
    void Fields(engine::FieldVisitor& v) override;
    void OnStateEnter(engine::Animator& animator, const engine::AnimatorStateInfo& info, int,
                      const Handle&) override;
    void OnStateExit(engine::Animator& animator, const engine::AnimatorStateInfo& info, int,
                     const Handle&) override;

    std::vector<AnimatorAction> enterActions, exitActions;
};

// Takes triggers back that came too late.
class AnimatorResetBehaviour final : public engine::StateMachineBehaviour {
    TYPED(AnimatorResetBehaviour, engine::StateMachineBehaviour, "Kestrel.AnimatorResetBehaviour")

    using Handle = engine::AnimatorControllerPlayable;
    void Fields(engine::FieldVisitor& v) override;
    void OnStateEnter(engine::Animator& animator, const engine::AnimatorStateInfo&, int,
                      const Handle&) override;
    void OnStateExit(engine::Animator& animator, const engine::AnimatorStateInfo&, int,
                     const Handle&) override;

    std::vector<std::string> enterResets, exitResets;  // their names
};

// Raises events at points of the state, in each of its rounds.
class AnimatorTimelineBehaviour final : public engine::StateMachineBehaviour {
    TYPED(AnimatorTimelineBehaviour, engine::StateMachineBehaviour, "Kestrel.AnimatorTimelineBehaviour")

    struct TimelineEvent {
        float normalizedTime = 0;  // 0 to 1, within a round
        AnimatorAction action;
        double loopCount = 0;       // rounds seen
        bool hasTriggered = false;  // in this round

        const std::string& EventName() const { return action.EventName(); }
        void Fields(engine::FieldVisitor& v);
    };

    using Handle = engine::AnimatorControllerPlayable;
    void Fields(engine::FieldVisitor& v) override;
    void OnStateEnter(engine::Animator&, const engine::AnimatorStateInfo&, int, const Handle&) override;
    void OnStateUpdate(engine::Animator& animator, const engine::AnimatorStateInfo& info, int,
                       const Handle&) override;

    std::vector<TimelineEvent> timelineEvents;
};

// ---- parameters ---------------------------------------------------------------------------------

// Authored values, set as soon as the animator can take them.
class AnimatorParameterGroup final : public engine::Component {
    TYPED(AnimatorParameterGroup, engine::Component, "Kestrel.AnimatorParameterGroup")

    struct Parameter {
        std::string Name;  // for its author
        int32_t ID = 0;    // the name's hash
        engine::AnimatorParameterType ParameterType = engine::AnimatorParameterType::Float;
        bool BooleanValue = false;
        int32_t IntegerValue = 0;
        float FloatValue = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void Start() override { isAwaited = activeOnInitialize; }
    void Update() override;

    const engine::Ref<engine::Animator>& GetAnimator() const { return animator; }
    void SetParameters();

    engine::Ref<engine::Animator> animator;
    bool activeOnInitialize = true;
    std::vector<Parameter> parameters;

private:
    bool isAwaited = false;  // by the values
};

// An animator begins anew with each enabling; with this beside it, it goes on where it was.
class PreserveAnimatorOnDisable final : public engine::Component {
    TYPED(PreserveAnimatorOnDisable, engine::Component, "Kestrel.PreserveAnimatorOnDisable")

    void Start() override { animator = Get<engine::Animator>(); }
    void OnEnable() override;
    void OnDisable() override;

private:
    struct AnimParam {
        engine::AnimatorParameterType Type;
        int32_t NameHash;
        double Data;  // holds each of the types
    };

    engine::Ref<engine::Animator> animator;
    std::vector<AnimParam> parameters;
    std::vector<int32_t> layerState;  // of each layer, the state's hash
};

}  // namespace Kestrel
