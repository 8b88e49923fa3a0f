// Single texts and packs, for whoever asks the scheduler for them directly.
#include "base/Format.h"
#include "base/Parse.h"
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

// What the local cache knows an address by: without the update URL, whichever it is, or whole if it lies
// elsewhere.
static std::string RelativePath(const std::string& address) {
    // The shorter remainder wins: with the update URLs `u` and `u/v`, the address `u/v/lzmas/a`
    // becomes `lzmas/a` and not `v/lzmas/a`.
    std::string path = address;
    for (const std::string& folder : {WebGLUpdateUrl::UpdateUrl1() + "/", WebGLUpdateUrl::UpdateUrl2() + "/"})
        if (address.starts_with(folder) && address.size() - folder.size() < path.size())  // the longer one
            path = address.substr(folder.size());
    return path;
}

static void LogFailure(const char* request, const std::string& url, const std::string& reason) {
    engine::LogWarning(
        base::Format("[WebGLLoadUtility] {0} 失败, {1}, {2}", request, base::WithoutQuery(url), reason));
}

// A status, even that of an error, shows that a server answered and ends the offline time.
// Failures without one keep the beginning of the first of them, so repeated failures don't move
// it.
static void NoteConnection(const engine::HttpResponse& response, double begin) {
    if (response.status != 0)
        state.offlineSince.reset();
    else if (!response.Ok() && !state.offlineSince)
        state.offlineSince = begin;
}

// Counts from the beginning of the first failed request: with that at 100 and `seconds` at 5, it
// is true until the clock reaches 105, then false although the connection is still gone.
bool WebGLLoadUtility::IsBrieflyOffline(double seconds) {
    return state.offlineSince && engine::Current().time.clock() < *state.offlineSince + seconds;
}

// ---- texts --------------------------------------------------------------------------------------

// Only a file of the update server, and only under its lasting name.
static void StoreText(const std::string& url, const std::string& path, const std::string& text) {
    // An address outside both update URLs comes back from `RelativePath` unchanged, which is how
    // it is recognized here.
    if (path != url && path.find('?') == path.npos) WebGLLoadCache::TryCacheTextToFile(path, text);
}

// Takes its parameters by value, since they must live in the coroutine's frame while it waits;
// references to the caller's would dangle by then.
static engine::Routine RoutineRequestGet(std::string url, Callback_bool_string complete, int32_t tryCount,
                                         int32_t timeout, int32_t maxSize, bool hasNext) {
    const std::string path = RelativePath(url);  // the addresses may change meanwhile
    for (FileTries tries({.count = tryCount, .hasNext = hasNext});;) {
        tries.Begin();
        engine::Fetch fetch({.url = url,
                             .timeoutSeconds = timeout,
                             .silenceSeconds = tries.SilenceSeconds(),
                             .maxSize = maxSize});
        co_await fetch;
        NoteConnection(fetch.Response(), tries.BegunAt());
        const bool ok = fetch.Response().Ok();
        // `Fail` is asked only after a failure. If it grants another attempt, the routine waits
        // frame by frame until that is due; if not, the failure goes to the caller below.
        if (!ok && tries.Fail(FileTries::FailureOf(fetch.Response()))) {
            while (!tries.IsDue()) co_await engine::NextFrame();
            continue;
        }
        const std::string text = fetch.Response().Text();
        if (ok)
            StoreText(url, path, text);
        else
            LogFailure("RequestGet", url, fetch.Response().error);
        complete(ok, text);
        co_return;
    }
}

void WebGLLoadUtility::RequestGet(const std::string& url, const Callback_bool_string& complete,
                                  int32_t tryCount, int32_t timeout, int32_t maxSize, bool hasNext) {
    QELScheduler::RunRoutine(RoutineRequestGet(url, complete, tryCount, timeout, maxSize, hasNext));
}

// ---- packs --------------------------------------------------------------------------------------

