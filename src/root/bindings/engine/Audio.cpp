#include "engine/AudioSource.h"
#include "script/Binding.h"

using engine::AudioSource;

void BindAudioClip(script::ClassTree& tree) {
    tree.Class<engine::AudioClip>()
        .Get<&engine::AudioClip::length>("length")
        .Get<&engine::AudioClip::channels>("channels");
}
void BindAudioMixerGroup(script::ClassTree& tree) { tree.Class<engine::AudioMixerGroup>(); }
void BindAudioSource(script::ClassTree& tree) {
    tree.Class<AudioSource>()
        .Fn<&AudioSource::Play>("Play")
        .Fn<&AudioSource::PlayDelayed>("PlayDelayed")
        .Fn<&AudioSource::Stop>("Stop")
        .Get<&AudioSource::IsPlaying>("isPlaying")
        .Property<&AudioSource::Clip, &AudioSource::SetClip>("clip")
        .Property<&AudioSource::IsLoop, &AudioSource::SetLoop>("loop")
        .Property<&AudioSource::Volume, &AudioSource::SetVolume>("volume")
        .Property<&AudioSource::Time, &AudioSource::SetTime>("time");
}
