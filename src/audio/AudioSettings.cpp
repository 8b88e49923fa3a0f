/*
 * Keeps clips by path and mixers by name, and works out from them how loud a sound is to be.
 * SetAudioSetting fills both tables; GetMixVolume then goes from path to clip and from clip to
 * mixer, and adds that mixer's volume to the base one.
 */
#include "audio/AudioSettings.h"

#include <algorithm>
#include <stdexcept>

#include "platform/WebGLDevice.h"

template <class Record>
static void Refill(std::map<std::string, Record>& table, const std::vector<Record>* records,
                   std::string Record::*key) {
    table.clear();
    if (!records) return;
    for (const Record& record : *records)
        if (!table.emplace(record.*key, record).second)
            throw std::invalid_argument("the audio setting has " + record.*key + " twice");
}

void AudioSettings::SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting) {
    // Clips go first: if one of their paths comes twice, the throw leaves the mixers as they were.
    Refill(audioSettingDic, setting ? &setting->audioList : nullptr, &AudioCliptem::path);
    Refill(audioMixerDic, setting ? &setting->mixerList : nullptr, &Mixer::name);
}

const AudioSettings::AudioCliptem* AudioSettings::Find(const std::string& path) const {
    const auto found = audioSettingDic.find(path);
    return found == audioSettingDic.end() ? nullptr : &found->second;
}

float AudioSettings::GetMixVolume(const std::string& path, bool isBgm) const {
    float volume = isBgm ? bgmVoulme : audioClipVolume;
    // The mixer's volume is added, not multiplied: 0.8 with -0.3 gives 0.5, and with -1 it stops
    // at 0. An unknown clip or mixer leaves the base volume.
    if (const AudioCliptem* clip = Find(path))
        if (const auto mixer = audioMixerDic.find(clip->mixerGroup); mixer != audioMixerDic.end())
            volume = std::max(0.0f, volume + mixer->second.volume);
    return volume > 1 && WebGLDevice::IsWindowsWx() ? 1 : volume;  // elsewhere the source limits it
}

bool AudioSettings::KeepMutedBgm(const std::string& path) {
    const bool isMuted = bgmVoulme <= 0;
    // A request while music can be heard clears the path kept, so that an old one doesn't begin
    // later.
    muteBgmPath = isMuted ? path : std::string();
    return isMuted;
}
