#include "core/QELEngine.h"

#include <unordered_set>

#include "core/QELScheduler.h"
#include "core/QELTime.h"
#include "engine/Engine.h"

namespace QelEngine {

namespace {

using Assets = std::unordered_set<engine::Ref<engine::Asset>>;

engine::Ref<QELEngine> impl;
Assets assetsNeedUnloadWhenGameRestart, assetsNeedUnloadWhenSceneChange;

void Unload(Assets& assets) {
    for (const auto& asset : std::exchange(assets, {})) engine::DestroyImmediate(asset);
}

}  // namespace

// ---- start and end ------------------------------------------------------------------------------

void QELEngine::OnFirstSceneLoaded() {
    StartUpEngine();
    CheckRuntimeInstance();
}

void QELEngine::StartUpEngine() {
    if (std::exchange(isEngineRunning, true)) return;
    engine::LogInfo("[QELEngine] StartUp");
    ServiceOrder::Run(modules.start);
}

void QELEngine::DisposeEngine() {
    isEngineRunning = false;
    ServiceOrder::Run(modules.stop);
}

void QELEngine::CheckRuntimeInstance() {
    if (impl) return;
    engine::Engine& engine = engine::Current();
    auto object = engine.Find("QELEngine");
    if (!object) object = engine::SceneObject::Create("QELEngine");
    engine.KeepOnSceneLoad(object);
    impl = object->GetOrAdd<QELEngine>();
}

void QELEngine::Awake() { FrameCount = 0; }

// ---- every frame --------------------------------------------------------------------------------

void QELEngine::Update() {
    ++FrameCount;
    if (isAutoUpdate) InternalUpdate();
}

void QELEngine::ExecuteUpdate() {
    if (!impl) return;
    if (isAutoUpdate)
        engine::LogError("[QELEngine] ExecuteUpdateEngine, 必须关掉isAutoUpdate才能调用该方法!");
    InternalUpdate();
}

void QELEngine::InternalUpdate() {
    if (!isEngineRunning) return;
    QELTime::Update();
    QELScheduler::Instance().Update();
    ServiceOrder::Run(modules.update);
}

// ---- assets -------------------------------------------------------------------------------------

void QELEngine::AddAsset(const engine::Ref<engine::Asset>& asset, bool unloadWhenSceneChange) {
    (unloadWhenSceneChange ? assetsNeedUnloadWhenSceneChange : assetsNeedUnloadWhenGameRestart).insert(asset);
}
void QELEngine::RemoveAsset(const engine::Ref<engine::Asset>& asset) {
    assetsNeedUnloadWhenGameRestart.erase(asset);
    assetsNeedUnloadWhenSceneChange.erase(asset);
}
void QELEngine::OnPrepareChangeScene() { Unload(assetsNeedUnloadWhenSceneChange); }
void QELEngine::UnloadAllAssets() {
    Unload(assetsNeedUnloadWhenGameRestart);
    Unload(assetsNeedUnloadWhenSceneChange);
}

// ---- routines -----------------------------------------------------------------------------------

engine::RoutineHandle QELEngine::ExecuteStartRoutine(engine::Routine routine) {
    return impl ? impl->StartRoutine(std::move(routine)) : nullptr;
}
void QELEngine::ExecuteStopRoutine(const engine::RoutineHandle& routine) {
    if (impl) impl->StopRoutine(routine);
}
void QELEngine::ExecuteStopAllRoutines() {
    if (impl) impl->StopAllRoutines();
}

}  // namespace QelEngine
