#include "audio/AudioBackend.h"

#include "audio/WebGLWXAudio.h"
#include "audio/WebGLWebAudio.h"
#include "platform/WebGLChannelAgent.h"

using QelEngine::WebGL::WebGLWebAudio;

static bool IsSilentHost() { return WebGLChannelAgent::IsHwQuick() || WebGLChannelAgent::IsByteGame(); }

void AudioBackend::SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting) {
    if (WebGLChannelAgent::IsWeixin()) return WebGLWXAudio::SetAudioSetting(setting);
    if (!WebGLChannelAgent::IsByteGame()) WebGLWebAudio::SetAudioSetting(setting);
}

AudioBackend::Handler AudioBackend::PlayAudioClip(const std::string& path, bool isLoop,
                                                  const Callback& playEndCallback,
                                                  const Callback& playStartCallback) {
    if (WebGLChannelAgent::IsWeixin())
        return WebGLWXAudio::PlayAudioClip(path, isLoop, playEndCallback, playStartCallback);
    if (IsSilentHost()) return nullptr;
    return WebGLWebAudio::PlayAudioClip(path, isLoop, playEndCallback, playStartCallback);
}

void AudioBackend::StopAudioClip(const Handler& handler) {
    if (WebGLChannelAgent::IsWeixin())
        return WebGLWXAudio::StopAudioClip(std::dynamic_pointer_cast<WebGLWXAudio::ClipItem>(handler));
    if (!IsSilentHost())
        WebGLWebAudio::StopAudioClip(std::dynamic_pointer_cast<WebGLWebAudio::AudioSourceItem>(handler));
}
