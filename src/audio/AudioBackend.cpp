/*
 * Passes each call on to the sound player of the current host, with web audio for hosts that have
 * no branch of their own. A handler must go back to the player that made it, so StopAudioClip
 * casts it to that player's type.
 */
#include "audio/AudioBackend.h"

#include "audio/WebGLByteGameAudio.h"
#include "audio/WebGLHWQuickAudio.h"
#include "audio/WebGLWXAudio.h"
#include "audio/WebGLWebAudio.h"
#include "platform/WebGLChannelAgent.h"

using QelEngine::WebGL::WebGLWebAudio;

void AudioBackend::SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting) {
    if (WebGLChannelAgent::IsWeixin()) return WebGLWXAudio::SetAudioSetting(setting);
    if (WebGLChannelAgent::IsByteGame()) return WebGLByteGameAudio::SetAudioSetting(setting);
    WebGLWebAudio::SetAudioSetting(setting);
}

AudioBackend::Handler AudioBackend::PlayAudioClip(const std::string& path, bool isLoop,
                                                  const Callback& playEndCallback,
                                                  const Callback& playStartCallback) {
    if (WebGLChannelAgent::IsWeixin())
        return WebGLWXAudio::PlayAudioClip(path, isLoop, playEndCallback, playStartCallback);
    // This player and the next one take no start callback, so playStartCallback isn't passed on
    // for them.
    if (WebGLChannelAgent::IsHwQuick())
        return WebGLHWQuickAudio::PlayAudioClip(path, isLoop, playEndCallback);
    if (WebGLChannelAgent::IsByteGame())
        return WebGLByteGameAudio::PlayAudioClip(path, isLoop, playEndCallback);
    return WebGLWebAudio::PlayAudioClip(path, isLoop, playEndCallback, playStartCallback);
}

void AudioBackend::StopAudioClip(const Handler& handler) {
    // The cast gives null for a null handler and for one of another type, and the player is called
    // with that.
    if (WebGLChannelAgent::IsWeixin())
        return WebGLWXAudio::StopAudioClip(std::dynamic_pointer_cast<WebGLWXAudio::ClipItem>(handler));
    // The other hosts gave none.
    WebGLWebAudio::StopAudioClip(std::dynamic_pointer_cast<WebGLWebAudio::AudioSourceItem>(handler));
}
