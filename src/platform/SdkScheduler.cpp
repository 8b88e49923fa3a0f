/*
 * The static functions all forward to one runner of this file, and the component drives that
 * runner from its Update. The runner exists without the component, but what waits in it runs only
 * while the component is there to be updated.
 */
#include "platform/SdkScheduler.h"

#include "engine/Engine.h"
#include "engine/Log.h"

namespace Kestrel {

// What scripts do in a channel's callback fails here; the error's text has their traceback.
static TaskRunner runner({.listenerFailed = nullptr,
                          .taskFailed = [](const std::string& error) { engine::LogError(error); }});
static engine::Ref<SdkScheduler> instance;

engine::Ref<SdkScheduler> SdkScheduler::Instance() {
    CheckInstance();
    return instance;
}
void SdkScheduler::CheckInstance() {
    if (instance) return;
    instance = engine::SceneObject::Create("Scheduler")->AddComponent<SdkScheduler>();
}

void SdkScheduler::PostTask(TaskRunner::Task task) { runner.PostTask(std::move(task)); }
void SdkScheduler::Delay(TaskRunner::Task task) { runner.Delay(std::move(task)); }
void SdkScheduler::Delay(TaskRunner::Task task, float time) {
    // The runner wants a point in time, not a span: 2.5 seconds asked for at real time 100 become
    // 102.5.
    runner.RunAt(std::move(task), engine::Current().time.Realtime() + time);
}
TaskRunner::ListenerHandle SdkScheduler::AddFrameListener(TaskRunner::Task action) {
    return runner.AddFrameListener(std::move(action));
}
void SdkScheduler::RemoveFrameListener(const TaskRunner::ListenerHandle& handle) {
    runner.RemoveFrameListener(handle);
}
engine::RoutineHandle SdkScheduler::RunRoutine(engine::Routine routine) {
    // A routine needs a component to host it, so this creates the scheduler if there is none yet.
    return Instance()->StartRoutine(std::move(routine));
}

void SdkScheduler::Awake() {
    runner.Clear();
    engine::Current().KeepOnSceneLoad(&Owner());
}
void SdkScheduler::Update() { runner.Update(); }
void SdkScheduler::OnDestroy() { runner.Clear(); }

}  // namespace Kestrel