// Empty when the host has no copy, or a bad one.
static BufferHandle ReadFromHostCache(const std::string& url) {
    // The folder must occur exactly once, with something behind it: `x/StreamingAssets/lzmas/a`
    // gives `lzmas/a`. `rest` means nothing when the folder wasn't found, so `at` is tested before
    // the second search.
    static constexpr std::string_view PackageFolder = "StreamingAssets/";
    const size_t at = url.find(PackageFolder), rest = at + PackageFolder.size();
    if (!settings.iWebglLoad || at == url.npos || rest == url.size() ||
        url.find(PackageFolder, rest) != url.npos)
        return {};
    const std::string path = url.substr(rest);
    BufferHandle buffer =
        WebGLSharedBuffers::Allocate(BufferSizeType::CompressBr, "RequestGet_LoadBytes_" + path);
    buffer->length = settings.iWebglLoad->TryLoadBytesInWxCache(path, *buffer);
    // The length is tested first, as the host's answer may be zero or negative. Releasing empties
    // the handle, and that is what `GetPack` takes for "no copy".
    if (buffer->length <= 0 || !MemoryStreamUtility::CheckVaildLzmaBytes(*buffer))
        buffer.Release(DestroyType::Delay);
    return buffer;
}

// The file that has the pack, in the first place from `source` on; empty on the server.
static std::string Locate(const std::string& path, PackSource& source) {
    // The tests run one after the other, so a single call can fall from the package through the
    // cache to the server. `source` then tells where the search ended.
    if (!WebGLLoadCache::IsUseCache()) source = PackSource::Server;
    std::string file;
    if (source == PackSource::Package && (file = WebGLLoadCache::GetStreamingAssetPath(path)).empty())
        source = PackSource::Cache;
    if (source == PackSource::Cache && (file = WebGLLoadCache::TryGetCacheFilePath(path)).empty())
        source = PackSource::Server;
    return file;
}

static void StorePack(const IncomingCopies& copies, const std::string& path, const SharedBuffer& pack,
                      bool mayReplace) {
    // A copy that doesn't match its version text goes under its name apart, but its digest is
    // remembered under the plain `path`, and only once the write has succeeded.
    const std::string name = copies.StoredName();
    if (mayReplace ? WebGLLoadCache::Replace(name, pack.Content())
                   : WebGLLoadCache::TryCacheBytesToFile(name, pack.Content()))
        StoredFiles::OnPackStored(path, copies.Digest());
}

