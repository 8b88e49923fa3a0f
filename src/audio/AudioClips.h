// The clips of downloaded sounds: fetched on first use, shared by all sounds that play them, unloaded some
// time after the last.
#pragma once

#include <memory>
#include <string>

#include "audio/WebGLWXAudioSetting.h"
#include "delivery/FileTries.h"
#include "delivery/StoredFiles.h"
#include "engine/AudioClip.h"

namespace QelEngine::WebGL {

enum class DownLoadState : int32_t { WaitDownload, Downloading, DownLoadSucc, DownloadFail };

struct AudioClipItem {
    WebGLWXAudioSetting::AudioCliptem setting;
    engine::Ref<engine::AudioClip> audioClip;  // null until it is here
    int32_t refCount = 0;                      // sounds that hold it
    int32_t lastReleaseTimeStamp = 0;          // whole seconds; 0 while in use
    FileTries tries;
    IncomingCopies copies;
    int32_t musicCount = 0;  // of them music: asked for as long as there is any
    DownLoadState loadState = DownLoadState::WaitDownload;
};

class AudioClips {
public:
    using Item = std::shared_ptr<AudioClipItem>;

    struct Totals {
        int32_t totalAudioClipCount = 0, totalDownloadAudioClipCount = 0;  // here now; loaded in this run
        int64_t totalAudioClipSize = 0, totalDownloadAudioClipSize = 0;    // bytes of their files
    };

    static Item GetOrLoadAudioClip(const WebGLWXAudioSetting::AudioCliptem& setting, bool isMusic);
    static void ReleaseAudioClip(const Item& item, bool isMusic);  // once for each that was got

    static void UpdateDownloadAudioClip();
    static void UpdateUnloadAudioClip();
    static void Clear();

    static std::string GetAudioRootUrl();
    static const Totals& GetTotals();
};

}  // namespace QelEngine::WebGL
