// Plays a visual effect as one: its particles, animators and animations begin together, fade out, and end.
#pragma once

#include <vector>

#include "engine/Animation.h"
#include "engine/Animator.h"
#include "engine/Particles.h"
#include "script/CallbackTypes.h"

namespace Kestrel {

class EffectControl final : public engine::Component {
    TYPED(EffectControl, engine::Component, "Kestrel.EffectControl")

    enum class PlayState : int32_t {
        Stopping,
        Pending,  // until `delay` has passed
        Playing,
        Pausing,
        Fadeouting
    };

    void Fields(engine::FieldVisitor& v) override;
    void LateUpdate() override;
    void OnDestroy() override;

    void Play();   // the timer goes on
    void Stop();   // fades out; it ends when the timer says so
    void Pause();  // these two only while it plays, and is paused
    void Resume();
    void Reset();  // for the next user; stops nothing

    void WaitFinsh(const Callback& callback) { FinishEvent = callback; }
    void WaitFadout(const Callback& callback) { FadeoutEvent = callback; }

    float PlaybackSpeed() const { return playbackSpeed; }
    void SetPlaybackSpeed(float value);
    bool IsPaused() const { return state == PlayState::Pausing; }
    bool IsStopped() const { return state == PlayState::Stopping; }
    bool IsNoScalable() const { return noScalable; }

    // Seconds of the effect's own time.
    bool looping = false;  // until it is stopped
    float delay = 0;       // before the parts begin
    float duration = 5;    // until it fades out, with the delay
    float fadeout = 1;     // after that, until it has ended

    Callback FadeoutEvent, FinishEvent;  // each raised once

private:
    void Gather();  // the parts, once
    void StartParts();
    void SetAnimationSpeed(float value);

    bool noScalable = false;
    PlayState state = PlayState::Stopping;
    float timer = 0;
    float playbackSpeed = 1;

    bool isGathered = false;
    std::vector<engine::Ref<engine::ParticleSystem>> particleSystems;
    std::vector<engine::Ref<engine::Animator>> animators;
    std::vector<engine::Ref<engine::Animation>> animations;
};

}  // namespace Kestrel
