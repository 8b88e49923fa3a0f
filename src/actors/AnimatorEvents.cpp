/*
 * Carries named events from animator states to listening code, and sets or preserves animator
 * parameters. State behaviours run their actions on enter, on exit or at points of the state's
 * time; an action finds the dispatcher beside the animator, which calls the listeners of that
 * name. AnimatorExtensions adds that dispatcher when somebody first listens. Events are not
 * stored, so listening has to start before one is sent. Separately, one component applies a list
 * of parameters once the animator is ready, and another carries parameters and layer states across
 * a disable and enable.
 */
#include "actors/AnimatorEvents.h"

#include <cmath>
#include <stdexcept>
#include <utility>

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

using engine::Animator;
using engine::AnimatorParameterType;
using engine::AnimatorStateInfo;

namespace Kestrel {

// ---- events -------------------------------------------------------------------------------------

void AnimatorEventDispatcher::DispatchEvent(const std::string& eventName, const std::string& param,
                                            const AnimatorStateInfo& stateInfo) const {
    const auto found = eventTable.find(eventName);
    if (found == eventTable.end()) return;
    const Signal signal = found->second;  // a listener may destroy this
    // Order and types must match the casts in ListenEvent, which throw otherwise: the text first,
    // the packed state second. The state is copied, so a listener may keep it after this call.
    signal.Invoke({param, PackageObject(std::make_shared<AnimatorStateInfo>(stateInfo))});
}

std::shared_ptr<SignalHandle> AnimatorEventDispatcher::ListenEvent(const std::string& eventName,
                                                                   const Listener& listener) {
    return eventTable[eventName].Add([listener](const SignalArguments& args) {
        listener(std::any_cast<const std::string&>(args[0]), std::any_cast<const PackageObject&>(args[1]));
    });
}

void AnimatorEventDispatcher::WaitEvent(const std::string& eventName, const Listener& complete) {
    if (!complete) throw std::invalid_argument("nobody waits for the event " + eventName);
    // The listener has to remove itself, but its handle exists only once ListenEvent has returned,
    // so this shared slot is captured first and filled afterwards.
    const auto own = std::make_shared<std::shared_ptr<SignalHandle>>();
    *own = ListenEvent(eventName, [own, complete](const std::string& param, const PackageObject& stateInfo) {
        (*own)->Dispose();
        // The listener is already disposed here, so this may wait for the same event again.
        complete(param, stateInfo);
    });
}

engine::Until AnimatorEventDispatcher::WaitEvent(const std::string& eventName) {
    // Shared by the listener and the returned condition, which outlives this call. Listening
    // starts now, not at the first check, and the flag stays true once set.
    const auto hasCome = std::make_shared<bool>(false);
    WaitEvent(eventName, [hasCome](const std::string&, const PackageObject&) { *hasCome = true; });
    return {[hasCome] { return *hasCome; }};
}

static AnimatorEventDispatcher& DispatcherOf(const Animator& animator) {
    return *animator.Owner().GetOrAdd<AnimatorEventDispatcher>();
}
std::shared_ptr<SignalHandle> AnimatorExtensions::ListenEvent(const Animator& animator,
                                                              const std::string& eventName,
                                                              const Listener& listener) {
    return DispatcherOf(animator).ListenEvent(eventName, listener);
}
void AnimatorExtensions::WaitEvent(const Animator& animator, const std::string& eventName,
                                   const Listener& complete) {
    DispatcherOf(animator).WaitEvent(eventName, complete);
}
engine::Until AnimatorExtensions::WaitEvent(const Animator& animator, const std::string& eventName) {
    return DispatcherOf(animator).WaitEvent(eventName);
}

engine::Ref<engine::AnimationClip> AnimatorExtensions::GetAnimationClip(const Animator& animator,
                                                                        const std::string& name) {
    const auto& controller = animator.Controller();
    return controller ? controller->GetClip(name) : nullptr;
}

void AnimatorAction::TriggerAction(const Animator& animator, const AnimatorStateInfo& stateInfo) const {
    // Uses Get, not GetOrAdd: without a dispatcher nobody has listened, and sending an event need
    // not add one.
    if (const auto dispatcher = animator.Get<AnimatorEventDispatcher>())
        dispatcher->DispatchEvent(eventName, eventParam, stateInfo);
}
void AnimatorAction::Fields(engine::FieldVisitor& v) {
    v("eventName", eventName);
    v("eventParam", eventParam);
}

// ---- on a state ---------------------------------------------------------------------------------

void AnimatorStateBehaviour::Fields(engine::FieldVisitor& v) {
    StateMachineBehaviour::Fields(v);
    v("enterActions", enterActions);
    v("exitActions", exitActions);
}
void AnimatorStateBehaviour::OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int,
                                          const Handle&) {
    for (const AnimatorAction& action : enterActions) action.TriggerAction(animator, info);
}
void AnimatorStateBehaviour::OnStateExit(Animator& animator, const AnimatorStateInfo& info, int,
                                         const Handle&) {
    for (const AnimatorAction& action : exitActions) action.TriggerAction(animator, info);
}

void AnimatorResetBehaviour::Fields(engine::FieldVisitor& v) {
    StateMachineBehaviour::Fields(v);
    v("enterResets", enterResets);
    v("exitResets", exitResets);
}
void AnimatorResetBehaviour::OnStateEnter(Animator& animator, const AnimatorStateInfo&, int, const Handle&) {
    // A trigger that no transition has used stays set and could start one much later, so it is
    // cleared here.
    for (const std::string& trigger : enterResets) animator.ResetTrigger(trigger);
}
void AnimatorResetBehaviour::OnStateExit(Animator& animator, const AnimatorStateInfo&, int, const Handle&) {
    for (const std::string& trigger : exitResets) animator.ResetTrigger(trigger);
}

