#include "delivery/FetchPack.h"

#include <utility>

#include "base/Format.h"
#include "core/RunNumber.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLoadUtility.h"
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

static bool IsOnDevice(const std::string& filePath) {
    return !WebGLLoadCache::TryGetCacheFilePath(filePath).empty() ||
           !WebGLLoadCache::GetStreamingAssetPath(filePath).empty();
}

// `mayRepeat`: the same address may be asked again for a pack that came damaged.
static void Fetch(const PackRequest& request, bool mayRepeat) {
    const std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    const std::string url = base::Format("{0}/{1}", updateUrl, request.filePath);
    if (request.startText) engine::LogInfo(base::Format(request.startText, url));
    const bool wasOnDevice = IsOnDevice(request.filePath);
    auto complete = [=, run = RunNumber::Current()](bool ok, BufferHandle pack) {
        if (run != RunNumber::Current()) return;
        const int32_t length = pack ? pack->length : 0;
        if (ok && request.read(std::move(pack))) return request.complete({true, url, length});
        if (ok) {
            WebGLLoadCache::RemoveCacheFile(request.filePath);
            if (wasOnDevice && !IsOnDevice(request.filePath)) return Fetch(request, mayRepeat);
        }
        if (request.failedUrls->SwitchFrom(updateUrl)) return Fetch(request, mayRepeat);
        if (ok && mayRepeat) return Fetch(request, false);
        request.complete({false, url, length});
    };
    WebGLLoadUtility::RequestGetLzma(url, complete, request.tryCount, request.timeout, true,
                                     LoadPriority::Normal);
}

void FetchPack(const PackRequest& request) { Fetch(request, true); }

}  // namespace QelEngine::WebGL
