// What a player knows of the sounds and of how loud they are to be.
#pragma once

#include <map>
#include <string>

#include "audio/WebGLWXAudioSetting.h"

struct AudioSettings {
    using Mixer = WebGLWXAudioSetting::Mixer;
    using AudioCliptem = WebGLWXAudioSetting::AudioCliptem;

    // Null empties the tables. Throws at a name that comes twice; what stood before it stays.
    void SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting);
    const AudioCliptem* Find(const std::string& path) const;  // null for an unknown one

    float& BaseVolume(bool isBgm) { return isBgm ? bgmVoulme : audioClipVolume; }
    float GetMixVolume(const std::string& path, bool isBgm) const;

    // Music asked for while there is none to be heard begins once there is.
    bool KeepMutedBgm(const std::string& path);
    std::string AudibleBgm() const { return bgmVoulme > 0 ? muteBgmPath : std::string(); }

    std::map<std::string, Mixer> audioMixerDic;
    std::map<std::string, AudioCliptem> audioSettingDic;
    float bgmVoulme = 1, audioClipVolume = 1;
    std::string muteBgmPath;
};