// Each pass of the loop looks for the pack from `first` on, fetches it and judges it. A bad local
// file moves `first` on, a failed download waits for its next attempt, and a suspect one is
// fetched again; whatever is left goes to `complete`.
static engine::Routine RoutineRequestGetLzmaBytes(PackOrder order, std::function<void(PackCopy)> complete) {
    const std::string& url = order.url;
    const std::string path = RelativePath(url);
    IncomingCopies copies(path);
    FileTries tries(order.tries);
    BufferHandle changed;  // the device's copy, if that isn't what was written: better than none
    for (PackSource first = order.first;;) {
        if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogReqDownload(url, 0);
        PackSource source = first;
        const std::string file = Locate(path, source);
        const std::string useUrl = file.empty() ? url : WebGLLoadCache::PathToLocalUrl(file);
        DownloadHooks::OnDownloadStart(useUrl, 0, order.loadPriority);
        tries.Begin();
        // A packaged file gets no digest, so the code below may read `Digest()` only for copies
        // from the cache or the server. Each call of `Inspector` begins a new digest.
        engine::Fetch fetch({.url = useUrl,
                             .timeoutSeconds = order.timeout,
                             .silenceSeconds = tries.SilenceSeconds(),
                             .maxSize = order.maxSize,
                             .inspect = source == PackSource::Package ? nullptr : copies.Inspector()});
        co_await fetch;
        NoteConnection(fetch.Response(), tries.BegunAt());

        const engine::HttpResponse& response = fetch.Response();
        // Without a slash, `rfind` gives npos, and npos + 1 wraps to 0, which takes the whole
        // address.
        const std::string bufferName = "RequestGet_WWW_" + useUrl.substr(useUrl.rfind('/') + 1);
        BufferHandle buffer = WebGLSharedBuffers::Wrap(response.body, bufferName);
        bool ok = response.Ok() && MemoryStreamUtility::CheckVaildLzmaBytes(*buffer);
        // A sound head alone isn't worth a copy that can still be read.
        if (ok && changed)
            ok = OpenPack(WebGLSharedBuffers::Wrap(response.body, bufferName), {.bufferName = bufferName})
                     .has_value();
        const bool isChanged =
            ok && source == PackSource::Cache && StoredFiles::HasPackChanged(path, copies.Digest());
        // Goes on to the next place without calling `Fail`, so that a bad local file doesn't use
        // up the attempts meant for the network.
        if (!file.empty() && (!ok || isChanged)) {  // costs no attempt
            engine::LogError("[WebGLLoadUtility] RequestGetLzma 本地文件损坏, " + file);
            first = NextSource(source);
            if (isChanged) {
                // The copy is readable, only not what was written. It is kept as a fallback, and
                // the server gets a single attempt to deliver a better one.
                changed = std::move(buffer);
                tries = FileTries({.count = 1, .hasNext = true});
            }
            continue;
        }
        if (!ok && tries.Fail(FileTries::FailureOf(response))) {
            while (!tries.IsDue()) co_await engine::NextFrame();
            continue;
        }
        // Must stay behind the other tests: `IsSuspect` changes what is known about version texts,
        // so it may see only readable copies from the server. It isn't true twice in a row, which
        // keeps this from looping.
        if (ok && file.empty() && copies.IsSuspect()) continue;
        // The server's pack failed, or is known to be damaged, so the device's changed copy serves
        // after all. Setting `source` to the cache keeps it from being stored or reported as
        // fetched.
        if (changed && (!ok || copies.IsDamaged())) {
            buffer = std::move(changed);
            source = PackSource::Cache;
            ok = true;
        }
        const bool isFetched = ok && source == PackSource::Server;
        if (!ok && order.isLogged)
            LogFailure("RequestGetLzma", url, response.Ok() ? "the pack is damaged" : response.error);
        if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogDownloadComplete(url, buffer->length);
        DownloadHooks::OnDownloadComplete(useUrl, buffer->length);
        state.statistics.totalDownloadedAssetBundleSize += buffer->length;
        // Comes before `complete`, which takes the buffer away. Replacing is allowed once the
        // search no longer starts at the package, as after a rejected local file; otherwise
        // nothing stored is in the way.
        if (isFetched && order.isStored) StorePack(copies, path, *buffer, first != PackSource::Package);
        complete({.ok = ok,
                  .buffer = std::move(buffer),
                  .source = source,
                  .failure = FileTries::FailureOf(response),
                  .isRefused = !ok && tries.IsRefused(),
                  .isWrong = isFetched && copies.IsWrong(),
                  .digest = isFetched ? copies.Digest() : std::string()});
        co_return;
    }
}

// With a copy in the host's cache, `complete` is called before this returns, and its `PackCopy`
// has only `ok` and the buffer set. Otherwise the routine calls it when the pack is there or has
// finally failed, so callers must be ready for both.
void Downloads::GetPack(const PackOrder& order, std::function<void(PackCopy)> complete) {
    if (order.useHostCache && settings.isUseSyncLoadFromWxCache)
        if (BufferHandle buffer = ReadFromHostCache(order.url)) {
            state.statistics.totalDownloadedAssetBundleSize += buffer->length;
            return complete({.ok = true, .buffer = std::move(buffer)});
        }
    QELScheduler::RunRoutine(RoutineRequestGetLzmaBytes(order, std::move(complete)));
}

void WebGLLoadUtility::RequestGetLzma(const std::string& url, PackDone complete, int32_t tryCount,
                                      int32_t timeout, bool isTryUseSyncLoadFromWxCache,
                                      LoadPriority loadPriority, int32_t maxSize) {
    // Reduces the result to success and buffer; where the pack came from and whether it matched
    // its version text are dropped.
    GetPack({.url = url,
             .tries = {.count = tryCount},
             .timeout = timeout,
             .maxSize = maxSize,
             .loadPriority = loadPriority,
             .useHostCache = isTryUseSyncLoadFromWxCache},
            [complete = std::move(complete)](PackCopy copy) { complete(copy.ok, std::move(copy.buffer)); });
}

}  // namespace QelEngine::WebGL
