/*
 * Runs the change from one scene to the next and forwards questions to the one that is shown.
 * TryCreateEmptyBaseScene finds the root, InitializeScene builds a new scene under it as a Switch,
 * and EndSwitch alone decides whether that becomes the shown scene. All of this lives in `state`,
 * which a restart replaces as a whole. Since scene code may trigger a restart, the steps compare
 * state.change with their own change after such calls. TryStopMsgForLoadScene holds back the
 * server's order while a downloader fetches the scene.
 */
#include "scene/RSceneEngine.h"

#include <map>
#include <utility>
#include <vector>

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELScheduler.h"
#include "core/QELTime.h"
#include "core/WebGLLogs.h"
#include "engine/Engine.h"
#include "engine/Resources.h"
#include "scene/RScene.h"
#include "scene/RSceneLoads.h"

namespace QelEngine::WebGL {

GetSceneNameDelegate RSceneEngine::getSceneNameAction;

namespace {

using Scene = std::shared_ptr<RScene>;

// Its own reference: what sleeps with the scene may restart the client, which lets go of all.
void Release(const Scene scene) {
    if (scene) engine::Guarded([&] { scene->Release(); });
}

// A scene on its way, which is given up with this unless it has been shown.
struct Switch {
    Switch(std::string name, Callback_bool done) : sceneName(std::move(name)), complete(std::move(done)) {}
    Switch(const Switch&) = delete;
    // A change dropped midway, as by a restart, releases its scene here. After a success `next` is
    // null, because EndSwitch has moved it to state.shown.
    ~Switch() { Release(next); }

    const std::string sceneName;
    const Callback_bool complete;
    Scene next = std::make_shared<RScene>();
    // OnBaseAssets compares it with the current frame to report a switch that took longer than
    // one.
    const int frame = QELTime::GetFrameCount();
    const float startTime = engine::Current().time.Realtime();
    size_t createdObjects = 0, objects = 0;
};
using Change = std::shared_ptr<Switch>;

struct State {
    bool isInitialized = false;
    Scene shown;    // null while there is none
    Change change;  // null while nothing is on its way

    bool isEmptySceneCreated = false;  // or asked for
    engine::Ref<engine::Transform> root;
    // Not empty means that the empty scene has been asked for already; later callers only join.
    std::vector<Callback> waitingForRoot;

