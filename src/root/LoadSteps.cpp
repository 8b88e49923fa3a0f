/*
 * Moves a start through its steps as a small state machine that fetches nothing itself. Start puts
 * QueryUrl in waiting; the driver of the load polls TakeWaiting, calls OnLoadStepStart, and then
 * answers with OnLoadStepSuccess, which makes the next step wait, or OnLoadFail, which ends the
 * load. Once Stop or End has cleared isLoading, late answers are dropped.
 */
#include "root/LoadSteps.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "core/QELTime.h"
#include "core/WebGLLoginLog.h"
#include "diagnostics/ReportMgr.h"

namespace QelEngine::WebGL {

using Step = LoadSteps::LoadStepType;

// What the operators are told of a step; 0: nothing.
struct StepInfo {
    const char* name;
    int32_t startReport = 0, succReport = 0, failReport = 0;
};
static constexpr StepInfo StepInfos[] = {
    {"QueryUrl", 0, 9000, 9001},       {"ApkUpdate"},   {"VersionTxt"},
    {"InitCfgLzma", 9005, 9007, 9006}, {"InitResLzma"}, {"LoginLuaLzma", 9008, 9010, 9009}};
// Checks only the count: the rows must also stand in the order of the enum, since InfoOf indexes
// by its value.
static_assert(std::size(StepInfos) == size_t(Step::Max));

static const StepInfo& InfoOf(Step step) { return StepInfos[size_t(step)]; }
static void Report(int32_t stepId) {
    if (stepId) ReportMgr::Step(stepId);
}

void LoadSteps::Start(Progress progress, Complete complete) {
    loadProgressCallback = std::move(progress);
    loadCompeteCallback = std::move(complete);
    loadResult = {.isLoading = true};
    loadStepDic = {};
    failedUrls = std::make_shared<FailedUpdateUrls>(OfflinePatience);
    StateOf(Step::QueryUrl) = State::WaitLoad;
    nextLoadTime = QELTime::GetFrameTime() + 0.1f;
}

void LoadSteps::Stop() {
    loadResult.isLoading = false;
    loadProgressCallback = nullptr;
    loadCompeteCallback = nullptr;
}

Step LoadSteps::TakeWaiting() {
    if (QELTime::GetFrameTime() < nextLoadTime) return Step::Max;
    nextLoadTime = QELTime::GetFrameTime() + 0.01f;
    // With nothing waiting, find returns the end, index 6, which is Max. The state isn't changed
    // here, so the same step comes back until OnLoadStepStart marks it as loading.
    return Step(std::ranges::find(loadStepDic, State::WaitLoad) - loadStepDic.begin());
}

void LoadSteps::OnLoadStepStart(LoadStepType step) {
    StateOf(step) = State::Loading;
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(base::Format("[WebGLLoader] OnLoadStepStart: {0}", InfoOf(step).name));
    Report(InfoOf(step).startReport);
}

void LoadSteps::OnLoadStepSuccess(LoadStepType step) {
    if (!loadResult.isLoading) return;
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(
            base::Format("[WebGLLoader] OnLoadStepSuccess: {0}, {1}", InfoOf(step).name, 1));
    StateOf(step) = State::LoadSucc;
    // LoginLuaLzma is 5, so its successor is 6, Max, which has no slot in the array.
    if (const auto next = LoadStepType(int32_t(step) + 1); next != Step::Max) StateOf(next) = State::WaitLoad;
    Report(InfoOf(step).succReport);
    if (loadProgressCallback) loadProgressCallback(step, 1);
    if (std::ranges::all_of(loadStepDic, [](State state) { return state == State::LoadSucc; }))
        End({.isSucc = true});
}

void LoadSteps::OnLoadFail(LoadStepType step, const std::string& failedReason) {
    if (!loadResult.isLoading) return;
    StateOf(step) = State::LoadFail;
    Report(InfoOf(step).failReport);
    End({.failedReason = failedReason});
}

void LoadSteps::End(LoadResult result) {
    loadResult = std::move(result);
    // The member is emptied before the call, so a callback that calls Start again keeps the one it
    // has just set.
    if (auto complete = std::exchange(loadCompeteCallback, nullptr)) complete(loadResult);
}

}  // namespace QelEngine::WebGL
