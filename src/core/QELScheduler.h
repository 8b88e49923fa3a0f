// The engine core's task runner, stepped by its update and timed by the frame clock.
#pragma once

#include "core/TaskRunner.h"
#include "engine/Routine.h"

namespace QelEngine {

class QELScheduler {
public:
    using Task = TaskRunner::Task;
    using ListenerHandle = TaskRunner::ListenerHandle;

    static QELScheduler& Instance();

    void Initialize();
    void Dispose();  // ends all routines, too
    void Clear() { runner.Clear(); }

    ListenerHandle AddFrameListener(Task listener) { return runner.AddFrameListener(std::move(listener)); }
    void RemoveFrameListener(const ListenerHandle& handle) { runner.RemoveFrameListener(handle); }

    // Runs in the second update from now, or in the next one when a frame listener asks.
    void Delay(Task task);
    void Delay(Task task, float time);
    void PostTask(Task task) { runner.PostTask(std::move(task)); }  // from any thread
    // Null when the engine core has no component yet.
    static engine::RoutineHandle RunRoutine(engine::Routine routine);

    void Update();  // by the engine core only

private:
    QELScheduler();

    bool isInitialized = false;
    TaskRunner runner;
};

}  // namespace QelEngine