    engine::Ref<engine::Transform> focusTransform;
    std::map<std::string, std::shared_ptr<RSceneDownloader>> sceneDownloaderDic;
    int64_t nextUnloadUnusedAssetsTime = 0;  // seconds
    int32_t unloadUnusedAssetsTime = 0;
};
State state;

// Kept outside State on purpose: if a restart set it back, task 1 of the old run would pass for
// task 1 of the new one.
int32_t emptySceneNumber = 0;  // of the last one asked for; the task of an earlier run is late

// The neutral answer while there is none.
template <class R, class... A>
R Ask(R (RScene::*question)(A...) const, const std::type_identity_t<A>&... arguments) {
    // The copy keeps the scene alive during the call, even if state.shown is replaced meanwhile.
    const Scene scene = state.shown;
    return scene ? (scene.get()->*question)(arguments...) : R();
}

void DebugLog(const std::string& text) {
    if (RSceneEngine::isLog)
        engine::LogError(base::Format("【RSceneEngine-{0}】{1} ", QELTime::GetFrameCount(), text));
}

}  // namespace

// ---- a scene after another ----------------------------------------------------------------------

namespace {

// Sweeps at most once per interval. With 60 seconds set, a sweep at 100.7 makes the next time 160:
// a switch at 160.0 is still too early, one at 160.5 sweeps again.
void UnloadUnusedAssets() {
    const float now = QELTime::GetFrameTime();
    if (now <= float(state.nextUnloadUnusedAssetsTime)) return;
    engine::Current().UnloadUnusedAssets();
    state.nextUnloadUnusedAssetsTime = int64_t(state.unloadUnusedAssetsTime) + base::TruncToInt(now);
}

// The only end of a switch, whatever happened. One that fails leaves no scene, so that any can be loaded
// anew, the last one, too.
void EndSwitch(const Change& change, bool isBuilt) {
    // A change that has already ended, or was dropped by a restart, is ignored. So a late answer,
    // or an exception thrown by `complete` within Attempt, cannot end it twice.
    if (state.change != change) return;
    Release(state.shown);
    if (!isBuilt) Release(change->next);
    if (state.change != change) return;  // what slept with them has restarted the client
    // Cleared before `complete` is called, so that the callback may start the next switch; WhyNot
    // would refuse it otherwise.
    state.change = nullptr;
    state.shown = isBuilt ? std::exchange(change->next, nullptr) : nullptr;
    if (state.shown) {
        // Set again although Build did so, since the focus may have changed meanwhile and
        // RSceneEngine::SetFocusTransform reaches only the shown scene.
        state.shown->SetFocusTransform(state.focusTransform);
        UnloadUnusedAssets();
    }
    change->complete(isBuilt);
}

// An exception becomes a failed switch. Otherwise state.change would stay set and every later
// InitializeScene would be refused.
template <class F>
void Attempt(const Change& change, F step) {
    try {
        step();
    } catch (const std::exception& e) {
        engine::LogException(e.what());
        EndSwitch(change, false);
    }
}

// Missing base assets are only logged: the scene is shown all the same, and the caller gets true.
void OnBaseAssets(const Change& change, bool success) {
    if (!success)
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format("[RSceneEngine] InitializeScene，基础资源加载失败，将导致渲染问题: {0}",
                         change->sceneName));
    if (change->frame != QELTime::GetFrameCount())
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format(
                "[RSceneEngine] InitializeScene，BigBug!!! 未能在一帧内完成切场景可能导致问题，请检查: {0}",
                change->sceneName));
    engine::LogInfo(
        base::Format("[RSceneEngine] {0}: {1} objects, {2} of them new, shown after {3} ms",
                     change->sceneName, change->objects, change->createdObjects,
                     base::TruncToInt((engine::Current().time.Realtime() - change->startTime) * 1000)));
    EndSwitch(change, true);
}

size_t CountObjects(const RSceneData& data) {
    return data.renderers.size() + data.effects.size() + data.cameras.size() + data.lights.size() +
           data.reflectionProbes.size() + data.emptys.size();
}

// What wakes or sleeps meanwhile may restart the client.
void Build(const Change& change, const RSceneDatas::Data& sceneData) {
    const auto root = state.root;
    root->Owner().SetName(base::Format("Main({0})", change->sceneName));
    // The old scene lets go of its renderers before the new one is initialized, so that their
    // objects can serve again. It is released as a whole only in EndSwitch.
    if (const Scene old = state.shown) {
        old->ReleaseRenderers();
        old->SetFocusTransform(nullptr);
    }
    if (state.change != change) return;
    const Scene next = change->next;
    const size_t objectsBefore = root->Owner().Children().size();
    next->Initialize(root, sceneData, change->sceneName);
    if (state.change != change) return;
    change->objects = CountObjects(*sceneData);
    // The growth of the root's children tells what could not be reused: 400 before and 450 after,
    // for a scene of 600 objects, means 50 new ones.
    change->createdObjects = root->Owner().Children().size() - objectsBefore;
    next->SetFocusTransform(state.focusTransform);
    // Held weakly, so that an answer arriving late neither keeps a dropped change alive nor
    // finishes it.
    next->StartLoadBaseAssets([waiting = std::weak_ptr(change)](bool success) {
        if (const Change built = waiting.lock()) OnBaseAssets(built, success);
    });
}

// Whoever opened another scene of the engine has taken the root with all below.
void EndWithRoot() {
    // A root that was never set has instance id 0; one that was destroyed tests false but keeps
    // its id. Only the second case ends the scenes.
    if (state.root || state.root.InstanceId() == 0) return;
    state.root = nullptr;
    // EndSwitch gets a copy, because it takes a reference and clears state.change itself.
    if (state.change)
        EndSwitch(Change(state.change), false);
    else
        Release(std::exchange(state.shown, nullptr));
}

