#include "core/QELEngine.h"

#include <unordered_set>

#include "core/QELScheduler.h"
#include "core/QELTime.h"
#include "engine/Engine.h"
#include "render/Effects.h"
#include "render/Executers.h"
#include "render/TarnRenderPipeline.h"
#include "render/WebGLBoundsCullings.h"
#include "root/WebGLJobs.h"

namespace QelEngine {

namespace {

using Assets = std::unordered_set<engine::Ref<engine::Asset>>;

engine::Ref<QELEngine> impl;
// In use when the component first woke; a stopped core gives it back to the engine.
engine::Ref<TarnRenderPipelineAsset> defaultRenderPipleineAsset;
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
    Executers::Instance().Initialize();
    Effects::Instance().Initialize();
    QELScheduler::Instance().Initialize();
    WebGLBoundsCullings::Instance().Initialize();
    WebGLJobs::Instance().Initialize();
}

void QELEngine::DisposeEngine() {
    isEngineRunning = false;
    engine::Graphics& graphics = *engine::Current().graphics;
    if (dynamic_cast<TarnRenderPipeline*>(graphics.CurrentPipeline())) graphics.SetPipelineAsset(nullptr);
    ClearColor();
    WebGLJobs::Instance().Dispose();
    WebGLBoundsCullings::Instance().Dispose();
    QELScheduler::Instance().Dispose();
    Effects::Instance().Dispose();
    Executers::Instance().Dispose();
    if (!defaultRenderPipleineAsset) return;
    graphics.qualityPipelineAsset = defaultRenderPipleineAsset;
    graphics.SetPipelineAsset(defaultRenderPipleineAsset);
}

void QELEngine::CheckRuntimeInstance() {
    if (impl) return;
    engine::Engine& engine = engine::Current();
    auto object = engine.Find("QELEngine");
    if (!object) object = engine::SceneObject::Create("QELEngine");
    engine.KeepOnSceneLoad(object);
    impl = object->GetOrAdd<QELEngine>();
}

void QELEngine::Awake() {
    FrameCount = 0;
    if (!defaultRenderPipleineAsset) defaultRenderPipleineAsset = GetPipelineAsset();
}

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
}

// ---- the screen ---------------------------------------------------------------------------------

engine::Ref<TarnRenderPipelineAsset> QELEngine::GetPipelineAsset() {
    return engine::Cast<TarnRenderPipelineAsset>(engine::Current().graphics->PipelineAsset());
}

void QELEngine::ClearColor() {
    engine::Commands commands("ClearColor");
    commands->SetRenderTarget(engine::TargetId::CameraTarget());
    commands->ClearRenderTarget(engine::ClearFlag::All, {0, 0, 0, 1});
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
