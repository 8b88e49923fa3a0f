/*
 * Keeps one shared item for each sound path, loads its data from the device or the server and
 * unloads it after a time without use. GetOrLoadAudioClip counts a use and queues a new item;
 * UpdateDownloadAudioClip starts the queued attempts, and each ends in OnEnd, which makes the clip
 * or hands the item back for another try. ReleaseAudioClip takes a use back, and
 * UpdateUnloadAudioClip removes what is no longer needed. Both update methods must be called again
 * and again, or nothing moves on.
 */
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
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "engine/Http.h"

namespace QelEngine::WebGL {

namespace fs = std::filesystem;

static constexpr size_t MaxDownloadingCount = 5;
// A tunnel takes a while.
static constexpr FileTries::Rule TryRule{.count = 9, .longestPause = 8, .useBackup = true, .silentCount = 2};
// Differs from the rule above only in pausing for missing files as well.
static constexpr FileTries::Rule MusicTryRule{
    .count = 9, .longestPause = 8, .isPausedWhenMissing = true, .useBackup = true, .silentCount = 2};
static constexpr int32_t Timeout = 60;
// In seconds: 900 for ordinary clips, 5 for those marked isUnloadNow.
static constexpr int64_t UnloadDelay = 900, ShortUnloadDelay = 5;
// 33,554,432 bytes, measured by the sizes in the settings and not by what a decoded clip takes.
static constexpr int64_t KeptSize = 32 << 20;  // below that, clips stay

namespace {

struct State {
    std::map<std::string, AudioClips::Item> audioClipItemDic;
    std::deque<AudioClips::Item> waitDownloadAudioClipQueue;
    std::vector<std::shared_ptr<engine::HttpTransfer>> downloads;
    AudioClips::Totals totals;
};

State state;

// Whole seconds, cut off: 61.9 gives 61.
int32_t Now() { return base::TruncToInt(QELTime::GetFrameTime()); }

constexpr const char* Folder = "Assets/";  // of the sounds, on the server and on the device

// Path "a/b", md5 "12ab" and ext ".mp3" give "a/b_12ab.mp3". A sound with a new MD5 so gets a new
// name, and a stored file of the old one is no longer found.
std::string NameOf(const WebGLWXAudioSetting::AudioCliptem& setting) {
    return base::Format("{0}_{1}{2}", setting.path, setting.md5, setting.ext);
}

}  // namespace

// ---- use ----------------------------------------------------------------------------------------

AudioClips::Item AudioClips::GetOrLoadAudioClip(const WebGLWXAudioSetting::AudioCliptem& setting,
                                                bool isMusic) {
    // Makes an empty entry for a new path, which is filled at once. References into a std::map
    // stay valid when others are added.
    Item& item = state.audioClipItemDic[setting.path];
    if (!item)
        item = std::make_shared<AudioClipItem>(
            AudioClipItem{.setting = setting,
                          .tries = FileTries(TryRule),
                          .copies = IncomingCopies(Folder + NameOf(setting))});
    // The first use as music replaces the tries by those of the music rule, which starts the count
    // afresh. Further uses as music leave them alone.
    if (isMusic && item->musicCount++ == 0) item->tries = FileTries(MusicTryRule);
    // The state changes when the item is queued, not when its download starts, so a second request
    // can't queue it twice. A failed item isn't queued again; it is handed out as it is until
    // UpdateUnloadAudioClip removes it.
    if (item->loadState == DownLoadState::WaitDownload) {
        item->loadState = DownLoadState::Downloading;
        state.waitDownloadAudioClipQueue.push_back(item);
    }
    ++item->refCount;
    // 0 means in use, which keeps IsUnloadDue from choosing it.
    item->lastReleaseTimeStamp = 0;
    return item;
}

void AudioClips::ReleaseAudioClip(const Item& item, bool isMusic) {
    const std::string& path = item->setting.path;
    const auto found = state.audioClipItemDic.find(path);
    // Since it failed, the path may have got another one.
    if (found == state.audioClipItemDic.end() || found->second != item)
        return engine::LogError(
            base::Format("[WebGLWebAudio] ReleaseAudioClip Error, 释放不存在的Clip, {0}", path));
    if (isMusic) --item->musicCount;
    if (--item->refCount < 0)
        engine::LogError(base::Format("[WebGLWebAudio] ReleaseAudioClip BigBug!!!!, 引用计数小于0,  {0}  {1}",
                                      path, item->refCount));
    // The time without use starts with the last release, not with each one.
    if (item->refCount == 0) item->lastReleaseTimeStamp = Now();
}

// ---- download -----------------------------------------------------------------------------------

static std::string AudioRootOf(std::string url) {
    // The sounds are shared by the platforms, so the platform's folder is taken out of the address
    // before "/Assets" is added.
    for (const char* folder : {"/StreamingAssets", "/Web/PC", "/Web/Mobile", "/Android", "/IOS", "/Windows"})
        url = base::ReplaceAll(std::move(url), folder);
    return url + "/Assets";
}

std::string AudioClips::GetAudioRootUrl() { return AudioRootOf(WebGLUpdateUrl::GetUpdateUrl()); }

namespace {

// One attempt.
struct Download {
    AudioClips::Item item;
    fs::path file;  // that has the whole of it; empty: it comes from the server
    // Found by the network's thread.
    std::shared_ptr<std::optional<engine::SoundInfo>> sound = {};
};

// None for a name that leads out of the folder.
std::optional<fs::path> PathIn(const std::string& folder, const std::string& name) {
    return base::ResolveInside(engine::Current().folders.persistent / folder, name);
}

fs::path FindStored(const WebGLWXAudioSetting::AudioCliptem& setting) {
    // The second folder is where TryCacheAudioToFile puts a sound whose earlier copies were found
    // wrong.
    for (const std::string& folder : {std::string(Folder), StoredFiles::NameApart(Folder)}) {
        std::error_code missing;
        const auto file = PathIn(folder, NameOf(setting));
        // Only the size is compared here. A damaged file of the right size is noticed when it is
        // read as a sound, and OnFailure then removes it.
        if (file && fs::file_size(*file, missing) == uintmax_t(setting.size) && !missing) return *file;
    }
    return {};
}

// A failed write is only logged: the clip is already made, and the sound is downloaded again
// another time.
void TryCacheAudioToFile(const AudioClipItem& item, const engine::Bytes& data) {
    const std::string name = NameOf(item.setting);
    const auto file = PathIn(item.copies.IsWrong() ? StoredFiles::NameApart(Folder) : Folder, name);
    try {
        // Thrown to reach the handler below, so a bad name is logged like a failed write.
        if (!file) throw std::invalid_argument("it leads out of the cache");
        base::WriteFile(*file, data);
    } catch (const std::exception& e) {
        engine::LogError("音频写入本地失败,path:" + (file ? file->string() : name) + " error:" + e.what());
    }
}

// The sound must have been read successfully, as OnEnd checks, because it is dereferenced here.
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
    // Only what came from the server is a success for the tries and worth storing; a file from the
    // device is there already.
    if (download.file.empty()) {
        item.tries.Succeed();
        TryCacheAudioToFile(item, *data);
    }
    // Reads from the device count as downloads too. Unloading lowers only the first count and the
    // first size, so the download totals keep growing until Clear.
    ++state.totals.totalAudioClipCount;
    ++state.totals.totalDownloadAudioClipCount;
    state.totals.totalAudioClipSize += size;
    state.totals.totalDownloadAudioClipSize += size;
}

void OnFailure(const Download& download, FileTries::Failure failure) {
    AudioClipItem& item = *download.item;
    if (!download.file.empty()) {  // damaged; the next try fetches it anew, at once
        std::error_code ignored;
        fs::remove(download.file, ignored);
        failure = FileTries::Failure::Missing;
    }
    // With no tries left, an ordinary sound is marked as failed, and UpdateUnloadAudioClip removes
    // it so that a later request starts over. One in use as music gets a new round instead.
    if (!item.tries.Fail(failure)) {
        if (item.musicCount == 0) {
            item.loadState = DownLoadState::DownloadFail;
            return;
        }
        item.tries.BeginAnew();  // a place isn't to be silent for the whole stay
    }
    // The state is still Downloading, so the item is in the queue just this once.
    state.waitDownloadAudioClipQueue.push_back(download.item);
}

void OnEnd(const Download& download, const engine::HttpTransfer& transfer) {
    // Whatever the result, the place among the running transfers is freed first.
    std::erase_if(state.downloads, [&](const auto& running) { return running.get() == &transfer; });
    const engine::HttpResponse& response = transfer.Response();
    AudioClipItem& item = *download.item;
    const bool isFromServer = download.file.empty();
    if (!response.Ok()) {
        engine::LogError(base::Format("[WebGLWebAudio] 下载音频失败 {0}", transfer.Url()));
        return OnFailure(download, FileTries::FailureOf(response));
    }
    const size_t received = response.body->size();
    if (isFromServer) DownloadHooks::OnDownloadComplete(item.setting.path, int32_t(received));
    // Needs both a readable sound and exactly the expected size, so a cut-off file that still
    // decodes is refused.
    const bool isSound = *download.sound && received == size_t(item.setting.size);
    // Data from the server is also refused while its copies are suspect; a file from the device
    // isn't held to that.
    if (isSound && !(isFromServer && item.copies.IsSuspect())) return OnSuccess(download, response.body);
    engine::LogError(base::Format("[WebGLWebAudio] 下载音频失败 {0}，下载大小{1}/{2}, 尝试次数: {3}",
                                  transfer.Url(), received, item.setting.size, item.tries.Failed()));
    OnFailure(download, FileTries::Failure::Content);
}

void Start(const AudioClips::Item& item) {
    const auto& setting = item->setting;
    // Looked up anew at each attempt, so after a damaged file has been removed the next attempt
    // goes to the server.
    const Download download{.item = item,
                            .file = FindStored(setting),
                            .sound = std::make_shared<std::optional<engine::SoundInfo>>()};
    const std::string& updateUrl = item->tries.Begin();
    if (download.file.empty()) DownloadHooks::OnDownloadStart(setting.path, 0, LoadPriority::Normal);
    const auto format = setting.ext == ".wav" ? engine::SoundFormat::Wav : engine::SoundFormat::Any;
    // The inspector and the end callback share the pointer to the sound: the first writes through
    // it, the second reads the result.
    state.downloads.push_back(engine::Current().http->Send(
        {.url = download.file.empty() ? AudioRootOf(updateUrl) + "/" + NameOf(setting)
                                      : WebGLLoadCache::PathToLocalUrl(download.file.string()),
         .timeoutSeconds = Timeout,
         .silenceSeconds = item->tries.SilenceSeconds(),
         .maxSize = WebGLLoadUtility::SizeLimit(setting.size),
         .inspect =
             [sound = download.sound, format,
              compare = item->copies.Inspector()](const engine::Bytes& bytes) {
                 *sound = engine::ReadSound(bytes, format);
                 // The item may give no inspector, hence the test.
                 if (compare) compare(bytes);
             }},
        [download](engine::HttpTransfer& transfer) { OnEnd(download, transfer); }));
}

}  // namespace

