#include "scene/RSceneEngine.h"

#include <array>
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

struct State {
    std::array<Scene, 2> scenes;  // null while stopped
    size_t curActiveSceneIndex = 0;
    bool isSwitching = false;

    bool isEmptySceneCreated = false;  // or asked for
    engine::Ref<engine::Transform> root;
    std::vector<Callback> waitingForRoot;

    engine::Ref<engine::Transform> focusTransform;
    std::map<std::string, std::shared_ptr<RSceneDownloader>> sceneDownloaderDic;
    int64_t nextUnloadUnusedAssetsTime = 0;  // seconds
    int32_t unloadUnusedAssetsTime = 0;
};
State state;

int32_t emptySceneNumber = 0;  // of the last one asked for; the task of an earlier run is late

const Scene& Active() { return state.scenes[state.curActiveSceneIndex]; }

// The neutral answer while there is none.
template <class R, class... A>
R Ask(R (RScene::*question)(A...) const, const std::type_identity_t<A>&... arguments) {
    const Scene scene = Active();
    return scene ? (scene.get()->*question)(arguments...) : R();
}

void DebugLog(const std::string& text) {
    if (RSceneEngine::isLog)
        engine::LogError(base::Format("【RSceneEngine-{0}】{1} ", QELTime::GetFrameCount(), text));
}

}  // namespace

// ---- the service --------------------------------------------------------------------------------

void RSceneEngine::Initialize() {
    RSceneLoads::Initialize();
    for (Scene& scene : state.scenes)
        if (!scene) scene = std::make_shared<RScene>();
}

void RSceneEngine::Update() {
    for (const Scene& scene : std::array(state.scenes))
        if (scene) scene->Update();
}

void RSceneEngine::OnGameStop() {
    const State old = std::exchange(state, {});
    for (const Scene& scene : old.scenes)
        if (scene) scene->Release();
    getSceneNameAction = {};
    RSceneDatas::OnGameStop();
    RSceneLoads::OnGameStop();
    RSceneNodeTree::OnGameStop();
}

// ---- the empty scene ----------------------------------------------------------------------------

// Not one of the UI's objects, which may have any name.
static engine::Ref<engine::Transform> FindRoot() {
    for (const auto& object : engine::Current().Roots())
        if (object->Name() == "Main" && object->IsActive()) return &object->Transform();
    return nullptr;
}

static void OnEmptySceneOpen() {
    state.root = FindRoot();
    if (!state.root) engine::LogError("[RSceneEngine] the scene \"empty\" has no object \"Main\"");
    for (const Callback& complete : std::exchange(state.waitingForRoot, {}))
        engine::Guarded([&] { complete(); });
}

void RSceneEngine::TryCreateEmptyBaseScene(const Callback& complete) {
    if (!Active()) return;
    if (state.root || state.isSwitching) return complete();
    state.waitingForRoot.push_back(complete);
    if (state.waitingForRoot.size() > 1) return;
    // Whoever opened another scene of the engine has destroyed the root and all below.
    for (const Scene& scene : state.scenes) scene->Release();
    state.isEmptySceneCreated = true;
    engine::Current().resources->scenes.Load("empty", engine::SceneMode::Single);
    QELScheduler::Instance().Delay([number = ++emptySceneNumber] {
        if (number == emptySceneNumber && Active()) OnEmptySceneOpen();
    });
}

// ---- a scene after another ----------------------------------------------------------------------

