// Plays a clip from where its object stands. Nothing is heard; what it tells follows the engine's clock.
#pragma once

#include "engine/AudioClip.h"
#include "engine/Component.h"

namespace engine {

class AudioSource final : public Component {
    TYPED(AudioSource, Component, "Engine.AudioSource")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override { Stop(); }

    void Play() { PlayDelayed(0); }  // from the time that was set
    void PlayDelayed(float seconds);
    void Stop();
    bool IsPlaying() const;  // also while a delay runs

    const Ref<AudioClip>& Clip() const { return clip; }
    void SetClip(const Ref<AudioClip>& value);  // another one stops the sound
    float Time() const;                         // seconds into the clip; 0 once it has ended
    void SetTime(float seconds);
    float Volume() const { return volume; }
    void SetVolume(float value);  // from 0 to 1
    bool IsLoop() const { return loop; }
    void SetLoop(bool value);
    void SetPitch(float value);  // also the speed

    float spatialBlend = 0;
    Ref<AudioMixerGroup> outputMixerGroup;
    bool playOnAwake = true;

private:
    void Proceed() const;  // to the present

    Ref<AudioClip> clip;
    float volume = 1, pitch = 1;
    bool loop = false;
    mutable bool isPlaying = false;
    mutable double place = 0;  // seconds into the clip, at `since`
    mutable double since = 0;  // on the engine's clock; ahead of it while a delay runs
};

}  // namespace engine
