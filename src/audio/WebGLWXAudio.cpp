/*
 * Does the bookkeeping for sounds in play and starts no audio itself. A request finds its setting,
 * reuses an idle item of the same path or makes a new one, and appends it to state.playingList.
 * Update then stamps the start time of new items, drops the ended ones and thins out the idle
 * pool. Stopping a sound only marks its item and takes it off the list; callbacks are stored but
 * not run here.
 */
#include "audio/WebGLWXAudio.h"

#include <algorithm>
#include <utility>

#include "audio/AudioSettings.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "core/WebGLLogs.h"
#include "delivery/StringPool.h"

using QelEngine::QELTime;
using namespace QelEngine::WebGL;

using Item = WebGLWXAudio::Item;

static constexpr float timeOutEndTimeLengthRatio = 2;
static constexpr float ShortestTimeOut = 3;  // seconds
static constexpr int32_t WarningStep = 100;

namespace {

struct State {
    std::vector<Item> playingList;  // the oldest first
    int32_t minWarmingTotalAudioClipCount = -1;
    bool isInitialized = false;
};

State state;
AudioSettings settings;  // a player's volumes outlive a restart

}  // namespace

// ---- one sound ----------------------------------------------------------------------------------

void WebGLWXAudio::ClipItem::Play() {
    // Update calls this in every frame, so only a call that finds isPlaying false sets playTime.
    // Otherwise the start would move along with the clock and IsTimedOut would never end a sound.
    if (std::exchange(isPlaying, true)) return;
    isEnded = false;
    playTime = QELTime::GetFrameTime();
}

void WebGLWXAudio::ClipItem::Stop() {
    isPlaying = false;
    isEnded = true;
}

void WebGLWXAudio::ClipItem::Destroy() const {
    --totalAudioClipCount;
    totalAudioClipSize -= audioClipSize;
    // Logs when the count falls to the level, then lowers the level by 100 so that further drops
    // stay quiet: one message at -1, the next at -101.
    if (totalAudioClipCount > state.minWarmingTotalAudioClipCount) return;
    state.minWarmingTotalAudioClipCount -= WarningStep;
    WebGLLogs::LogError(
        WebGLLogType::Error_One,
        base::Format("[WebGLWxAudio] 音频数量异常，小于0，可能微信又出Bug！{0}", totalAudioClipCount));
}

// ---- start and end ------------------------------------------------------------------------------

static std::string GetAudioQualityPath(const std::string& path) {
    // An unknown path comes back unchanged, which leaves it to TryCreateClipItem to report it.
    const auto* setting = settings.Find(path);
    return setting && !setting->lowQualityPath.empty() ? setting->lowQualityPath : path;
}

static float GetAudioLength(const std::string& path) {
    const auto* setting = settings.Find(path);
    return setting ? setting->length : 0;
}

static Item TryCreateClipItem(const std::string& path, bool isBgm, bool isLoop, float length) {
    const auto* setting = settings.Find(path);
    if (!setting) {
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            base::Format("[TryCreateClipItem] Error! 找不到音频配置 {0}", path));
        return nullptr;
    }
    Item item;
    if (const auto idle = WebGLWXAudio::audioClipPool.find(path);
        idle != WebGLWXAudio::audioClipPool.end() && !idle->second.empty()) {
        item = std::move(idle->second.back());
        idle->second.pop_back();
        // An idle item may still be marked as ended. Play clears the mark, or the next Update
        // would drop the item again.
        item->Play();
    } else {
        item = std::make_shared<WebGLWXAudio::ClipItem>();
        item->path = path;
        item->length = length;
        item->audioClipSize = setting->size;
    }
    item->isBgm = isBgm;
    item->loop = isLoop;
    item->volume = settings.GetMixVolume(path, isBgm);
    state.playingList.push_back(item);
    return item;
}

template <class Condition>
static void Stop(Condition isStopped) {
    std::erase_if(state.playingList, [&](const Item& item) {
        if (!isStopped(item)) return false;
        item->Stop();
        return true;
    });
}

