/*
 * Turns the names in authored states, transitions and conditions into hashes and list positions,
 * and answers which clips a controller plays. The field lists carry only the authored values;
 * OnEnable needs them filled and derives the rest. Questions about clips go to Source for the
 * states and to Played for what stands in for their clips.
 */
#include "engine/AnimatorController.h"

#include <algorithm>

#include "engine/Animator.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"

namespace engine {

void AnimatorParameter::Fields(FieldVisitor& v) {
    v("name", name);
    v("type", type);
    v("value", value);
}
void AnimatorCondition::Fields(FieldVisitor& v) {
    v("parameter", parameter);
    v("comparison", comparison);
    v("value", value);
}
void AnimatorTransition::Fields(FieldVisitor& v) {
    v("to", to);
    v("conditions", conditions);
    v("exitTime", exitTime);
    v("duration", duration);
}
void AnimatorState::Fields(FieldVisitor& v) {
    v("name", name);
    v("clip", clip);
    v("speed", speed);
    v("transitions", transitions);
    v("behaviours", behaviours);
}
void AnimatorLayer::Fields(FieldVisitor& v) {
    v("name", name);
    v("weight", weight);
    v("states", states);
}
void AnimatorController::Fields(FieldVisitor& v) {
    v("parameters", parameters);
    v("layers", layers);
}
void AnimatorOverrideController::Fields(FieldVisitor& v) { v("controller", controller); }

std::vector<Ref<AnimationClip>> AnimatorControllerPlayable::NextClips(int layer) const {
    return animator.NextClips(layer);
}

// Lists the clips as the source's states name them, without overrides, in the order of layers and
// states. Empty when there is no source.
std::vector<Ref<AnimationClip>> RuntimeAnimatorController::Clips() {
    std::vector<Ref<AnimationClip>> clips;
    const Ref<AnimatorController> source = Source();
    if (!source) return clips;
    for (const AnimatorLayer& layer : source->layers)
        for (const AnimatorState& state : layer.states)
            if (state.clip && std::ranges::find(clips, state.clip) == clips.end())
                clips.push_back(state.clip);
    return clips;
}

// The name is looked for among the states' own clips, so a replacement is found by the name of the
// clip it replaces.
Ref<AnimationClip> RuntimeAnimatorController::GetClip(const std::string& name) {
    for (const Ref<AnimationClip>& clip : Clips())
        if (clip->Name() == name) return Played(clip);
    return nullptr;
}

// The positions hold only as long as the lists keep their order: with states Idle, Walk and Run, a
// transition to Run gets index 2, which is wrong once a state is put before it.
void AnimatorController::OnEnable() {
    // Of several items with one name the first counts. A missing one is logged and gives -1, and
    // the others are still resolved.
    auto find = [this](const auto& list, const std::string& name) {
        const auto found = std::ranges::find_if(list, [&](const auto& item) { return item.name == name; });
        if (found != list.end()) return int32_t(found - list.begin());
        LogError("the animator controller " + Name() + " has no " + name);
        return -1;
    };
    for (AnimatorParameter& parameter : parameters) parameter.nameHash = NameHash(parameter.name);
    for (AnimatorLayer& layer : layers)
        for (AnimatorState& state : layer.states) {
            state.nameHash = NameHash(state.name);
            for (AnimatorTransition& transition : state.transitions) {
                transition.index = find(layer.states, transition.to);
                for (AnimatorCondition& condition : transition.conditions)
                    condition.index = find(parameters, condition.parameter);
            }
        }
}

// An entry with a null replacement counts as no entry, so the state's own clip plays.
Ref<AnimationClip> AnimatorOverrideController::Played(const Ref<AnimationClip>& clip) const {
    const auto found = overrides.find(clip);
    return found != overrides.end() && found->second ? found->second : clip;
}

}  // namespace engine
