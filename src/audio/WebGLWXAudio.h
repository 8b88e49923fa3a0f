// Keeps account of the sounds that a Weixin host plays. Such a host is not part of this build, so its side is
// missing: sounds start at once, end by their lengths, and report nothing.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "audio/IAudioHandler.h"
#include "audio/WebGLWXAudioSetting.h"
#include "script/CallbackTypes.h"

class WebGLWXAudio {
public:
    static constexpr base::TypeInfo Info{"WebGLWXAudio", &base::Typed::Info};

    class ClipItem final : public base::Typed, public IAudioHandler {
        TYPED(ClipItem, base::Typed, "WebGLWXAudio.ClipItem")

        void Seek(float) override {}
        void Play();
        void Stop();
        void Destroy() const;

        std::string path;
        bool isBgm = false, loop = false;
        bool isPlaying = false, isEnded = false;
        int32_t audioClipSize = 0;
        float length = 0;        // seconds; 0 when not known
        float playTime = 0;      // of the last start
        int32_t unloadTime = 0;  // while idle
        float volume = 1;
        Callback playEndCallback, playStartCallback;
    };
    using Item = std::shared_ptr<ClipItem>;

    static void Initialize();
    static void Update();
    static void OnGameStop();
    static void SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting);

    static void SetVolume(float volume, bool isBgm);
    static void PlayBgm(const std::string& path);
    static void PlayBgmInId(int32_t pathId);
    static void StopBgm();
    static Item PlayAudioClip(const std::string& path, bool isLoop, const Callback& playEndCallback,
                              const Callback& playStartCallback);
    static Item PlayAudioClipInId(int32_t pathId, bool isLoop, const Callback& playEndCallback,
                                  const Callback& playStartCallback);
    static void StopAudioClip(const Item& item);

    // For the host's side: its clips and their bytes, and the idle ones by path, which are played again or go
    // at their unloadTime.
    static inline int32_t totalAudioClipCount = 0, totalAudioClipSize = 0;
    static inline std::map<std::string, std::vector<Item>> audioClipPool;
};
