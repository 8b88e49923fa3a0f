#include "delivery/FetchPack.h"

#include <optional>
#include <set>
#include <string_view>
#include <utility>

#include "base/Files.h"
#include "base/Format.h"
#include "core/RunNumber.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

bool FailedUpdateUrls::SwitchFrom(const std::string& updateUrl) {
    const std::string& backup = WebGLUpdateUrl::UpdateUrl2();
    if (updateUrl == WebGLUpdateUrl::UpdateUrl1()) updateUrl1Fail = true;
    if (updateUrl == backup) updateUrl2Fail = true;
    if (updateUrl1Fail && (updateUrl2Fail || backup.empty())) {
        if (!WebGLLoadUtility::IsBrieflyOffline(offlinePatience)) return false;
        updateUrl1Fail = updateUrl2Fail = false;
    }
    WebGLUpdateUrl::SwitchUpdateUrl(updateUrl);
    return true;
}

// The file that is read in place of the server's; empty when there is none.
static std::string CopyOnDevice(const std::string& filePath) {
    const std::string packaged = WebGLLoadCache::GetStreamingAssetPath(filePath);
    return packaged.empty() ? WebGLLoadCache::TryGetCacheFilePath(filePath) : packaged;
}

// Packs that this program has fetched itself, so that the device's copy is the server's. Outlives a restart,
// or bad content would cause one after another.
static std::set<std::string> fetched;

// `damaged`: copies from the server that couldn't be read. What the way here broke may come whole once more.
static void Fetch(const PackRequest& request, int32_t damaged) {
    const std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    const std::string url = base::Format("{0}/{1}", updateUrl, request.filePath);
    if (request.startText) engine::LogInfo(base::Format(request.startText, url));
    const std::string copy = CopyOnDevice(request.filePath);
    auto complete = [=, run = RunNumber::Current()](bool ok, BufferHandle pack) {
        if (run != RunNumber::Current()) return;
        const int32_t length = pack ? pack->length : 0;
        if (ok && copy.empty()) fetched.insert(request.filePath);
        if (ok && request.read(std::move(pack))) return request.complete({true, false, url, length});
        if (ok) {
            WebGLLoadCache::RemoveCacheFile(request.filePath);
            if (!copy.empty() && CopyOnDevice(request.filePath) != copy) return Fetch(request, damaged);
        }
        const int32_t nowDamaged = damaged + ok;
        if (request.failedUrls->SwitchFrom(updateUrl) || (ok && nowDamaged == 1))
            return Fetch(request, nowDamaged);
        request.complete({false, nowDamaged > 0, url, length});
    };
    WebGLLoadUtility::RequestGetLzma(url, complete, request.tryCount, request.timeout, request.useHostCache,
                                     request.loadPriority, request.maxSize);
}

void FetchPack(const PackRequest& request) { Fetch(request, 0); }

bool IsPackOnDevice(const std::string& filePath) { return !CopyOnDevice(filePath).empty(); }

void ReplacePack(const std::string& filePath, std::function<void()> wasDamaged) {
    const std::string copy = CopyOnDevice(filePath);
    const auto old = copy.empty() ? std::nullopt : base::ReadFile(copy);
    if (!old || fetched.contains(filePath)) return;
    WebGLLoadCache::RemoveAllCopies(filePath);
    auto compare = [=](BufferHandle pack) {
        const auto bytes = pack->Content();
        if (std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()) != *old) wasDamaged();
        return true;
    };
    FetchPack({.filePath = filePath, .read = compare, .complete = [](const PackAnswer&) {}});
}

}  // namespace QelEngine::WebGL
