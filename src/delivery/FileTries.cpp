#include "delivery/FileTries.h"

#include <algorithm>

#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

static double Now() { return engine::Current().time.clock(); }

FileTries::Failure FileTries::FailureOf(const engine::HttpResponse& response) {
    using engine::HttpResult;
    if (response.status == 404) return Failure::Missing;
    const bool isAnswer = response.Ok() || response.result == HttpResult::DataProcessingError;  // too long
    return isAnswer ? Failure::Content : Failure::Server;
}

const std::string& FileTries::Begin() {
    begin = Now();
    return updateUrl = isOthersTurn ? WebGLUpdateUrl::OtherUrl(updateUrl) : WebGLUpdateUrl::GetUpdateUrl();
}

bool FileTries::Fail(Failure failure) {
    ++failed;
    refusals = failure == Failure::Server ? 0 : refusals + 1;
    if (failure == Failure::Server) faultyUrl = updateUrl;
    isOthersTurn = rule.useBackup && !isOthersTurn && !WebGLUpdateUrl::OtherUrl(updateUrl).empty();
    if (!isOthersTurn && (failure != Failure::Missing || rule.isPausedWhenMissing)) {
        next = begin + pause;
        paused += std::max(0.0f, float(next - Now()));
        pause = std::min(pause * 2, rule.longestPause);
    }
    return failed < rule.count && paused <= rule.patience;
}

void FileTries::Succeed() const {
    if (!faultyUrl.empty() && faultyUrl != updateUrl) WebGLUpdateUrl::SwitchUpdateUrl(faultyUrl);
}

void FileTries::BeginAnew() {
    failed = refusals = 0;
    isOthersTurn = false;
    faultyUrl.clear();
    paused = std::max(0.0f, float(next - Now()));
}

bool FileTries::IsDue() const { return isOthersTurn || Now() >= next; }

bool FileTries::IsRefused() const {
    return refusals >= (rule.useBackup && !WebGLUpdateUrl::OtherUrl(updateUrl).empty() ? 2 : 1);
}

}  // namespace QelEngine::WebGL
