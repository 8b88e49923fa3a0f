// Plays the game's music and sounds, whose clips come from the update server.
#pragma once

#include <memory>
#include <string>

#include "audio/AudioClips.h"
#include "audio/IAudioHandler.h"
#include "engine/AudioSource.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class WebGLWebAudio {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.WebGLWebAudio", &base::Typed::Info};

    // One sound in play, from the request to its end. Who keeps it longer can do no harm with it.
    class AudioSourceItem final : public base::Typed, public IAudioHandler {
        TYPED(AudioSourceItem, base::Typed, "QelEngine.WebGL.WebGLWebAudio.AudioSourceItem")

        void Seek(float time) override;
        void SetVolume(float value);
        void TryPlayClip();  // once its clip is there
        bool IsPlayEnd() const;

        engine::Ref<engine::AudioSource> audioSource;  // null once it has ended
        AudioClips::Item clipItem;
        bool isBgm = false;
        float volume = 0;
        float beginRealPlayTime = 0;  // 0 while not started
        Callback playEndCallback, playStartCallback;
        bool isError = false;  // the clip can't be had
    };
    using Sound = std::shared_ptr<AudioSourceItem>;

    static void Initialize();
    static void Update();
    static void OnGameStop();
    static void SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting);

    static void SetVolume(float volume, bool isBgm);
    static float GetMixVolume(const std::string& path, bool isBgm);

    static void PlayBgm(const std::string& path);
    static void PlayBgmInId(int32_t pathId);  // of StringPool, as everywhere
    static void StopBgm();

    // Null when nothing plays: then no callback runs either. The end callback follows also when the sound is
    // stopped or its clip can't be had; a restart drops it.
    static Sound PlayAudioClip(const std::string& path, bool isLoop, const Callback& playEndCallback,
                               const Callback& playStartCallback);
    static Sound PlayAudioClipInId(int32_t pathId, bool isLoop, const Callback& playEndCallback,
                                   const Callback& playStartCallback);
    static void StopAudioClip(const Sound& item);
};

}  // namespace QelEngine::WebGL
