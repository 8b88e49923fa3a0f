/*
 * Adds the audio setting, the cut-scene sound component and the Kestrel audio types to the given
 * type table.
 */
#include "audio/RegisterTypes.h"

#include "audio/AudioManager.h"
#include "audio/WebGLWXAudioSource.h"

void audio::RegisterTypes(engine::Types& types) {
    types.Add<WebGLWXAudioSetting>();
    types.Add<WebGLWXAudioSource>();
    types.Add<Kestrel::AudioItem>();
    types.Add<Kestrel::AudioGroup>();
    types.Add<Kestrel::AudioManager>();
}
