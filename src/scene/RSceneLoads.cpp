/*
 * Loads scenes strictly one at a time from a queue whose front is the one in progress. A request
 * goes through the download, the creation of an empty base scene and the initialization, then
 * leaves the queue and has its callback answered, and the next one starts. Each asynchronous step
 * carries its item and compares it with the front, since a restart may have replaced the queue
 * meanwhile.
 */
#include "scene/RSceneLoads.h"

#include <deque>
#include <memory>
#include <utility>

#include "base/Format.h"
#include "core/WebGLProfiles.h"
#include "engine/Log.h"
#include "scene/RSceneEngine.h"

namespace QelEngine::WebGL {

namespace {

enum class LoadState : int32_t {
    None,
    Loading,
    LoadFail,
    LoadCancel,
    LoadSucc,
    LoadSuccAndActiving,
    Unloaded
};

struct LoadSceneItem {
    std::string sceneName;
    Callback_bool loadComplete;
    LoadState loadState = LoadState::None;
};
using Item = std::shared_ptr<LoadSceneItem>;

struct State {
    bool isInitialized = false;
    std::deque<Item> loadSingleModeQueue;  // the first one is loading
};
State state;

void TryLoadNextScene();

// False for what was asked for before a restart.
bool IsLoading(const Item& item) {
    // Compares the pointers and not the names, so a second request for the same scene isn't taken
    // for the first.
    return !state.loadSingleModeQueue.empty() && state.loadSingleModeQueue.front() == item;
}

void Answer(LoadSceneItem& item, LoadState loadState, bool success) {
    item.loadState = loadState;
    // The callback is moved out before it runs, so the item no longer holds it and can't answer
    // twice. The item has left the queue by now: with nothing else waiting, a LoadScene from
    // within the callback starts at once; otherwise it queues up and the call below starts the one
    // in front.
    engine::Guarded([&] { std::exchange(item.loadComplete, {})(success); });
    TryLoadNextScene();
}

void OnSceneInitialized(const Item& item, const RSceneDatas::Data& sceneData, bool success) {
    // Pops only its own item, or a late answer would throw out a request made after a restart.
    if (IsLoading(item))
        state.loadSingleModeQueue.pop_front();
    else
        engine::LogError(
            base::Format("[RSceneLoads] BigBug!!!!  loadSingleModeQueue队列为空: {0}", item->sceneName));
    if (!success)
        engine::LogError(base::Format("[RSceneLoads] BigBug!!!! 场景初始化失败, {0}, {1}", item->sceneName,
                                      sceneData ? sceneData->Type().fullName : ""));
    WebGLProfiles::OnLoadSceneEnd(item->sceneName);
    Answer(*item, LoadState::LoadSuccAndActiving, success);
}

void OnDownloadComplete(const Item& item, bool success) {
    // A download that ends after a restart stops here, without touching the new queue or telling
    // its callback.
    if (!IsLoading(item)) return;
    if (!success) {
        engine::LogError(base::Format("[RSceneLoads] DownloadScene, 场景基础资源下载失败, {0}, {1}",
                                      item->sceneName, success));
        // Popped before the answer, or TryLoadNextScene would find this failed item in front and
        // never get past it.
        state.loadSingleModeQueue.pop_front();
        return Answer(*item, LoadState::LoadFail, false);
    }
    item->loadState = LoadState::LoadSucc;
    RSceneEngine::TryCreateEmptyBaseScene(Callback([item] {
        RSceneDatas::Data sceneData;
        RSceneDatas::TryGetSceneData(item->sceneName, sceneData);
        RSceneEngine::InitializeScene(item->sceneName, sceneData, Callback_bool([=](bool initialized) {
                                          OnSceneInitialized(item, sceneData, initialized);
                                      }));
    }));
}

// A callback may have started the next one by itself.
void TryLoadNextScene() {
    if (state.loadSingleModeQueue.empty()) return;
    const Item item = state.loadSingleModeQueue.front();
    // Any other state means that the front is already under way, and a second download of it would
    // answer twice.
    if (item->loadState != LoadState::None) return;
    item->loadState = LoadState::Loading;
    WebGLProfiles::OnLoadSceneBegin(item->sceneName);
    RSceneEngine::GetOrCreateSceneDownloader(item->sceneName)
        ->DownloadScene(item->sceneName, [item](bool success) { OnDownloadComplete(item, success); });
}

}  // namespace

void RSceneLoads::Initialize() { state.isInitialized = true; }
// The new state is in place before the old queue is destroyed at the end of the function, so
// whatever the callbacks' destruction sets off meets an empty queue. LoadScene ignores requests
// until Initialize is called again.
void RSceneLoads::OnGameStop() { const State old = std::exchange(state, {}); }

void RSceneLoads::LoadScene(const std::string& sceneName, const Callback_bool& loadComplete) {
    if (!state.isInitialized) return;
    state.loadSingleModeQueue.push_back(std::make_shared<LoadSceneItem>(sceneName, loadComplete));
    // With more than one in the queue, the front is in progress and its Answer will start the
    // next.
    if (state.loadSingleModeQueue.size() == 1) TryLoadNextScene();
}

}  // namespace QelEngine::WebGL