void AnimatorTimelineBehaviour::TimelineEvent::Fields(engine::FieldVisitor& v) {
    v("normalizedTime", normalizedTime);
    v("action", action);
}
void AnimatorTimelineBehaviour::Fields(engine::FieldVisitor& v) {
    StateMachineBehaviour::Fields(v);
    v("timelineEvents", timelineEvents);
}

void AnimatorTimelineBehaviour::OnStateEnter(Animator&, const AnimatorStateInfo&, int, const Handle&) {
    // These marks outlast a visit to the state. Without the reset, a point that fired last time
    // would stay silent, and an old loopCount of 5 would hide the first rounds of the new visit.
    for (TimelineEvent& event : timelineEvents) {
        event.hasTriggered = false;
        event.loopCount = 0;
    }
}

void AnimatorTimelineBehaviour::OnStateUpdate(Animator& animator, const AnimatorStateInfo& info, int,
                                              const Handle&) {
    // In a looping state the whole part of normalizedTime counts rounds and the rest is progress:
    // 2.3 is round 2 at 0.3.
    const double round = info.loop ? std::floor(info.normalizedTime) : 0;  // the end is no new one
    for (TimelineEvent& event : timelineEvents) {
        // With a point at 0.9 and frames at 0.85 and 1.05, the second frame fires it late for
        // round 0, then waits, as 0.9 is above 0.05. A jump over several rounds makes up one
        // firing, not one for each.
        if (event.loopCount < round) {
            event.loopCount = round;
            // A long frame may have passed its point in the round before.
            const bool wasMissed = !std::exchange(event.hasTriggered, false);
            // Progress within a looping round stays below 1, so a point at exactly 1 fires only
            // here, as the next round begins. Points beyond 1 belong to no round.
            if (wasMissed && event.normalizedTime >= 0 && event.normalizedTime <= 1)
                event.action.TriggerAction(animator, info);
        }
        if (event.hasTriggered || event.normalizedTime > info.normalizedTime - round) continue;
        event.hasTriggered = true;
        event.action.TriggerAction(animator, info);
    }
}

// ---- parameters ---------------------------------------------------------------------------------

void AnimatorParameterGroup::Parameter::Fields(engine::FieldVisitor& v) {
    v("Name", Name);
    v("ID", ID);
    v("ParameterType", ParameterType);
    v("BooleanValue", BooleanValue);
    v("IntegerValue", IntegerValue);
    v("FloatValue", FloatValue);
}
void AnimatorParameterGroup::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("animator", animator);
    v("activeOnInitialize", activeOnInitialize);
    v("parameters", parameters);
}

void AnimatorParameterGroup::Update() {
    // Checked every frame until the animator is there and initialized; then the parameters are set
    // once and the flag ends the waiting.
    if (!isAwaited || !animator || !animator->IsInitialized()) return;
    isAwaited = false;
    SetParameters();
}

void AnimatorParameterGroup::SetParameters() {
    if (!animator) return;
    for (const Parameter& parameter : parameters) switch (parameter.ParameterType) {
            case AnimatorParameterType::Float:
                animator->SetFloat(parameter.ID, parameter.FloatValue);
                break;
            case AnimatorParameterType::Int:
                animator->SetInteger(parameter.ID, parameter.IntegerValue);
                break;
            case AnimatorParameterType::Bool:
                animator->SetBool(parameter.ID, parameter.BooleanValue);
                break;
            case AnimatorParameterType::Trigger:
                // For a trigger, false is not skipped: it clears one that is still pending.
                parameter.BooleanValue ? animator->SetTrigger(parameter.ID)
                                       : animator->ResetTrigger(parameter.ID);
                break;
        }
}

// Triggers are not kept.
void PreserveAnimatorOnDisable::OnDisable() {
    if (!animator || !animator->Controller()) return;
    // Data is a double, which holds a float, a 32-bit integer or a bool as 0 or 1 without loss, so
    // one list serves all three.
    for (const engine::AnimatorParameter& parameter : animator->Parameters()) {
        const int32_t name = parameter.nameHash;
        if (parameter.type == AnimatorParameterType::Float)
            parameters.push_back({parameter.type, name, animator->GetFloat(name)});
        if (parameter.type == AnimatorParameterType::Int)
            parameters.push_back({parameter.type, name, double(animator->GetInteger(name))});
        if (parameter.type == AnimatorParameterType::Bool)
            parameters.push_back({parameter.type, name, double(animator->GetBool(name))});
    }
    // The position in the list is the layer number, which OnEnable relies on. Only the state's
    // name hash is kept, not how far it had played.
    for (int32_t layer = 0; layer < animator->LayerCount(); ++layer)
        layerState.push_back(animator->CurrentState(layer).shortNameHash);
}

void PreserveAnimatorOnDisable::OnEnable() {
    // Both lists are emptied even without an animator, because OnDisable appends and would
    // otherwise add new values to old ones. With nothing kept, as on a first enable, the animator
    // is left as it is.
    const auto kept = std::exchange(parameters, {});
    const auto states = std::exchange(layerState, {});
    if (!animator) return;
    for (const AnimParam& parameter : kept) {
        if (parameter.Type == AnimatorParameterType::Float)
            animator->SetFloat(parameter.NameHash, float(parameter.Data));
        if (parameter.Type == AnimatorParameterType::Int)
            animator->SetInteger(parameter.NameHash, int32_t(parameter.Data));
        if (parameter.Type == AnimatorParameterType::Bool)
            animator->SetBool(parameter.NameHash, parameter.Data != 0);
    }
    for (size_t layer = 0; layer < states.size(); ++layer) animator->Play(states[layer], int32_t(layer));
}

}  // namespace Kestrel
