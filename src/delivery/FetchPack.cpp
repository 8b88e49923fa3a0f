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

bool FailedUpdateUrls::SwitchFrom(const std::string& updateUrl) {
    const std::string& backup = WebGLUpdateUrl::UpdateUrl2();
    if (updateUrl == WebGLUpdateUrl::UpdateUrl1()) updateUrl1Fail = true;
    if (updateUrl == backup) updateUrl2Fail = true;
    if (updateUrl1Fail && (updateUrl2Fail || backup.empty())) return false;
    WebGLUpdateUrl::SwitchUpdateUrl(updateUrl);
    return true;
}

// `damaged`: copies from the server that couldn't be read. What the way here broke may come whole once more.
// `isRefused`: by all asked so far.
static void Fetch(const PackRequest& request, int32_t damaged, bool isRefused) {
    const std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    const std::string url = base::Format("{0}/{1}", updateUrl, request.filePath);
    if (request.startText) engine::LogInfo(base::Format(request.startText, url));
    const std::string copy = WebGLLoadCache::FindCopy(request.filePath);
    auto complete = [=, run = RunNumber::Current()](Downloads::PackCopy pack) {
        if (run != RunNumber::Current()) return;
        const bool ok = pack.ok;
        const int32_t length = pack.buffer ? pack.buffer->length : 0;
        if (ok && request.read(std::move(pack.buffer)))
            return request.complete({.ok = true, .url = url, .length = length});
        if (ok) {
            WebGLLoadCache::RemoveCacheFile(request.filePath);
            if (!copy.empty() && WebGLLoadCache::FindCopy(request.filePath) != copy)
                return Fetch(request, damaged, isRefused);
        }
        const int32_t nowDamaged = damaged + ok;
        const bool isNowRefused = isRefused && pack.isRefused;
        if (request.failedUrls->SwitchFrom(updateUrl) || (ok && nowDamaged == 1))
            return Fetch(request, nowDamaged, isNowRefused);
        request.complete(
            {.isDamaged = nowDamaged > 0, .isRefused = isNowRefused, .url = url, .length = length});
    };
    const std::string name = request.filePath.substr(0, request.filePath.rfind('_'));
    Downloads::GetPack(
        {.url = url,
         .tryCount = request.tryCount,
         .timeout = request.timeout,
         .maxSize = request.maxSize > 0 ? request.maxSize
                                        : WebGLLoadUtility::SizeLimit(WebGLLzmaBundles::GetLzmaSize(name)),
         .loadPriority = request.loadPriority,
         .useHostCache = request.useHostCache},
        complete);
}

void FetchPack(const PackRequest& request) { Fetch(request, 0, true); }

}  // namespace QelEngine::WebGL
