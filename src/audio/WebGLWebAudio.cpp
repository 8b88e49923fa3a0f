/*
 * Plays each sound on a pooled engine source with a clip from AudioClips. A request checks the
 * clip's setting, takes a source, asks for the clip and joins logicPlayingList; a clip that is
 * there starts at once, otherwise UpdatePlayingList attaches and starts it when the download is
 * done. Sounds that finish, are stopped or fail to load go through End, which returns source and
 * clip before it runs callbacks. OnGameStop instead drops the whole state and runs none.
 */
#include "audio/WebGLWebAudio.h"

#include <algorithm>
#include <deque>
#include <utility>
#include <vector>

#include "audio/AudioSettings.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "delivery/StringPool.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

using Sound = WebGLWebAudio::Sound;
using engine::SceneObject;

static constexpr size_t MaxPooledSources = 50;
static constexpr float ShortestPlay = 1;  // seconds until a sound can count as ended

namespace {

struct State {
    std::vector<engine::Ref<engine::AudioSource>> audioSourcePool;  // idle, their objects inactive
    std::vector<Sound> logicPlayingList;                            // the oldest first
    // Shared rather than local to End, so that a nested End continues the same queue and a restart
    // empties it.
    std::deque<Callback> endCallbacks;                              // about to run
    engine::Ref<SceneObject> webGLAudioRoot;
    bool isInitialized = false;
};

State state;
AudioSettings settings;  // a player's volumes outlive a restart

}  // namespace

// ---- one sound ----------------------------------------------------------------------------------

void WebGLWebAudio::AudioSourceItem::Seek(float time) {
    if (audioSource) audioSource->SetTime(time);
}

void WebGLWebAudio::AudioSourceItem::SetVolume(float value) {
    if (value == volume) return;
    volume = value;
    if (audioSource) audioSource->SetVolume(value);
}

void WebGLWebAudio::AudioSourceItem::TryPlayClip() {
    // A clip still loading leaves the source without one, and a second call must not restart the
    // sound. The source itself has to exist here: UpdatePlayingList checks that, since End takes
    // it away.
    if (!audioSource->Clip() || beginRealPlayTime != 0) return;
    audioSource->Play();
    beginRealPlayTime = QELTime::GetFrameTime();
    // The callback is moved out before it runs, so it runs once, even if it ends this very sound.
    engine::Guarded(std::exchange(playStartCallback, {}));
}

bool WebGLWebAudio::AudioSourceItem::IsPlayEnd() const {
    if (!audioSource) return true;  // somebody destroyed it
    // A sound of 0.3 seconds that started at 10 counts as ended only in a frame after 11.
    return beginRealPlayTime > 0 && QELTime::GetFrameTime() - beginRealPlayTime > ShortestPlay &&
           !audioSource->IsPlaying();
}

// ---- sources ------------------------------------------------------------------------------------

static void TryCreateAudioRoot() {
    if (state.webGLAudioRoot) return;
    engine::Engine& engine = engine::Current();
    state.webGLAudioRoot = engine.Find("GameRoot/WebGLAudio");
    if (state.webGLAudioRoot) return;
    state.webGLAudioRoot = SceneObject::Create("WebGLAudio", engine.Find("GameRoot"));
    engine.KeepOnSceneLoad(state.webGLAudioRoot);
}

static engine::Ref<engine::AudioSource> TakeSource() {
    while (!state.audioSourcePool.empty()) {
        const auto source = std::move(state.audioSourcePool.back());
        state.audioSourcePool.pop_back();
        // An idle source may have been destroyed along with its object; such entries are dropped.
        if (!source) continue;
        source->Owner().SetActive(true);
        return source;
    }
    TryCreateAudioRoot();
    const auto source =
        SceneObject::Create("AudioSource", state.webGLAudioRoot)->AddComponent<engine::AudioSource>();
    source->playOnAwake = false;
    return source;
}

static void GiveBack(const engine::Ref<engine::AudioSource>& source) {
    if (!source) return;
    // The source lets go of the clip first, because End releases the clip right after this.
    source->SetClip(nullptr);
    if (state.audioSourcePool.size() >= MaxPooledSources) return engine::Destroy(&source->Owner());
    source->Owner().SetActive(false);
    state.audioSourcePool.push_back(source);
}

// ---- start and end ------------------------------------------------------------------------------

static Sound TryGetOrCreateAudioSourceItem(const std::string& path, bool isBgm, bool isLoop) {
    const auto* setting = settings.Find(path);
    // This check and the next come before TakeSource, so a refused request leaves no source or
    // clip to give back.
    if (!setting) {
        engine::LogError(
            base::Format("[WebGLWebAudio] TryGetOrCreateAudioSourceItem Error! 找不到音频配置 {0}", path));
        return nullptr;
    }
    if (setting->ext != ".wav" && setting->ext != ".mp3") {
        engine::LogError(
            base::Format("[WebGLWebAudio] TryGetOrCreateAudioSourceItem Error! "
                         "只支持wav和mp3格式，否则ios内存爆炸 {0} {1}",
                         path, setting->ext));
        return nullptr;
    }
    auto sound = std::make_shared<WebGLWebAudio::AudioSourceItem>();
    sound->isBgm = isBgm;
    sound->volume = settings.GetMixVolume(path, isBgm);
    sound->audioSource = TakeSource();
    sound->audioSource->SetLoop(isLoop);
    sound->audioSource->SetVolume(sound->volume);
    sound->clipItem = AudioClips::GetOrLoadAudioClip(*setting, isBgm);
    // The clip may be null while it loads; UpdatePlayingList looks for a source without one and
    // sets it later.
    sound->audioSource->SetClip(sound->clipItem->audioClip);
    return sound;
}

