/*
 * Keeps a playing position without any sound. Nothing runs per frame: Proceed catches up with the
 * clock whenever the position is asked for or something that affects it changes.
 */
#include "engine/AudioSource.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace engine {

void AudioSource::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("clip", clip);
    v("loop", loop);
    v("volume", volume);
    v("pitch", pitch);
    v("spatialBlend", spatialBlend);
    v("outputMixerGroup", outputMixerGroup);
    v("playOnAwake", playOnAwake);
}

void AudioSource::OnEnable() {
    if (playOnAwake) Play();
}

void AudioSource::PlayDelayed(float seconds) {
    if (!IsActiveAndEnabled() || !clip) return;
    // A source that already plays banks its elapsed time before `since` is overwritten.
    Proceed();
    isPlaying = true;
    since = Current().time.clock() + std::max(0.0f, seconds);
}

void AudioSource::Stop() {
    isPlaying = false;
    place = 0;
}

void AudioSource::Proceed() const {
    if (!isPlaying) return;
    const double now = Current().time.clock(), length = clip ? clip->length : 0;
    if (clip && now < since) return;
    // Moves `since` to now, so no stretch of time counts twice.
    place += (now - std::exchange(since, now)) * pitch;
    if (place >= 0 && place < length) return;
    isPlaying = loop && length > 0;
    // With a looping clip of 2 seconds, place 4.5 becomes 0.5, and -0.5 at a negative pitch
    // becomes 1.5.
    place = isPlaying ? place - std::floor(place / length) * length : 0;
}

bool AudioSource::IsPlaying() const {
    Proceed();
    return isPlaying;
}

void AudioSource::SetClip(const Ref<AudioClip>& value) {
    if (clip == value) return;
    Stop();
    clip = value;
}

float AudioSource::Time() const {
    Proceed();
    return float(place);
}
void AudioSource::SetTime(float seconds) {
    Proceed();
    place = clip ? std::max(0.0f, std::min(seconds, clip->length)) : 0;
}

void AudioSource::SetVolume(float value) { volume = std::max(0.0f, std::min(value, 1.0f)); }
void AudioSource::SetLoop(bool value) {
    Proceed();
    loop = value;
}
void AudioSource::SetPitch(float value) {
    // The time up to now still counts at the old pitch.
    Proceed();
    pitch = value;
}

}  // namespace engine