// An empty text means that nothing stands against the switch.
std::string WhyNot(const std::string& sceneName, const RSceneDatas::Data& sceneData) {
    if (!sceneData) return "[RSceneEngine] InitializeScene失败，场景数据不存在: " + sceneName;
    if (!state.root) return "[RSceneEngine] no empty scene to build in: " + sceneName;
    if (state.change) return "[RSceneEngine] another scene is being built: " + sceneName;
    return {};
}

}  // namespace

void RSceneEngine::InitializeScene(const std::string& sceneName, const RSceneDatas::Data& sceneData,
                                   const Callback_bool& complete) {
    // Comes first, because a shown scene whose root is gone would otherwise match by name below
    // and be reported as shown.
    EndWithRoot();
    if (const std::string reason = WhyNot(sceneName, sceneData); !reason.empty()) {
        engine::LogError(reason);
        return complete(false);
    }
    if (state.shown && state.shown->GetSceneName() == sceneName) return complete(true);
    // Stored before Build runs, since Build and EndSwitch go on only while state.change is this
    // very change.
    const Change change = state.change = std::make_shared<Switch>(sceneName, complete);
    Attempt(change, [&] { Build(change, sceneData); });
}

// ---- the service --------------------------------------------------------------------------------

void RSceneEngine::Initialize() {
    RSceneLoads::Initialize();
    state.isInitialized = true;
}

// The scene being built is updated as well, so that its loads can proceed. An exception there
// fails the switch, and the captured copy keeps the scene alive if the step ends the change.
void RSceneEngine::Update() {
    EndWithRoot();
    if (const Scene shown = state.shown) shown->Update();
    if (const Change change = state.change) Attempt(change, [next = change->next] { next->Update(); });
}

void RSceneEngine::OnGameStop() {
    // The state is emptied before anything is released, so code that runs during the release finds
    // neither a scene nor a change. The `complete` of a pending change is not called.
    State old = std::exchange(state, {});
    Release(old.shown);
    old.change = nullptr;
    getSceneNameAction = {};
    RSceneDatas::OnGameStop();
    RSceneLoads::OnGameStop();
    RSceneNodeTree::OnGameStop();
}

// ---- the empty scene ----------------------------------------------------------------------------

static const std::string EmptyScene = "empty";

static void OpenEmptyScene();

// The waiters are answered even if no root was found; InitializeScene then logs the reason and
// answers false.
static void OnEmptySceneOpen(bool isKnown) {
    EndWithRoot();
    const auto& open = engine::Current().resources->scenes.OpenBase();
    if (isKnown && open.name != EmptyScene) return OpenEmptyScene();  // another took its place at once
    // Not one of the UI's objects or of an additive scene's, which may have any name.
    for (const auto& object : open.roots)
        if (!state.root && object && object->Name() == "Main" && object->IsActive())
            state.root = &object->Transform();
    if (!state.root) engine::LogError("[RSceneEngine] the scene \"empty\" has no object \"Main\"");
    // The list is taken out first, so a callback that asks for the empty scene again starts a new
    // request rather than joining this one.
    for (const Callback& complete : std::exchange(state.waitingForRoot, {}))
        engine::Guarded([&] { complete(); });
}

static void OpenEmptyScene() {
    const bool isKnown = engine::Current().resources->scenes.LoadBeneath(EmptyScene);
    // Only the task of the latest request counts: when 4 has been asked for, the task of 3 does
    // nothing.
    QELScheduler::Instance().Delay([isKnown, number = ++emptySceneNumber] {
        if (number == emptySceneNumber && state.isInitialized) OnEmptySceneOpen(isKnown);
    });
}

// Before Initialize the call is dropped and `complete` is never called.
void RSceneEngine::TryCreateEmptyBaseScene(const Callback& complete) {
    if (!state.isInitialized) return;
    EndWithRoot();
    // A root that is about to go is none.
    if (state.root && !engine::Current().resources->scenes.IsSingleWaiting()) return complete();
    state.waitingForRoot.push_back(complete);
    if (state.waitingForRoot.size() > 1) return;
    state.isEmptySceneCreated = true;
    OpenEmptyScene();
}

