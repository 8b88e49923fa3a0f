/*
 * Takes requests for engine scenes from archive download to the caller's answer, through one
 * shared state. LoadScene queues a single scene or files an additive one by name; Start asks for
 * the archives, OnArchive counts them in and opens the scene, and a delayed Finish reports
 * success. Fail is the other way out. Both end in Answer, which lets the next single scene start.
 * A loaded item keeps its archive references until its scene has closed or is surplus, or until
 * low memory makes it drop them early.
 */
#include "scene/SceneLoads.h"

#include <deque>
#include <map>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/Format.h"
#include "core/QELScheduler.h"
#include "core/SystemInfos.h"
#include "core/WebGLProfiles.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLMemory.h"
#include "engine/Engine.h"
#include "engine/Resources.h"

namespace QelEngine::WebGL {

using engine::SceneMode;

namespace {

// None marks a single scene that still waits in the queue, which StartNextSingle relies on.
// LoadSucc covers the time between opening the scene and the delayed Finish.
enum class LoadState : int32_t {
    None,
    Loading,
    LoadFail,
    LoadCancel,
    LoadSucc,
    LoadSuccAndActiving,
    Unloaded
};

struct SceneItem {
    std::string engineSceneBundleName, engineSceneName;
    SceneMode loadSceneMode = SceneMode::Single;
    Callback_bool loadComplete;
    LoadState loadState = LoadState::None;
    std::vector<std::string> useAbNames;  // archives that it holds a reference on
    size_t waitingCount = 0;              // archives that haven't arrived
    bool isFailed = false;
};
using Item = std::shared_ptr<SceneItem>;

struct State {
    bool isInitialized = false;
    std::deque<Item> loadSingleModeQueue;  // the first one is loading
    std::vector<Item> loadedSingleScenes;  // the oldest first
    std::map<std::string, Item> additiveSceneDic;
};
State state;

// False for what was asked for before a restart.
bool IsLoading(const Item& item) {
    // Compares the items themselves, not their names, so a new request for the same scene isn't
    // mistaken for an old one whose archives arrive after OnGameStop.
    if (item->loadSceneMode == SceneMode::Single)
        return !state.loadSingleModeQueue.empty() && state.loadSingleModeQueue.front() == item;
    const auto found = state.additiveSceneDic.find(item->engineSceneName);
    return found != state.additiveSceneDic.end() && found->second == item;
}

std::string Describe(const char* text, const SceneItem& item) {
    return base::Format(text, item.engineSceneBundleName, item.engineSceneName,
                        item.loadSceneMode == SceneMode::Single ? "Single" : "Additive");
}

// ---- archives of loaded scenes ------------------------------------------------------------------

void ReleaseArchives(SceneItem& item) {
    // The list is emptied before the first release, so a second call for the same item gives
    // nothing back twice.
    for (const std::string& name : std::exchange(item.useAbNames, {}))
        WebGLBundleCache::ReleaseAssetBundle(name);
}

// What was loaded from them stays. Those that others use, too, remain.
void DropArchiveData(SceneItem& item) {
    // Runs backwards because erasing moves the later entries down. An archive that was dropped
    // leaves the list, or ReleaseArchives would give its reference back again.
    for (size_t i = item.useAbNames.size(); i-- > 0;)
        if (WebGLBundleCache::TryAssetBundleUnloadFalse(item.useAbNames[i]))
            item.useAbNames.erase(item.useAbNames.begin() + ptrdiff_t(i));
}

size_t KeptSingleScenes() {
    switch (WebGLMemory::memoryCapacity) {
        case MemoryCapacity::Big:
            return 10;
        case MemoryCapacity::Normal:
            return 3;
        case MemoryCapacity::Low:
            break;
    }
    return 0;
}

// Gives back the archives of the oldest single scenes beyond the number kept. With five loaded at
// Normal capacity three are kept, so the surplus is 2 and the first two go. Items named
// "empytscene" go in any case and don't use up the surplus, though they count in the total.
void UnloadOldSingleScenes() {
    if (!SystemInfos::s_isAssetBundle) return;
    const size_t loaded = state.loadedSingleScenes.size(), kept = KeptSingleScenes();
    size_t surplus = loaded > kept ? loaded - kept : 0;
    std::vector<Item> old;
    std::erase_if(state.loadedSingleScenes, [&](const Item& item) {
        if (item->engineSceneName != "empytscene") {
            if (surplus == 0) return false;
            --surplus;
        }
        old.push_back(item);
        return true;
    });
    for (const Item& item : old) ReleaseArchives(*item);
}

// Those that somebody unloaded, or that went when a single scene opened.
void ForgetClosedScenes() {
    // Only items that reached LoadSuccAndActiving are looked at: one that is still loading isn't
    // open yet and would be taken for closed. The references are given back after the walk, when
    // the map no longer changes.
    std::vector<Item> closed;
    std::erase_if(state.additiveSceneDic, [&](const auto& known) {
        const SceneItem& item = *known.second;
        const bool isClosed = item.loadState == LoadState::LoadSuccAndActiving &&
                              !engine::Current().resources->scenes.IsOpen(item.engineSceneName);
        if (isClosed) closed.push_back(known.second);
        return isClosed;
    });
    for (const Item& item : closed) ReleaseArchives(*item);
}

// ---- loading ------------------------------------------------------------------------------------

void Start(const Item& item);

// A callback may have started the next one by itself.
void StartNextSingle() {
    if (!state.isInitialized || state.loadSingleModeQueue.empty()) return;
    // A copy, because the queue may drop its own pointer while Start still uses the item. Any
    // state but None means that the front scene is under way already.
    const Item next = state.loadSingleModeQueue.front();
    if (next->loadState != LoadState::None) return;
    UnloadOldSingleScenes();
    Start(next);
}

// Taking the callback out first means it can run only once. It runs before the next single scene
// starts; if it calls LoadScene on an empty queue, that scene starts at once, and the
// StartNextSingle below finds it loading and leaves it alone.
void Answer(SceneItem& item, bool success) {
    engine::Guarded([&] { std::exchange(item.loadComplete, {})(success); });
    if (item.loadSceneMode == SceneMode::Single) StartNextSingle();
}

void Fail(SceneItem& item) {
    item.loadState = LoadState::LoadFail;
    ReleaseArchives(item);
    engine::LogError(Describe("[SceneLoads] LoadSceneInSceneItem Fail, {0}, {1}, {2}", item));
    // The item must leave its container before the callback runs, so that the callback can ask for
    // the same additive scene again without an exception.
    if (item.loadSceneMode == SceneMode::Additive)
        state.additiveSceneDic.erase(item.engineSceneName);
    else
        state.loadSingleModeQueue.pop_front();  // the others needn't wait for ever
    Answer(item, false);
}

void Finish(const Item& item) {
    // Between OpenScene and this delayed call OnGameStop may have cleared the state. The item is
    // then in neither container, and popping the queue would remove somebody else's request.
    if (!IsLoading(item) || item->loadState != LoadState::LoadSucc) return;
    if (item->loadSceneMode == SceneMode::Single) {
        state.loadSingleModeQueue.pop_front();
        state.loadedSingleScenes.push_back(item);
    }
    WebGLProfiles::OnLoadSceneEnd(item->engineSceneName);
    item->loadState = LoadState::LoadSuccAndActiving;
    // At low memory the archives go as soon as the scene is open. Those that others still use stay
    // listed, and Update tries them again.
    if (WebGLMemory::memoryCapacity == MemoryCapacity::Low) DropArchiveData(*item);
    Answer(*item, true);
}

// An archive without the scene is a failure like a missing one.
bool OpenScene(const SceneItem& item) {
    const auto archive = WebGLBundleCache::PeekAssetBundle(item.engineSceneBundleName);
    return engine::Current().resources->scenes.Load(archive, item.engineSceneName, item.loadSceneMode);
}

void OnArchive(const Item& item, const std::string& name, bool success) {
    // Nobody owns the item any more, so an archive that still arrives for it is given back here; a
    // failed one left no reference to return.
    if (!IsLoading(item)) {
        if (success) WebGLBundleCache::ReleaseAssetBundle(name);
        return;
    }
    if (success)
        item->useAbNames.push_back(name);
    else
        item->isFailed = true;
    // Even after a failure the rest is awaited, so that Fail finds every reference in the list.
    // With three archives of which the first fails, the count goes 2, 1, 0 and the item fails only
    // at 0.
    if (--item->waitingCount > 0) return;
    if (item->isFailed || !OpenScene(*item)) return Fail(*item);
    item->loadState = LoadState::LoadSucc;
    QELScheduler::Instance().Delay([item] { Finish(item); });
}

void Start(const Item& item) {
    std::vector<std::string> names{item->engineSceneBundleName};
    const auto& dependencies = WebGLAssetBundleManifest::GetABDepList(item->engineSceneBundleName);
    names.insert(names.end(), dependencies.begin(), dependencies.end());
    item->loadState = LoadState::Loading;
    // Set for the whole list before the first download: if an archive answered at once with a
    // smaller count, the scene would be opened without the others.
    item->waitingCount = names.size();
    WebGLProfiles::OnLoadSceneBegin(item->engineSceneName);
    for (const std::string& name : names)
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [item, name](const engine::Ref<engine::Archive>&, LoadResult result) {
                OnArchive(item, name, result == LoadResult::Succ);
            },
            LoadPriority::WxSync, LoadRequester::Scene);
}

}  // namespace

