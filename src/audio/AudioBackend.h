// Chooses who plays a sound of the client's own on this platform, anew at every call.
#pragma once

#include <memory>
#include <string>

#include "audio/IAudioHandler.h"
#include "audio/WebGLWXAudioSetting.h"
#include "script/CallbackTypes.h"

struct AudioBackend {
    using Handler = std::shared_ptr<IAudioHandler>;

    static void SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting);
    // Null when nothing plays.
    static Handler PlayAudioClip(const std::string& path, bool isLoop, const Callback& playEndCallback,
                                 const Callback& playStartCallback);
    static void StopAudioClip(const Handler& handler);
};
