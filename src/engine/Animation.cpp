/*
 * Plays one clip at a time on its object. States() turns the authored clips into named states when
 * asked; Play picks one of them and rewinds it. Animate then moves it on by the frame's time,
 * poses the object, and sends the events that lay in between.
 */
#include "engine/Animation.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace engine {

void Animation::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("clip", clip);
    v("clips", clips);
    v("playAutomatically", playAutomatically);
}

void Animation::OnEnable() {
    if (playAutomatically) Play();
}

static auto FindByName(const std::vector<std::shared_ptr<AnimationState>>& states, const std::string& name) {
    return std::ranges::find_if(states, [&](const auto& state) { return state->name == name; });
}

// A name already in use keeps its state with speed and moment; only the clip in it changes.
void Animation::AddClip(const Ref<AnimationClip>& added, const std::string& name) {
    auto found = FindByName(states, name);
    if (found == states.end()) {
        states.push_back(std::make_shared<AnimationState>());
        found = states.end() - 1;
        (*found)->name = name;
    }
    (*found)->clip = added;
}

// Looks at the authored clips on each call, the default first, so that later changes to the fields
// are noticed. One whose name is taken is left out.
const std::vector<std::shared_ptr<AnimationState>>& Animation::States() {
    auto addAuthored = [this](const Ref<AnimationClip>& authored) {
        if (authored && std::ranges::none_of(states, [&](const auto& s) { return s->clip == authored; }) &&
            FindByName(states, authored->Name()) == states.end())
            AddClip(authored, authored->Name());
    };
    addAuthored(clip);
    for (const Ref<AnimationClip>& authored : clips) addAuthored(authored);
    return states;
}

std::shared_ptr<AnimationState> Animation::GetState(const std::string& name) {
    const auto found = FindByName(States(), name);
    return found == states.end() ? nullptr : *found;
}
Ref<AnimationClip> Animation::GetClip(const std::string& name) {
    const auto state = GetState(name);
    return state ? state->clip : nullptr;
}

// Where another clip holds the default's name, AddClip puts the default into that state, so the
// last search can't come up empty.
bool Animation::Play() {
    if (!clip) return false;
    const auto hasIt = [this](const auto& state) { return state->clip == clip; };
    if (std::ranges::none_of(States(), hasIt)) AddClip(clip, clip->Name());  // another one had its name
    return Begin(*std::ranges::find_if(states, hasIt));
}
bool Animation::Play(const std::string& name) { return Begin(GetState(name)); }

bool Animation::Begin(const std::shared_ptr<AnimationState>& state) {
    if (!state || !state->clip) return false;
    state->moment = 0;
    playing = state;
    return true;
}

void Animation::Animate() {
    const std::shared_ptr<AnimationState> state = playing;
    if (!state) return;
    const Ref<AnimationClip> played = state->clip;
    if (!played) return Stop();  // it was unloaded
    const double before = state->moment;
    state->moment = played->After(before, double(Current().time.delta) * state->speed);
    state->targets.Move(Owner(), Owner(), *played, played->SecondsAt(state->moment), 1);
    std::vector<AnimationEvent> due;
    played->CollectEvents(before, state->moment, due);
    // Stops before the events go out, so that a method they call can start another clip without
    // having it stopped here.
    if (!played->loop && state->moment >= 1) Stop();
    SendEvents(*this, due);
}

}  // namespace engine
