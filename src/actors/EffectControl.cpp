/*
 * Plays the particle systems, animators and animations below one object as a single effect. Play
 * makes it pending, and LateUpdate advances a shared timer that starts the parts after the delay,
 * stops them after the duration and reports the finish after the fadeout. Stopping is the state at
 * rest.
 */
#include "actors/EffectControl.h"

#include <utility>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace Kestrel {

void EffectControl::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("looping", looping);
    v("noScalable", noScalable);
    v("delay", delay);
    v("duration", duration);
    v("fadeout", fadeout);
}

// ---- its parts ----------------------------------------------------------------------------------

template <class T, class F>
static void ForEach(const std::vector<engine::Ref<T>>& parts, F act) {
    for (const engine::Ref<T>& part : parts)
        if (part) act(*part);
}

void EffectControl::Gather() {
    // Marked before the work, because SetPlaybackSpeed calls Gather again and the two would
    // otherwise recurse without end. Parts added later aren't picked up.
    if (std::exchange(isGathered, true)) return;
    particleSystems = Owner().GetInChildren<engine::ParticleSystem>(true);
    animators = Owner().GetInChildren<engine::Animator>(true);
    animations = Owner().GetInChildren<engine::Animation>(true);
    SetPlaybackSpeed(playbackSpeed);
}

void EffectControl::SetPlaybackSpeed(float value) {
    // Stored first, since a first Gather applies the stored value.
    playbackSpeed = value;
    Gather();
    ForEach(particleSystems, [&](engine::ParticleSystem& particles) { particles.simulationSpeed = value; });
    SetAnimationSpeed(value);
}

// Leaves playbackSpeed alone, so Pause can set 0 here and Resume can bring the old speed back.
void EffectControl::SetAnimationSpeed(float value) {
    ForEach(animators, [&](engine::Animator& animator) { animator.speed = value; });
    ForEach(animations, [&](engine::Animation& animation) {
        if (!animation.clip) return;
        if (const auto clipState = animation.GetState(animation.clip->Name())) clipState->speed = value;
    });
}

template <class T>
static void Restart(T& part) {
    part.SetEnabled(false);
    part.SetEnabled(true);
}

void EffectControl::StartParts() {
    Gather();
    ForEach(particleSystems, [](engine::ParticleSystem& particles) { particles.Play(); });
    ForEach(animators, &Restart<engine::Animator>);
    ForEach(animations, [](engine::Animation& animation) {
        // The counterpart of Stop, which disables such an animation instead of stopping it.
        if (animation.playAutomatically) return Restart(animation);
        animation.Stop();
        animation.Play();
    });
}

// ---- playing ------------------------------------------------------------------------------------

void EffectControl::Play() {
    if (state == PlayState::Playing) Stop();
    // The parts start in LateUpdate, even with no delay.
    state = PlayState::Pending;
}

void EffectControl::Stop() {
    if (state == PlayState::Stopping) return;
    state = PlayState::Fadeouting;
    Gather();
    ForEach(particleSystems, [](engine::ParticleSystem& particles) { particles.Stop(); });
    ForEach(animators, [](engine::Animator& animator) { animator.SetEnabled(false); });
    ForEach(animations, [](engine::Animation& animation) {
        animation.playAutomatically ? animation.SetEnabled(false) : animation.Stop();
    });
    // Emptied before the call, so a second Stop doesn't tell it again and a listener set during
    // the call is kept.
    std::exchange(FadeoutEvent, {})();
}

void EffectControl::Pause() {
    if (state != PlayState::Playing) return;
    ForEach(particleSystems, [](engine::ParticleSystem& particles) { particles.Pause(); });
    SetAnimationSpeed(0);
    state = PlayState::Pausing;
}

void EffectControl::Resume() {
    if (state != PlayState::Pausing) return;
    ForEach(particleSystems, [](engine::ParticleSystem& particles) { particles.Play(); });
    SetAnimationSpeed(playbackSpeed);
    state = PlayState::Playing;
}

void EffectControl::Reset() {
    // Pause has left the animations at speed 0. The events are dropped below without being told.
    if (IsPaused()) SetAnimationSpeed(playbackSpeed);
    state = PlayState::Stopping;
    timer = 0;
    FadeoutEvent = FinishEvent = {};
}

void EffectControl::OnDestroy() { FadeoutEvent = FinishEvent = {}; }

void EffectControl::LateUpdate() {
    if (IsStopped() || IsPaused()) return;
    // From 0, with delay 0.5, duration 2 and fadeout 1, the parts start at 0.5, stop at 2 and
    // finish at 3; the duration thus includes the delay. At playback speed 2 this takes half the
    // time.
    timer += engine::Current().time.delta * playbackSpeed;
    if (state == PlayState::Pending && timer >= delay) {
        StartParts();
        state = PlayState::Playing;
    }
    if (!looping && state == PlayState::Playing && timer >= duration) Stop();
    // After an early Stop the finish still waits for this same moment. A looping effect gets here
    // just through a call of Stop.
    if (state != PlayState::Fadeouting || timer < duration + fadeout) return;
    state = PlayState::Stopping;
    std::exchange(FinishEvent, {})();
}

}  // namespace Kestrel
