// Runs listeners and tasks once a pass on the main thread; the three schedulers differ only in its options.
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "core/LiveList.h"

class TaskRunner {
public:
    using Task = std::function<void()>;
    using ListenerHandle = LiveList<>::Handle;
    using Report = void (*)(const std::string& error);

    struct Options {
        Report listenerFailed;  // null: the listener is removed, and nobody is told
        Report taskFailed;      // null: nobody is told
        // A task delayed outside the listeners runs in the second pass from then, not in the next.
        bool skipsOnePass = false;
    };

    explicit TaskRunner(Options o) : options(o) {}

    ListenerHandle AddFrameListener(Task listener) { return frameListeners.Add(std::move(listener)); }
    void RemoveFrameListener(const ListenerHandle& handle) { frameListeners.Remove(handle); }

    void PostTask(Task task);  // from any thread
    void Delay(Task task);
    // Runs in the first pass at which the engine's real time has reached `time`.
    void RunAt(Task task, float time) { delayTasks.push_back({time, std::move(task)}); }

    // One pass: the listeners, then what was posted, delayed and fell due, in this order.
    void Update();
    // Drops all listeners and tasks, the rest of the pass under way included.
    void Clear();

private:
    struct DelayTime {
        float time;
        Task task;
    };
    using Tasks = std::vector<Task>;

    void RunListeners();
    void TakePosted();
    void TakeDue();
    void Execute();

    const Options options;
    LiveList<> frameListeners;
    std::mutex postMutex;
    Tasks postTasks;       // under the lock
    Tasks nextFrameTasks;  // for the coming pass
    Tasks laterTasks;      // for the one after it
    std::vector<DelayTime> delayTasks;
    Tasks executing;
};
