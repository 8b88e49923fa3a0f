// What scripts may ask of a ByteGame host's sounds; without such a host nothing plays.
#pragma once

#include "audio/IAudioHandler.h"
#include "audio/WebGLWXAudioSetting.h"
#include "platform/HostCall.h"
#include "script/CallbackTypes.h"

// Binds each audio call to an instance of the NoHost template, picked by result and argument
// types, and keeps no sounds, volumes or other state of its own.
struct WebGLByteGameAudio {
    static constexpr base::TypeInfo Info{"WebGLByteGameAudio", &base::Typed::Info};

    struct ClipItem final : base::Typed, IAudioHandler {
        TYPED(ClipItem, base::Typed, "WebGLByteGameAudio.ClipItem")
        void Seek(float) override {}
    };
    using Item = std::shared_ptr<ClipItem>;

    // One auto declaration deduces a single type, so a call that needs another signature has to
    // move to a line of its own.
    static constexpr auto Initialize = &NoHost<>, OnGameStop = &NoHost<>, Update = &NoHost<>,
                          StopBgm = &NoHost<>;
    static constexpr auto SetVolume = &NoHost<void, float, bool>;
    static constexpr auto PlayBgmInId = &NoHost<void, int32_t>;
    static constexpr auto PlayBgm = &NoHost<void, const std::string&>;
    static constexpr auto SetAudioSetting = &NoHost<void, const engine::Ref<WebGLWXAudioSetting>&>;
    // Takes a single callback, where WebGLWXAudio::PlayAudioClip takes one for the end and one for
    // the start.
    static constexpr auto PlayAudioClip = &NoHost<Item, const std::string&, bool, const Callback&>;
    static constexpr auto PlayAudioClipInId = &NoHost<Item, int32_t, bool, const Callback&>;
    static constexpr auto StopAudioClip = &NoHost<void, const Item&>;
};
