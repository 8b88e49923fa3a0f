#include "delivery/FetchPack.h"

#include <utility>

#include "base/Format.h"
#include "core/RunNumber.h"
#include "delivery/Downloads.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

bool FailedUpdateUrls::HasNext(const std::string& updateUrl) const {
    const std::string& other = WebGLUpdateUrl::OtherUrl(updateUrl);
    return !other.empty() && !(other == WebGLUpdateUrl::UpdateUrl1() ? updateUrl1Fail : updateUrl2Fail);
}

bool FailedUpdateUrls::SwitchFrom(const std::string& updateUrl, bool isForAll) {
    const std::string& backup = WebGLUpdateUrl::UpdateUrl2();
    if (updateUrl == WebGLUpdateUrl::UpdateUrl1()) updateUrl1Fail = true;
    if (updateUrl == backup) updateUrl2Fail = true;
    if (updateUrl1Fail && (updateUrl2Fail || backup.empty())) {
        if (!WebGLLoadUtility::IsBrieflyOffline(offlinePatience)) return false;
        updateUrl1Fail = updateUrl2Fail = false;
    }
    if (isForAll) WebGLUpdateUrl::SwitchUpdateUrl(updateUrl);
    return true;
}

namespace {

struct SoFar {
    int32_t damaged = 0;    // copies from the server; what the way here broke may come whole once more
    bool isRefused = true;  // by all asked
    int32_t silences = 0;
    std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    Downloads::PackSource first = Downloads::PackSource::Package;
};

void Fetch(const PackRequest& request, SoFar soFar) {
    const std::string url = base::Format("{0}/{1}", soFar.updateUrl, request.filePath);
    if (request.startText) engine::LogInfo(base::Format(request.startText, url));
    auto complete = [=, run = RunNumber::Current()](Downloads::PackCopy pack) mutable {
        if (run != RunNumber::Current()) return;
        const bool ok = pack.ok;
        const int32_t length = pack.buffer ? pack.buffer->length : 0;
        if (ok && request.read(std::move(pack.buffer)))
            return request.complete({.ok = true, .url = url, .length = length});
        if (ok) soFar.first = Downloads::NextSource(pack.source);
        if (ok && pack.source != Downloads::PackSource::Server) return Fetch(request, soFar);
        if (ok) WebGLLoadCache::RemoveCacheFile(request.filePath);
        soFar.damaged += ok + pack.isWrong;  // a wrong one has come twice
        soFar.isRefused = soFar.isRefused && pack.isRefused;
        soFar.silences += !ok && pack.failure == FileTries::Failure::Silent;
        const bool goesOn = request.failedUrls->SwitchFrom(soFar.updateUrl, !request.isOptional);
        if (goesOn || (ok && soFar.damaged == 1)) {
            if (!request.isOptional)
                soFar.updateUrl = WebGLUpdateUrl::GetUpdateUrl();
            else if (goesOn)
                soFar.updateUrl = WebGLUpdateUrl::OtherUrl(soFar.updateUrl);
            return Fetch(request, soFar);
        }
        request.complete(
            {.isDamaged = soFar.damaged > 0, .isRefused = soFar.isRefused, .url = url, .length = length});
    };
    const std::string name = request.filePath.substr(0, request.filePath.rfind('_'));
    Downloads::GetPack(
        {.url = url,
         .tries = {.count = request.tryCount,
                   .silentCount = request.silentCount - soFar.silences,
                   .hasNext = request.failedUrls->HasNext(soFar.updateUrl)},
         .timeout = request.timeout,
         .maxSize = request.maxSize > 0 ? request.maxSize
                                        : WebGLLoadUtility::SizeLimit(WebGLLzmaBundles::GetLzmaSize(name)),
         .loadPriority = request.loadPriority,
         .useHostCache = request.useHostCache,
         .first = soFar.first},
        complete);
}

}  // namespace

void FetchPack(const PackRequest& request) { Fetch(request, {}); }

}  // namespace QelEngine::WebGL