void AudioClips::UpdateDownloadAudioClip() {
    auto& queue = state.waitDownloadAudioClipQueue;
    // Items that aren't due are stepped over, so one that pauses doesn't hold up those behind it.
    // The rest waits once 5 transfers are running.
    for (auto next = queue.begin(); next != queue.end() && state.downloads.size() < MaxDownloadingCount;) {
        if (!(*next)->tries.IsDue()) {
            ++next;
        } else {
            const Item item = std::move(*next);
            // Erasing from a deque makes the old iterators invalid, so the walk goes on from the
            // returned one.
            next = queue.erase(next);
            Start(item);
        }
    }
}

// ---- unload -------------------------------------------------------------------------------------

static bool IsUnloadDue(const AudioClipItem& item) {
    // Leaves out items in use and those without a clip, such as ones still downloading.
    if (item.lastReleaseTimeStamp <= 0 || !item.audioClip) return false;
    // Released at 100, such a clip may go from 105 on, however little is loaded. Any other one may
    // go from 1000 on, and only while the total is at least KeptSize.
    if (item.setting.isUnloadNow) return Now() >= item.lastReleaseTimeStamp + ShortUnloadDelay;
    return state.totals.totalAudioClipSize >= KeptSize && Now() >= item.lastReleaseTimeStamp + UnloadDelay;
}

// One a frame.
void AudioClips::UpdateUnloadAudioClip() {
    // Takes the first match in the order of the paths. A failed item goes even while it is in use;
    // its holders still share the object.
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
    // Comes last, because item refers to what this entry holds and may be gone afterwards.
    state.audioClipItemDic.erase(due);
}

void AudioClips::Clear() {
    // The state is swapped out first, so code that runs during Abort finds the new empty one and
    // not the containers being walked.
    const State old = std::exchange(state, {});
    for (const auto& download : old.downloads) download->Abort();
    for (const auto& [path, item] : old.audioClipItemDic) engine::DestroyImmediate(item->audioClip);
}

const AudioClips::Totals& AudioClips::GetTotals() { return state.totals; }

}  // namespace QelEngine::WebGL
