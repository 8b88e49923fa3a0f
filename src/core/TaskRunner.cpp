/*
 * Gathers the tasks of a pass in `executing` and runs them from there. Update first walks the
 * listeners, then appends posted, delayed and due tasks to that list, and Execute empties it. Only
 * the posted tasks are guarded by the lock; the other lists belong to the thread that calls
 * Update.
 */
#include "core/TaskRunner.h"

#include "engine/Engine.h"

template <class List>
static void MoveTo(List& target, List& source) {
    target.insert(target.end(), std::make_move_iterator(source.begin()),
                  std::make_move_iterator(source.end()));
    source.clear();
}

void TaskRunner::PostTask(Task task) {
    std::lock_guard lock(postMutex);
    postTasks.push_back(std::move(task));
}

void TaskRunner::Delay(Task task) {
    (options.skipsOnePass ? laterTasks : nextFrameTasks).push_back(std::move(task));
}

void TaskRunner::Update() {
    RunListeners();
    TakePosted();
    MoveTo(executing, nextFrameTasks);
    // `nextFrameTasks` is empty by now, so the swap moves the later tasks up and leaves
    // `laterTasks` empty. With skipsOnePass, a task delayed before pass 1 moves up in pass 1 and
    // runs in pass 2; so does one delayed by a listener of pass 1.
    nextFrameTasks.swap(laterTasks);
    TakeDue();
    Execute();
}

void TaskRunner::RunListeners() {
    frameListeners.Walk([this](const ListenerHandle& listener) {
        try {
            listener->callback();
        } catch (const std::exception& e) {
            if (options.listenerFailed)
                options.listenerFailed(e.what());
            else
                frameListeners.Remove(listener);
        }
    });
}

void TaskRunner::TakePosted() {
    std::lock_guard lock(postMutex);
    MoveTo(executing, postTasks);
}

void TaskRunner::TakeDue() {
    if (delayTasks.empty()) return;
    const float now = engine::Current().time.Realtime();
    auto isDue = [now](const DelayTime& delayed) { return delayed.time <= now; };
    for (DelayTime& delayed : delayTasks)
        if (isDue(delayed)) executing.push_back(std::move(delayed.task));
    // Moving a task out leaves its `time` intact, so the same `now` picks exactly the entries just
    // taken.
    std::erase_if(delayTasks, isDue);
}

void TaskRunner::Execute() {
    for (size_t i = 0; i < executing.size(); ++i) {  // a task may clear the list
        // The running task is held outside the list, so Clear can't destroy it in mid-call.
        Task task = std::move(executing[i]);
        try {
            task();
        } catch (const std::exception& e) {
            if (options.taskFailed) options.taskFailed(e.what());
        }
    }
    executing.clear();
}

void TaskRunner::Clear() {
    frameListeners.Clear();
    // What the tasks hold is let go last: its end may come back here.
    Tasks posted;
    {
        // Only the swap is locked. `posted` dies after the block, so a destructor that calls
        // PostTask doesn't lock a mutex its own thread holds.
        std::lock_guard lock(postMutex);
        posted.swap(postTasks);
    }
    auto next = std::exchange(nextFrameTasks, {});
    auto later = std::exchange(laterTasks, {});
    auto delayed = std::exchange(delayTasks, {});
    auto rest = std::exchange(executing, {});
}
