// The engine core: runs the render library's modules and hosts their routines.
#pragma once

#include "core/ServiceStep.h"
#include "engine/Asset.h"
#include "engine/Component.h"
#include "engine/Routine.h"

namespace QelEngine {

class QELEngine final : public engine::Component {
    TYPED(QELEngine, engine::Component, "QelEngine.QELEngine")

    static inline int FrameCount = 0;  // frames of the component, also while others step the core
    static inline bool isEngineRunning = false;
    static inline bool isAutoUpdate = true;  // the component steps the core; the root component ends that

    // What starts, steps and stops with the core; root/ fills them in.
    struct Modules {
        std::span<const ServiceStep> start, update, stop;
    };
    static inline Modules modules;

    static void OnFirstSceneLoaded();  // once a process, between the first scene's Awakes and Starts
    static void StartUpEngine();
    static void DisposeEngine();
    static void CheckRuntimeInstance();
    static void ExecuteUpdate();  // the step from outside

    // Assets to be unloaded with the scene, or only by a restart.
    static void AddAsset(const engine::Ref<engine::Asset>& asset, bool unloadWhenSceneChange);
    static void RemoveAsset(const engine::Ref<engine::Asset>& asset);
    static void OnPrepareChangeScene();
    static void UnloadAllAssets();

    static engine::RoutineHandle ExecuteStartRoutine(engine::Routine routine);
    static void ExecuteStopRoutine(const engine::RoutineHandle& routine);
    static void ExecuteStopAllRoutines();

    void Awake() override;
    void Update() override;

private:
    static void InternalUpdate();
};

}  // namespace QelEngine
