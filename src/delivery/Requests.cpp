// Single texts and packs, for whoever asks the scheduler for them directly.
#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/QELScheduler.h"
#include "core/WebGLLoginLog.h"
#include "delivery/Downloads.h"
#include "delivery/OpenPack.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

using namespace Downloads;

// What the local cache knows an address by: without the update URL, or whole if it lies elsewhere.
static std::string RelativePath(const std::string& address, const std::string& updateUrl) {
    return updateUrl.empty() ? address : base::ReplaceAll(address, updateUrl + "/");
}

static void LogFailure(const char* request, const std::string& url, const std::string& reason) {
    engine::LogWarning(base::Format("[WebGLLoadUtility] {0} 失败, {1}, {2}", request, url, reason));
}

// While there is no connection, or the server is overloaded, a try fails at once: the next one begins a
// little later, or all would be over in an instant.
static bool IsTooSoon(const engine::HttpResponse& response, double lastBegin) {
    constexpr double Pause = 0.25;
    const bool mayRecover = response.status == 0 || response.status >= 500;
    return mayRecover && engine::Current().time.clock() < lastBegin + Pause;
}

static void NoteConnection(const engine::HttpResponse& response, double begin) {
    if (response.status != 0)
        state.offlineSince.reset();
    else if (!response.Ok() && !state.offlineSince)
        state.offlineSince = begin;
}

bool WebGLLoadUtility::IsBrieflyOffline(double seconds) {
    return state.offlineSince && engine::Current().time.clock() < *state.offlineSince + seconds;
}

// ---- texts --------------------------------------------------------------------------------------

// Only a file of the update server, and only under its lasting name.
static void StoreText(const std::string& url, const std::string& updateUrl, const std::string& text) {
    std::string path = RelativePath(url, updateUrl);
    if (path != url && path.find('?') == path.npos) WebGLLoadCache::TryCacheTextToFile(path, text);
}

static engine::Routine RoutineRequestGet(std::string url, Callback_bool_string complete, int32_t tryCount,
                                         int32_t timeout, int32_t maxSize) {
    const std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    for (;; --tryCount) {
        const double begin = engine::Current().time.clock();
        engine::Fetch fetch({.url = url, .timeoutSeconds = timeout, .maxSize = maxSize});
        co_await fetch;
        NoteConnection(fetch.Response(), begin);
        const bool ok = fetch.Response().Ok();
        if (!ok && tryCount > 1) {
            while (IsTooSoon(fetch.Response(), begin)) co_await engine::NextFrame();
            continue;
        }
        const std::string text = fetch.Response().Text();
        if (ok)
            StoreText(url, updateUrl, text);
        else
            LogFailure("RequestGet", url, fetch.Response().error);
        complete(ok, text);
        co_return;
    }
}

void WebGLLoadUtility::RequestGet(const std::string& url, const Callback_bool_string& complete,
                                  int32_t tryCount, int32_t timeout, int32_t maxSize) {
    QELScheduler::RunRoutine(RoutineRequestGet(url, complete, tryCount, timeout, maxSize));
}

// ---- packs --------------------------------------------------------------------------------------

// Empty when the host has no copy, or a bad one.
static BufferHandle ReadFromHostCache(const std::string& url) {
    static constexpr std::string_view PackageFolder = "StreamingAssets/";
    const size_t at = url.find(PackageFolder), rest = at + PackageFolder.size();
    if (!settings.iWebglLoad || at == url.npos || rest == url.size() ||
        url.find(PackageFolder, rest) != url.npos)
        return {};
    const std::string path = url.substr(rest);
    BufferHandle buffer =
        WebGLSharedBuffers::Allocate(BufferSizeType::CompressBr, "RequestGet_LoadBytes_" + path);
    buffer->length = settings.iWebglLoad->TryLoadBytesInWxCache(path, *buffer);
    if (buffer->length <= 0 || !MemoryStreamUtility::CheckVaildLzmaBytes(*buffer))
        buffer.Release(DestroyType::Delay);
    return buffer;
}

