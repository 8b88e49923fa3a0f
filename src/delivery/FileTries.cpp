#include "delivery/FileTries.h"

#include <algorithm>

#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

static constexpr int32_t NextAddressAfter = 15;  // seconds of silence

static double Now() { return engine::Current().time.clock(); }

FileTries::Failure FileTries::FailureOf(const engine::HttpResponse& response) {
    using engine::HttpResult;
    if (response.isSilent) return Failure::Silent;
    if (response.status == 404) return Failure::Missing;
    const bool isAnswer = response.Ok() || response.result == HttpResult::DataProcessingError;  // too long
    return isAnswer ? Failure::Content : Failure::Server;
}

const std::string& FileTries::Begin() {
    begin = Now();
    return updateUrl = isOthersTurn ? WebGLUpdateUrl::OtherUrl(updateUrl) : WebGLUpdateUrl::GetUpdateUrl();
}

bool FileTries::HasNext() const {
    return rule.hasNext || (rule.useBackup && !isOthersTurn && !WebGLUpdateUrl::OtherUrl(updateUrl).empty());
}

int32_t FileTries::SilenceSeconds() const { return HasNext() ? NextAddressAfter : 0; }

bool FileTries::Fail(Failure failure) {
    const bool isServersFault = failure == Failure::Server || failure == Failure::Silent;
    ++failed;
    refusals = isServersFault ? 0 : refusals + 1;
    silences += failure == Failure::Silent;
    if (isServersFault) faultyUrl = updateUrl;
    isOthersTurn = rule.useBackup && !isOthersTurn && !WebGLUpdateUrl::OtherUrl(updateUrl).empty();
    if (!isOthersTurn && (failure != Failure::Missing || rule.isPausedWhenMissing)) {
        next = begin + pause;
        paused += std::max(0.0f, float(next - Now()));
        pause = std::min(pause * 2, rule.longestPause);
    }
    return !IsOver();
}

void FileTries::Succeed() const {
    if (!faultyUrl.empty() && faultyUrl != updateUrl) WebGLUpdateUrl::SwitchUpdateUrl(faultyUrl);
}

void FileTries::BeginAnew() {
    failed = refusals = silences = 0;
    isOthersTurn = false;
    faultyUrl.clear();
    paused = std::max(0.0f, float(next - Now()));
}

bool FileTries::IsDue() const { return isOthersTurn || Now() >= next; }

bool FileTries::IsOver() const { return failed >= rule.count || paused > rule.patience || IsSilent(); }

bool FileTries::IsRefused() const {
    return refusals >= (rule.useBackup && !WebGLUpdateUrl::OtherUrl(updateUrl).empty() ? 2 : 1);
}

bool FileTries::IsSilent() const { return silences >= (rule.hasNext ? 1 : rule.silentCount); }

}  // namespace QelEngine::WebGL