namespace {

struct Switch {
    std::string sceneName;
    Callback_bool complete;
    int frame = QELTime::GetFrameCount();
    float startTime = engine::Current().time.Realtime();
    size_t createdObjects = 0, objects = 0;
};

void UnloadUnusedAssets() {
    const float now = QELTime::GetFrameTime();
    if (now <= float(state.nextUnloadUnusedAssetsTime)) return;
    engine::Current().UnloadUnusedAssets();
    state.nextUnloadUnusedAssetsTime = int64_t(state.unloadUnusedAssetsTime) + base::TruncToInt(now);
}

void OnBaseAssets(const Switch& change, bool success) {
    const Scene old = Active();
    old->Release();
    if (Active() != old) return;  // what slept with it has restarted the client
    state.curActiveSceneIndex = 1 - state.curActiveSceneIndex;
    state.isSwitching = false;
    Active()->SetFocusTransform(state.focusTransform);
    if (!success)
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format("[RSceneEngine] InitializeScene，基础资源加载失败，将导致渲染问题: {0}",
                         change.sceneName));
    if (change.frame != QELTime::GetFrameCount())
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format(
                "[RSceneEngine] InitializeScene，BigBug!!! 未能在一帧内完成切场景可能导致问题，请检查: {0}",
                change.sceneName));
    engine::LogInfo(
        base::Format("[RSceneEngine] {0}: {1} objects, {2} of them new, shown after {3} ms", change.sceneName,
                     change.objects, change.createdObjects,
                     base::TruncToInt((engine::Current().time.Realtime() - change.startTime) * 1000)));
    UnloadUnusedAssets();
    change.complete(true);
}

size_t CountObjects(const RSceneData& data) {
    return data.renderers.size() + data.effects.size() + data.cameras.size() + data.lights.size() +
           data.reflectionProbes.size() + data.emptys.size();
}

}  // namespace

static std::string WhyNot(const std::string& sceneName, const RSceneDatas::Data& sceneData) {
    if (!sceneData) return "[RSceneEngine] InitializeScene失败，场景数据不存在: " + sceneName;
    if (!state.root) return "[RSceneEngine] no empty scene to build in: " + sceneName;
    if (state.isSwitching) return "[RSceneEngine] another scene is being built: " + sceneName;
    return {};
}

void RSceneEngine::InitializeScene(const std::string& sceneName, const RSceneDatas::Data& sceneData,
                                   const Callback_bool& complete) {
    if (const std::string reason = WhyNot(sceneName, sceneData); !reason.empty()) {
        engine::LogError(reason);
        return complete(false);
    }
    if (Active()->GetSceneName() == sceneName) return complete(true);

    Switch change{.sceneName = sceneName, .complete = complete};
    state.isSwitching = true;
    engine::SceneObject& root = state.root->Owner();
    root.SetName(base::Format("Main({0})", sceneName));
    const Scene old = Active();
    old->ReleaseRenderers();
    if (Active() != old) return;  // what slept with them has restarted the client
    const Scene next = state.scenes[1 - state.curActiveSceneIndex];
    const size_t objectsBefore = root.Children().size();
    next->Initialize(state.root, sceneData, sceneName);
    change.objects = CountObjects(*sceneData);
    change.createdObjects = root.Children().size() - objectsBefore;
    old->SetFocusTransform(nullptr);
    next->SetFocusTransform(state.focusTransform);
    next->StartLoadBaseAssets([change](bool success) { OnBaseAssets(change, success); });
}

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

bool RSceneEngine::TryStopMsgForLoadScene(int32_t, int32_t sceneId,
                                          const std::function<void(bool)>& setStop) {
    if (!state.isEmptySceneCreated) return false;
    const std::string name = SceneNameOf(sceneId);
    if (name.empty()) return false;
    const auto downloader = GetOrCreateSceneDownloader(name);
    if (downloader->IsDownloaded()) return false;
    setStop(true);
    DebugLog(
        base::Format("[RSceneEngine] "
                     "TryStopMsgForLoadScene，接收到服务器转场景，停止协议处理，进行基础资源预加载: {0}, {1}",
                     sceneId, name));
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

void RSceneEngine::SetFocusTransform(const engine::Ref<engine::Transform>& transform) {
    state.focusTransform = transform;
    if (Active()) Active()->SetFocusTransform(transform);
}
void RSceneEngine::SetCullingDistanceFactor(float factor) {
    if (Active()) Active()->SetCullingDistanceFactor(factor);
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
engine::Vector2 RSceneEngine::TransformWorldToMinimapUV(engine::Vector3 position) {
    return Ask(&RScene::TransformWorldToMinimapUV, position);
}
engine::Vector3 RSceneEngine::TransformMinimapUVToWorld(engine::Vector2 uv) {
    return Ask(&RScene::TransformMinimapUVToWorld, uv);
}

}  // namespace QelEngine::WebGL
