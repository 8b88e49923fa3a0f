#include "core/Scheduler.h"

#include "engine/Engine.h"

namespace Kestrel {

namespace {

void LogFailure(const std::string& error) { engine::LogError(error); }

struct Restart {
    Scheduler::Task secondHalf;
    int frame = 0;  // in which it was asked for
};

engine::Ref<Scheduler> instance;
TaskRunner runner({.listenerFailed = LogFailure, .taskFailed = LogFailure});
Restart restart;  // apart from the runner's tasks, which scripts may clear

}  // namespace

engine::Ref<Scheduler> Scheduler::Instance() {
    CheckInstance();
    return instance;
}

void Scheduler::CheckInstance() {
    if (instance) return;
    auto object = engine::SceneObject::Create("Scheduler");
    engine::Current().KeepOnSceneLoad(object);
    instance = object->AddComponent<Scheduler>();
}

Scheduler::ListenerHandle Scheduler::AddFrameListener(Task listener) {
    return runner.AddFrameListener(std::move(listener));
}
void Scheduler::RemoveFrameListener(const ListenerHandle& handle) { runner.RemoveFrameListener(handle); }
void Scheduler::PostTask(Task task) { runner.PostTask(std::move(task)); }
void Scheduler::Delay(Task task) { runner.Delay(std::move(task)); }
void Scheduler::Delay(Task task, float time) {
    runner.RunAt(std::move(task), engine::Current().time.Realtime() + time);
}
void Scheduler::Clear() { runner.Clear(); }

engine::RoutineHandle Scheduler::RunRoutine(engine::Routine routine) {
    return Instance()->StartRoutine(std::move(routine));
}
void Scheduler::StopRoutine(const engine::RoutineHandle& routine) {
    if (instance) instance->Component::StopRoutine(routine);
}

void Scheduler::DelayRestart(Task secondHalf) {
    CheckInstance();
    restart = {std::move(secondHalf), engine::Current().time.frameCount};
}

static void FinishRestart() {
    if (!restart.secondHalf || restart.frame == engine::Current().time.frameCount) return;
    Scheduler::Task secondHalf = std::exchange(restart.secondHalf, nullptr);
    engine::Guarded(secondHalf);
}

void Scheduler::Update() {
    FinishRestart();
    runner.Update();
}

void Scheduler::OnDestroy() {
    runner.Clear();
    restart = {};
}

}  // namespace Kestrel
