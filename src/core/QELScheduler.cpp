#include "core/QELScheduler.h"

#include "core/QELEngine.h"
#include "core/QELTime.h"
#include "core/WebGLLogs.h"
#include "engine/Log.h"

namespace QelEngine {

static void ReportListener(const std::string& error) {
    WebGL::WebGLLogs::LogError(WebGL::WebGLLogType::Error_More, error, "");
}
static void ReportTask(const std::string& error) { engine::LogError(error); }

QELScheduler& QELScheduler::Instance() {
    static QELScheduler impl;
    return impl;
}

QELScheduler::QELScheduler()
    : runner({.listenerFailed = ReportListener, .taskFailed = ReportTask, .skipsOnePass = true}) {
    Initialize();
}

void QELScheduler::Initialize() {
    if (isInitialized) return;
    isInitialized = true;
    Clear();
}

void QELScheduler::Dispose() {
    if (!isInitialized) return;
    isInitialized = false;
    QELEngine::ExecuteStopAllRoutines();
    Clear();
}

void QELScheduler::Delay(Task task) {
    if (isInitialized) runner.Delay(std::move(task));
}
void QELScheduler::Delay(Task task, float time) {
    runner.RunAt(std::move(task), QELTime::GetFrameTime() + time);
}

engine::RoutineHandle QELScheduler::RunRoutine(engine::Routine routine) {
    return QELEngine::ExecuteStartRoutine(std::move(routine));
}

void QELScheduler::Update() {
    if (isInitialized) runner.Update();
}

}  // namespace QelEngine
