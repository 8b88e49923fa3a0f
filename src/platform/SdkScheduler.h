// Carries the callbacks of the app's Java side to the main thread. A restart drops none of its tasks.
#pragma once

#include "core/TaskRunner.h"
#include "engine/Component.h"

namespace Kestrel {

class SdkScheduler final : public engine::Component {
    TYPED(SdkScheduler, engine::Component, "Kestrel.SdkScheduler")

    static engine::Ref<SdkScheduler> Instance();
    static void CheckInstance();  // its creation drops what was posted before

    // What a task throws is logged. A listener that throws is removed without a word.
    static void PostTask(TaskRunner::Task task);  // from any thread
    static void Delay(TaskRunner::Task task);
    static void Delay(TaskRunner::Task task, float time);  // seconds of real time
    static TaskRunner::ListenerHandle AddFrameListener(TaskRunner::Task action);
    static void RemoveFrameListener(const TaskRunner::ListenerHandle& handle);
    static engine::RoutineHandle RunRoutine(engine::Routine routine);

    void Awake() override;
    void Update() override;
    void OnDestroy() override;
};

}  // namespace Kestrel