// The downloader stays in the map until a restart, so later requests for the name find its state
// and its result.
std::shared_ptr<RSceneDownloader> RSceneEngine::GetOrCreateSceneDownloader(const std::string& sceneName) {
    std::shared_ptr<RSceneDownloader>& downloader = state.sceneDownloaderDic[sceneName];
    if (!downloader) downloader = std::make_shared<RSceneDownloader>();
    return downloader;
}

// ---- the server's order -------------------------------------------------------------------------

// Empty for an unknown one, and when the scripts fail: the order must reach them in any case.
static std::string SceneNameOf(int32_t sceneId) {
    std::optional<std::string> name;
    engine::Guarded([&] { name = RSceneEngine::getSceneNameAction(sceneId); });
    return name.value_or("");
}

// False lets the order through now. IsDownloaded also holds after a failure, so a scene whose
// preload failed doesn't hold the order back a second time.
bool RSceneEngine::TryStopMsgForLoadScene(int32_t, int32_t sceneId,
                                          const std::function<void(bool)>& setStop) {
    if (!state.isEmptySceneCreated) return false;
    const std::string name = SceneNameOf(sceneId);
    if (name.empty()) return false;
    const auto downloader = GetOrCreateSceneDownloader(name);
    if (downloader->IsDownloaded()) return false;
    // Must precede the download, which may answer inside the call. The other way round, the false
    // would come first and the messages would stay stopped.
    setStop(true);
    DebugLog(
        base::Format("[RSceneEngine] "
                     "TryStopMsgForLoadScene，接收到服务器转场景，停止协议处理，进行基础资源预加载: {0}, {1}",
                     sceneId, name));
    // The messages go on whether the preload succeeded or not. The captures are copies, as the
    // caller's arguments may be gone by the time of the answer.
    downloader->DownloadSceneInTime(name, [=](bool success) {
        DebugLog(
            base::Format("[RSceneEngine] TryStopMsgForLoadScene: 基础资源预加载完成，继续处理协议， {0}, {1}",
                         sceneId, success));
        try {
            setStop(false);
        } catch (const std::exception& e) {
            engine::LogError(e.what());
        }
    });
    return true;
}

// ---- the scene that is shown --------------------------------------------------------------------

void RSceneEngine::SetUnloadUnusedAssetsTime(int32_t seconds) { state.unloadUnusedAssetsTime = seconds; }

// Kept in the state too, so that a scene built later receives it.
void RSceneEngine::SetFocusTransform(const engine::Ref<engine::Transform>& transform) {
    state.focusTransform = transform;
    if (state.shown) state.shown->SetFocusTransform(transform);
}
// Not kept, unlike the focus: only the scene shown at this moment hears of it.
void RSceneEngine::SetCullingDistanceFactor(float factor) {
    if (state.shown) state.shown->SetCullingDistanceFactor(factor);
}
void RSceneEngine::SetLinkTransformActive(const std::string& name, bool isActive) {
    Ask(&RScene::SetLinkTransformActive, name, isActive);
}

engine::Ref<engine::Transform> RSceneEngine::GetLinkTransform(const std::string& name) {
    return Ask(&RScene::GetLinkTransform, name);
}
engine::Ref<engine::ReflectionProbe> RSceneEngine::GetReflectionProbe() {
    return Ask(&RScene::GetReflectionProbe);
}
engine::Ref<Kestrel::MinimapCamera> RSceneEngine::GetMinimapCamera() {
    return Ask(&RScene::GetMinimapCamera);
}
engine::Ref<engine::Light> RSceneEngine::GetHeroLight() { return Ask(&RScene::GetHeroLight); }
engine::Vector3 RSceneEngine::GetShadowLightRotation() { return Ask(&RScene::GetShadowLightRotation); }
// Zeros can mean a real place as well as no scene, so the result alone doesn't tell whether one is
// shown.
engine::Vector2 RSceneEngine::TransformWorldToMinimapUV(engine::Vector3 position) {
    return Ask(&RScene::TransformWorldToMinimapUV, position);
}
engine::Vector3 RSceneEngine::TransformMinimapUVToWorld(engine::Vector2 uv) {
    return Ask(&RScene::TransformMinimapUVToWorld, uv);
}

}  // namespace QelEngine::WebGL