Item WebGLWXAudio::PlayAudioClip(const std::string& path, bool isLoop, const Callback& playEndCallback,
                                 const Callback& playStartCallback) {
    if (!state.isInitialized || settings.audioClipVolume <= 0) return nullptr;
    // The clip is looked up by its low-quality path where there is one, but the length by the path
    // that was asked for.
    const Item item = TryCreateClipItem(GetAudioQualityPath(path), false, isLoop, GetAudioLength(path));
    if (!item) return nullptr;
    item->playEndCallback = playEndCallback;
    item->playStartCallback = playStartCallback;
    return item;
}
Item WebGLWXAudio::PlayAudioClipInId(int32_t pathId, bool isLoop, const Callback& playEndCallback,
                                     const Callback& playStartCallback) {
    return PlayAudioClip(StringPool::LuaText(pathId), isLoop, playEndCallback, playStartCallback);
}
void WebGLWXAudio::StopAudioClip(const Item& item) {
    // A null item matches nothing, since the list holds no null.
    Stop([&](const Item& playing) { return playing == item; });
}

void WebGLWXAudio::PlayBgm(const std::string& path) {
    StopBgm();
    const std::string file = GetAudioQualityPath(path);
    // Music loops and passes 0 as its length; either keeps IsTimedOut from ending it.
    if (!settings.KeepMutedBgm(file)) TryCreateClipItem(file, true, true, 0);
}
void WebGLWXAudio::PlayBgmInId(int32_t pathId) { PlayBgm(StringPool::LuaText(pathId)); }
void WebGLWXAudio::StopBgm() {
    settings.muteBgmPath.clear();
    Stop([](const Item& item) { return item->isBgm; });
}

// ---- volume -------------------------------------------------------------------------------------

void WebGLWXAudio::SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting) {
    settings.SetAudioSetting(setting);
}

void WebGLWXAudio::SetVolume(float volume, bool isBgm) {
    settings.BaseVolume(isBgm) = volume;
    for (const Item& item : state.playingList)
        if (item->isBgm == isBgm) item->volume = settings.GetMixVolume(item->path, isBgm);
    // The path needs a string of its own, because PlayBgm first clears settings.muteBgmPath.
    if (const std::string path = settings.AudibleBgm(); !path.empty()) PlayBgm(path);
}

// ---- every frame --------------------------------------------------------------------------------

static bool IsTimedOut(const WebGLWXAudio::ClipItem& item) {
    if (item.loop || item.length <= 0 || item.playTime <= 0) return false;
    const float played = QELTime::GetFrameTime() - item.playTime;
    // A sound of 1 second is ended after 3 seconds, the shortest wait, and one of 5 seconds after
    // 10.
    return played >= std::max(item.length * timeOutEndTimeLengthRatio, ShortestTimeOut);
}

static void TryUpdateAudioClipEnd() {
    std::erase_if(state.playingList, [](const Item& item) {
        if (!item->isEnded && IsTimedOut(*item)) item->Stop();
        return item->isEnded && !item->loop;
    });
}

// One path a frame is emptied.
static void TryUpdateUnloadClip() {
    // With the fraction cut off, an unloadTime of 11 isn't due at 10.9 but at 11.
    const int32_t now = base::TruncToInt(QELTime::GetFrameTime());
    auto& pool = WebGLWXAudio::audioClipPool;
    for (auto idle = pool.begin(); idle != pool.end(); ++idle) {
        std::erase_if(idle->second, [now](const Item& item) {
            if (item->unloadTime > now) return false;
            item->Destroy();
            return true;
        });
        if (!idle->second.empty()) continue;
        // Erasing the entry invalidates the iterator, so the loop can't go on from it.
        pool.erase(idle);
        return;
    }
}

void WebGLWXAudio::Update() {
    // Play comes before the end check, which ignores items whose playTime isn't set.
    for (const Item& item : state.playingList)
        if (!item->isEnded) item->Play();
    TryUpdateAudioClipEnd();
    TryUpdateUnloadClip();
}

void WebGLWXAudio::Initialize() { state.isInitialized = true; }

void WebGLWXAudio::OnGameStop() {
    const State old = std::exchange(state, {});
    for (const Item& item : old.playingList) {
        item->Stop();
        item->Destroy();
    }
    for (const auto& [path, items] : std::exchange(audioClipPool, {}))
        for (const Item& item : items) item->Destroy();
    settings.SetAudioSetting(nullptr);
    // Destroy may have lowered the warning level in the new state, so that is reset once more, and
    // the totals only after the last Destroy.
    state = {};
    totalAudioClipCount = totalAudioClipSize = 0;
}