void SceneLoads::LoadScene(const std::string& bundleName, const std::string& sceneName,
                           SceneMode loadSceneMode, const Callback_bool& loadComplete) {
    if (!state.isInitialized) return;
    auto item = std::make_shared<SceneItem>(SceneItem{.engineSceneBundleName = bundleName,
                                                      .engineSceneName = sceneName,
                                                      .loadSceneMode = loadSceneMode,
                                                      .loadComplete = loadComplete});
    if (loadSceneMode == SceneMode::Additive) {
        // Closed scenes must be forgotten first, or their names would still block a new load. The
        // name alone is the key, so the same scene name from another archive is refused, too, also
        // while the first is still loading.
        ForgetClosedScenes();
        if (!state.additiveSceneDic.try_emplace(sceneName, item).second)
            throw std::invalid_argument("the additive scene " + sceneName + " is there already");
        return Start(item);
    }
    state.loadSingleModeQueue.push_back(item);
    // With more than one in the queue the new scene waits its turn, and Answer starts it when
    // those before it have ended.
    if (state.loadSingleModeQueue.size() == 1) StartNextSingle();
}

void SceneLoads::UnloadScene(const std::string& sceneName) {
    engine::LogError(base::Format("UnloadScene 暂不支持 {0}", sceneName));
}

// ---- the service --------------------------------------------------------------------------------

void SceneLoads::Initialize() { state.isInitialized = true; }

void SceneLoads::OnGameStop() {
    // Clears the queues and the initialized flag without calling back. Downloads under way keep
    // their items alive through their lambdas, and IsLoading tells them that they are no longer
    // wanted.
    auto old = std::exchange(state, {});
    totalLoadTimes = 0;
    totalLoadMeshSize = 0;
}

void SceneLoads::Update() {
    if (!state.isInitialized) return;
    ForgetClosedScenes();
    if (WebGLMemory::memoryCapacity != MemoryCapacity::Low) return;
    // Walks a copy of the list, but the items are shared, so what is dropped here is gone from the
    // listed scenes as well.
    for (const Item& item : std::vector(state.loadedSingleScenes)) DropArchiveData(*item);
}

}  // namespace QelEngine::WebGL