enum class Source { Package, Cache, Server };

// The file that has the pack, in the first place from `source` on; empty on the server.
static std::string Locate(const std::string& path, Source& source) {
    if (!WebGLLoadCache::IsUseCache()) source = Source::Server;
    std::string file;
    if (source == Source::Package && (file = WebGLLoadCache::GetStreamingAssetPath(path)).empty())
        source = Source::Cache;
    if (source == Source::Cache && (file = WebGLLoadCache::TryGetCacheFilePath(path)).empty())
        source = Source::Server;
    return file;
}

static engine::Routine RoutineRequestGetLzmaBytes(std::string url, WebGLLoadUtility::PackDone complete,
                                                  int32_t tryCount, int32_t timeout, int32_t maxSize,
                                                  LoadPriority loadPriority) {
    const std::string path = RelativePath(url, WebGLUpdateUrl::GetUpdateUrl());  // which may change meanwhile
    const std::string version = path.substr(path.rfind('_') + 1);
    std::string lastDigest;
    for (Source first = Source::Package;;) {
        if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogReqDownload(url, 0);
        Source source = first;
        const std::string file = Locate(path, source);
        const std::string useUrl = file.empty() ? url : WebGLLoadCache::PathToLocalUrl(file);
        DownloadHooks::OnDownloadStart(useUrl, 0, loadPriority);
        const double begin = engine::Current().time.clock();
        engine::Fetch fetch({.url = useUrl, .timeoutSeconds = timeout, .maxSize = maxSize});
        co_await fetch;
        NoteConnection(fetch.Response(), begin);

        BufferHandle buffer = WebGLSharedBuffers::Wrap(
            fetch.Response().body, "RequestGet_WWW_" + useUrl.substr(useUrl.rfind('/') + 1));
        const bool ok = fetch.Response().Ok() && MemoryStreamUtility::CheckVaildLzmaBytes(*buffer);
        if (!ok && source != Source::Server) {  // costs no attempt
            engine::LogError("[WebGLLoadUtility] RequestGetLzma 本地文件损坏, " + file);
            WebGLLoadCache::RemoveCacheFile(path);
            first = source == Source::Package ? Source::Cache : Source::Server;
            continue;
        }
        if (!ok && --tryCount > 0) {
            while (IsTooSoon(fetch.Response(), begin)) co_await engine::NextFrame();
            continue;
        }
        if (ok && source == Source::Server && IsSuspect(version, *fetch.Response().body, lastDigest))
            continue;
        if (!ok)
            LogFailure("RequestGetLzma", url,
                       fetch.Response().Ok() ? "the pack is damaged" : fetch.Response().error);
        if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogDownloadComplete(url, buffer->length);
        DownloadHooks::OnDownloadComplete(useUrl, buffer->length);
        state.statistics.totalDownloadedAssetBundleSize += buffer->length;
        if (ok && source == Source::Server) WebGLLoadCache::TryCacheBytesToFile(path, buffer->Content());
        complete(ok, std::move(buffer));
        co_return;
    }
}

void WebGLLoadUtility::RequestGetLzma(const std::string& url, PackDone complete, int32_t tryCount,
                                      int32_t timeout, bool isTryUseSyncLoadFromWxCache,
                                      LoadPriority loadPriority, int32_t maxSize) {
    if (isTryUseSyncLoadFromWxCache && settings.isUseSyncLoadFromWxCache)
        if (BufferHandle buffer = ReadFromHostCache(url)) {
            state.statistics.totalDownloadedAssetBundleSize += buffer->length;
            return complete(true, std::move(buffer));
        }
    QELScheduler::RunRoutine(
        RoutineRequestGetLzmaBytes(url, std::move(complete), tryCount, timeout, maxSize, loadPriority));
}

}  // namespace QelEngine::WebGL
