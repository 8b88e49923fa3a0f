#include "audio/AudioClips.h"

#include <algorithm>
#include <deque>
#include <map>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/Files.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Paths.h"
#include "core/ProfileHooks.h"
#include "core/QELTime.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "engine/Http.h"

namespace QelEngine::WebGL {

namespace fs = std::filesystem;

static constexpr size_t MaxDownloadingCount = 5;
static constexpr int32_t MaxTryCount = 9;
static constexpr float OfflinePause = 1;  // seconds, more of them after each try: a tunnel takes a while
static constexpr int32_t Timeout = 60;
static constexpr int64_t UnloadDelay = 900, ShortUnloadDelay = 5;
static constexpr int64_t KeptSize = 32 << 20;  // below that, clips stay

namespace {

struct State {
    std::map<std::string, AudioClips::Item> audioClipItemDic;
    std::deque<AudioClips::Item> waitDownloadAudioClipQueue;
    std::vector<std::shared_ptr<engine::HttpTransfer>> downloads;
    AudioClips::Totals totals;
};

State state;

int32_t Now() { return base::TruncToInt(QELTime::GetFrameTime()); }

}  // namespace

// ---- use ----------------------------------------------------------------------------------------

AudioClips::Item AudioClips::GetOrLoadAudioClip(const WebGLWXAudioSetting::AudioCliptem& setting) {
    Item& item = state.audioClipItemDic[setting.path];
    if (!item) item = std::make_shared<AudioClipItem>(AudioClipItem{.setting = setting});
    if (item->loadState == DownLoadState::WaitDownload) {
        item->loadState = DownLoadState::Downloading;
        state.waitDownloadAudioClipQueue.push_back(item);
    }
    ++item->refCount;
    item->lastReleaseTimeStamp = 0;
    return item;
}

void AudioClips::ReleaseAudioClip(const Item& item) {
    const std::string& path = item->setting.path;
    const auto found = state.audioClipItemDic.find(path);
    // Since it failed, the path may have got another one.
    if (found == state.audioClipItemDic.end() || found->second != item)
        return engine::LogError(
            base::Format("[WebGLWebAudio] ReleaseAudioClip Error, 释放不存在的Clip, {0}", path));
    if (--item->refCount < 0)
        engine::LogError(base::Format("[WebGLWebAudio] ReleaseAudioClip BigBug!!!!, 引用计数小于0,  {0}  {1}",
                                      path, item->refCount));
    if (item->refCount == 0) item->lastReleaseTimeStamp = Now();
}

// ---- download -----------------------------------------------------------------------------------

std::string AudioClips::GetAudioRootUrl() {
    std::string url = WebGLUpdateUrl::GetUpdateUrl();  // another one while the primary server is away
    for (const char* folder : {"/StreamingAssets", "/Web/PC", "/Web/Mobile", "/Android", "/IOS", "/Windows"})
        url = base::ReplaceAll(std::move(url), folder);
    return url + "/Assets";
}

namespace {

// One attempt.
struct Download {
    AudioClips::Item item;
    std::string name;              // below the root, on the server and in the cache
    std::optional<fs::path> file;  // none for a name that leads out of the cache
    bool loadFromFile = false;     // which has the whole of it
    // Found by the network's thread.
    std::shared_ptr<std::optional<engine::SoundInfo>> sound = {};
};

bool IsWhole(const std::optional<fs::path>& file, int32_t size) {
    std::error_code missing;
    return file && fs::file_size(*file, missing) == uintmax_t(size) && !missing;
}

void TryCacheAudioToFile(const Download& download, const engine::Bytes& data) {
    if (IsWhole(download.file, download.item->setting.size)) return;
    try {
        if (!download.file) throw std::invalid_argument("it leads out of the cache");
        base::WriteFile(*download.file, data);
    } catch (const std::exception& e) {
        engine::LogError("音频写入本地失败,path:" +
                         (download.file ? download.file->string() : download.name) + " error:" + e.what());
    }
}

void OnSuccess(const Download& download, const std::shared_ptr<engine::Bytes>& data) {
    AudioClipItem& item = *download.item;
    const engine::SoundInfo& sound = **download.sound;
    const int32_t size = item.setting.size;
    if (sound.channels >= 2)
        engine::LogError(base::Format("[WebGLWebAudio] 音频请改成单通道资源 {0},  {1}, 以减小下载大小和内存",
                                      item.setting.path, sound.channels));
    item.audioClip = engine::CreateAsset<engine::AudioClip>(item.setting.path);
    item.audioClip->length = sound.length;
    item.audioClip->channels = sound.channels;
    item.loadState = DownLoadState::DownLoadSucc;
    if (!download.loadFromFile) TryCacheAudioToFile(download, *data);
    ++state.totals.totalAudioClipCount;
    ++state.totals.totalDownloadAudioClipCount;
    state.totals.totalAudioClipSize += size;
    state.totals.totalDownloadAudioClipSize += size;
}

void OnFailure(const Download& download, bool isOffline) {
    AudioClipItem& item = *download.item;
    std::error_code ignored;
    if (download.loadFromFile) fs::remove(*download.file, ignored);  // damaged; the next try fetches it anew
    if (++item.retryCount == MaxTryCount) {
        item.loadState = DownLoadState::DownloadFail;
        return;
    }
    item.nextTryTime = isOffline ? QELTime::GetFrameTime() + OfflinePause * float(item.retryCount) : 0;
    state.waitDownloadAudioClipQueue.push_back(download.item);
}

void OnEnd(const Download& download, const engine::HttpTransfer& transfer) {
    std::erase_if(state.downloads, [&](const auto& running) { return running.get() == &transfer; });
    const engine::HttpResponse& response = transfer.Response();
    const AudioClipItem& item = *download.item;
    if (!response.Ok()) {
        engine::LogError(base::Format("[WebGLWebAudio] 下载音频失败 {0}", transfer.Url()));
        return OnFailure(download, response.result == engine::HttpResult::ConnectionError);
    }
    const size_t received = response.body->size();
    if (!download.loadFromFile) DownloadHooks::OnDownloadComplete(item.setting.path, int32_t(received));
    if (*download.sound && received == size_t(item.setting.size)) return OnSuccess(download, response.body);
    engine::LogError(base::Format("[WebGLWebAudio] 下载音频失败 {0}，下载大小{1}/{2}, 尝试次数: {3}",
                                  transfer.Url(), received, item.setting.size, item.retryCount));
    OnFailure(download, false);
}

void Start(const AudioClips::Item& item) {
    const auto& setting = item->setting;
    Download download{.item = item,
                      .name = base::Format("{0}_{1}{2}", setting.path, setting.md5, setting.ext),
                      .sound = std::make_shared<std::optional<engine::SoundInfo>>()};
    download.file = base::ResolveInside(engine::Current().folders.persistent / "Assets", download.name);
    download.loadFromFile = IsWhole(download.file, setting.size);
    if (!download.loadFromFile) DownloadHooks::OnDownloadStart(setting.path, 0, LoadPriority::Normal);
    const auto format = setting.ext == ".wav" ? engine::SoundFormat::Wav : engine::SoundFormat::Any;
    state.downloads.push_back(engine::Current().http->Send(
        {.url = download.loadFromFile ? WebGLLoadCache::PathToLocalUrl(download.file->string())
                                      : AudioClips::GetAudioRootUrl() + "/" + download.name,
         .timeoutSeconds = Timeout,
         .inspect = [sound = download.sound,
                     format](const engine::Bytes& bytes) { *sound = engine::ReadSound(bytes, format); }},
        [download](engine::HttpTransfer& transfer) { OnEnd(download, transfer); }));
}

}  // namespace

void AudioClips::UpdateDownloadAudioClip() {
    auto& queue = state.waitDownloadAudioClipQueue;
    for (auto next = queue.begin(); next != queue.end() && state.downloads.size() < MaxDownloadingCount;) {
        if ((*next)->nextTryTime > QELTime::GetFrameTime()) {
            ++next;
        } else {
            const Item item = std::move(*next);
            next = queue.erase(next);
            Start(item);
        }
    }
}

// ---- unload -------------------------------------------------------------------------------------

static bool IsUnloadDue(const AudioClipItem& item) {
    if (item.lastReleaseTimeStamp <= 0 || !item.audioClip) return false;
    if (item.setting.isUnloadNow) return Now() >= item.lastReleaseTimeStamp + ShortUnloadDelay;
    return state.totals.totalAudioClipSize >= KeptSize && Now() >= item.lastReleaseTimeStamp + UnloadDelay;
}

// One a frame.
void AudioClips::UpdateUnloadAudioClip() {
    const auto due = std::ranges::find_if(state.audioClipItemDic, [](const auto& entry) {
        return entry.second->loadState == DownLoadState::DownloadFail || IsUnloadDue(*entry.second);
    });
    if (due == state.audioClipItemDic.end()) return;
    const AudioClipItem& item = *due->second;
    if (item.audioClip) {
        engine::DestroyImmediate(item.audioClip);
        --state.totals.totalAudioClipCount;
        state.totals.totalAudioClipSize -= item.setting.size;
    }
    state.audioClipItemDic.erase(due);
}

void AudioClips::Clear() {
    const State old = std::exchange(state, {});
    for (const auto& download : old.downloads) download->Abort();
    for (const auto& [path, item] : old.audioClipItemDic) engine::DestroyImmediate(item->audioClip);
}

const AudioClips::Totals& AudioClips::GetTotals() { return state.totals; }

}  // namespace QelEngine::WebGL
