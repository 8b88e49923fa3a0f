// The framework's task runner, on a scene object of its own; its delays count real time.
#pragma once

#include "core/TaskRunner.h"
#include "engine/Component.h"
#include "engine/Routine.h"

namespace Kestrel {

class Scheduler final : public engine::Component {
    TYPED(Scheduler, engine::Component, "Kestrel.Scheduler")

    using Task = TaskRunner::Task;
    using ListenerHandle = TaskRunner::ListenerHandle;

    static engine::Ref<Scheduler> Instance();
    static void CheckInstance();  // also at load time, once the first scene woke

    static ListenerHandle AddFrameListener(Task listener);
    static void RemoveFrameListener(const ListenerHandle& handle);
    static void PostTask(Task task);  // from any thread
    static void Delay(Task task);
    static void Delay(Task task, float time);
    static engine::RoutineHandle RunRoutine(engine::Routine routine);
    static void StopRoutine(const engine::RoutineHandle& routine);
    static void Clear();

    // The second half of a restart: first thing in the next frame, whatever Clear drops.
    static void DelayRestart(Task secondHalf);

    void Update() override;
    void OnDestroy() override;
};

}  // namespace Kestrel