// Takes these sounds out of the list and gives back what they hold before any callback runs, for that may
// start and stop others, or restart the game, which forgets the callbacks still to come.
template <class Condition>
static void End(Condition isEnding) {
    auto& playing = state.logicPlayingList;
    // For a list A, B, C, D in which B and D end, A and C stay in order. The loop below goes
    // backwards, so D's callback is queued before B's.
    const auto ending = std::stable_partition(playing.begin(), playing.end(),
                                              [&](const Sound& sound) { return !isEnding(sound); });
    const std::vector<Sound> ended(ending, playing.end());
    playing.erase(ending, playing.end());
    for (auto sound = ended.rbegin(); sound != ended.rend(); ++sound) {
        GiveBack(std::exchange((*sound)->audioSource, nullptr));
        AudioClips::ReleaseAudioClip((*sound)->clipItem, (*sound)->isBgm);
        (*sound)->playStartCallback = {};
        state.endCallbacks.push_back(std::exchange((*sound)->playEndCallback, {}));
    }
    while (!state.endCallbacks.empty()) {
        // Taken off the queue before it runs. If it calls End again, that call also runs the
        // callbacks still waiting here, and this loop then finds the queue empty.
        const Callback callback = std::move(state.endCallbacks.front());
        state.endCallbacks.pop_front();
        engine::Guarded(callback);
    }
}

Sound WebGLWebAudio::PlayAudioClip(const std::string& path, bool isLoop, const Callback& playEndCallback,
                                   const Callback& playStartCallback) {
    if (!state.isInitialized || settings.audioClipVolume <= 0) return nullptr;
    const Sound sound = TryGetOrCreateAudioSourceItem(path, false, isLoop);
    if (!sound) return nullptr;
    sound->playEndCallback = playEndCallback;
    sound->playStartCallback = playStartCallback;
    // The sound is listed before it starts: a clip that is loaded runs the start callback inside
    // TryPlayClip, and that may already stop sounds.
    state.logicPlayingList.push_back(sound);
    sound->TryPlayClip();
    return sound;
}
Sound WebGLWebAudio::PlayAudioClipInId(int32_t pathId, bool isLoop, const Callback& playEndCallback,
                                       const Callback& playStartCallback) {
    return PlayAudioClip(StringPool::LuaText(pathId), isLoop, playEndCallback, playStartCallback);
}
void WebGLWebAudio::StopAudioClip(const Sound& item) {
    End([&](const Sound& sound) { return sound == item; });
}

void WebGLWebAudio::PlayBgm(const std::string& path) {
    StopBgm();
    if (settings.KeepMutedBgm(path)) return;
    const Sound sound = TryGetOrCreateAudioSourceItem(path, true, true);
    if (!sound) return;
    state.logicPlayingList.push_back(sound);
    sound->TryPlayClip();
}
void WebGLWebAudio::PlayBgmInId(int32_t pathId) { PlayBgm(StringPool::LuaText(pathId)); }
void WebGLWebAudio::StopBgm() {
    settings.muteBgmPath.clear();
    End([](const Sound& sound) { return sound->isBgm; });
}

// ---- volume -------------------------------------------------------------------------------------

void WebGLWebAudio::SetAudioSetting(const engine::Ref<WebGLWXAudioSetting>& setting) {
    settings.SetAudioSetting(setting);
}

float WebGLWebAudio::GetMixVolume(const std::string& path, bool isBgm) {
    return settings.GetMixVolume(path, isBgm);
}

void WebGLWebAudio::SetVolume(float volume, bool isBgm) {
    settings.BaseVolume(isBgm) = volume;
    // Sounds already in play run on at zero volume; PlayAudioClip only refuses new ones then.
    for (const Sound& sound : state.logicPlayingList)
        if (sound->isBgm == isBgm) sound->SetVolume(GetMixVolume(sound->clipItem->setting.path, isBgm));
    if (const std::string path = settings.AudibleBgm(); !path.empty()) PlayBgm(path);
}

// ---- every frame --------------------------------------------------------------------------------

static void UpdatePlayingList() {
    End([](const Sound& sound) { return sound->isError || sound->IsPlayEnd(); });
    const std::vector<Sound> playing = state.logicPlayingList;  // start callbacks change the list
    for (const Sound& sound : playing) {
        // An earlier callback in this loop may have ended this sound, which leaves its source
        // null.
        if (!sound->audioSource || sound->audioSource->Clip()) continue;
        // The failed sound stays listed until the next Update, where End sees isError and runs its
        // end callback.
        if (sound->clipItem->loadState == DownLoadState::DownloadFail) sound->isError = true;
        if (sound->clipItem->loadState != DownLoadState::DownLoadSucc) continue;
        sound->audioSource->SetClip(sound->clipItem->audioClip);
        sound->TryPlayClip();
    }
}

void WebGLWebAudio::Update() {
    if (!state.isInitialized) return;
    // Downloads move first so that a clip finished now can start in this frame, and unloading
    // comes last, after ended sounds have released theirs.
    AudioClips::UpdateDownloadAudioClip();
    UpdatePlayingList();
    AudioClips::UpdateUnloadAudioClip();
}

void WebGLWebAudio::Initialize() { state.isInitialized = true; }

void WebGLWebAudio::OnGameStop() {
    if (!state.isInitialized) return;
    // With the state emptied first, PlayAudioClip answers null until the next Initialize, and the
    // old callbacks are destroyed unrun when this function returns.
    const State old = std::exchange(state, {});
    settings.muteBgmPath.clear();
    engine::DestroyImmediate(old.webGLAudioRoot);
    AudioClips::Clear();
}

}  // namespace QelEngine::WebGL
