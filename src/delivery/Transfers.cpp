// How archives travel: alone or in a pack, through the local cache or without one.
#include <utility>

#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/QELScheduler.h"
#include "core/QELTime.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLoginLog.h"
#include "delivery/Downloads.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLzmaBundles.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL::Downloads {

static constexpr const char* FileName = "{0}_{1}{2}";  // of an archive or pack, by name, md5 and extension

// Each routine or callback here asks this when its wait ends, before it gives back budget or tells
// anybody. An item of a former run therefore ends silently and can't disturb the counts of the
// current one.
static bool IsForgotten(const LoadItem& item) { return item.run != settings.run; }

// The extension is joined without a separator, so it has to bring its own dot: name "a", md5 "b"
// and extension ".c" give "a_b.c". Script packs have a folder of their own and no extension.
static std::string PathOf(const LoadItem& item) {
    return item.isLua ? base::Format("LuaAssetBundle/{0}_{1}", item.bundleName, item.md5)
                      : base::Format(FileName, item.bundleName, item.md5, item.extension);
}
// Begins its next try.
static std::string NextAddressOf(LoadItem& item) { return item.tries->Begin() + "/" + PathOf(item); }

// Reports the frames spent in the queue: added in frame 100 and started in frame 130 gives 30.
static void TellStart(const LoadItem& item) {
    DownloadHooks::OnDownloadStart(item.bundleName, QELTime::GetFrameCount() - item.frameOnAddQueue,
                                   item.loadPriority);
}

// An expected size of 0 or less counts as unknown, and then whatever isn't empty passes. With a
// size of 500 only 500 bytes do. The cast is reached for positive sizes only, so a negative one
// can't turn into a huge number.
static bool IsRightSize(const LoadItem& item, size_t received) {
    return received > 0 && (item.size <= 0 || received == size_t(item.size));
}

// Follows the body pointer untested, so a finished fetch must carry a body, if only an empty one;
// the failure logs come through here too.
static size_t Received(const engine::Fetch& fetch) { return fetch.Response().body->size(); }

// ---- a loose archive through the local cache ----------------------------------------------------

static void OnWritten(const Item& item, const Archive& archive, LoadResult result) {
    if (IsForgotten(*item)) {
        // An archive opened for a former run has no taker left, so it is unloaded together with
        // its objects.
        if (archive) archive->Unload(true);
    } else if (archive) {
        OnDownloadComplete(item, archive, result);
    } else if (result == LoadResult::Succ) {  // only written: the next pass reads it
        Requeue(item);
    } else {
        // Neither opened nor written: this counts against the content, not against the network.
        OnDownloadFail({item}, FileTries::Failure::Content, result);
    }
}

static void Write(const Item& item, const std::shared_ptr<engine::Bytes>& content) {
    if (item->skipDiskCache && !item->copies->IsWrong()) WebGLLoadCache::RemoveCacheFile(PathOf(*item));
    // The last pointer shares ownership of the whole item but points at its priority. Whoever
    // holds it keeps the item alive and sees a priority that is raised later, while the flag
    // before it is fixed at the time of this call.
    WebGLLoadCache::TryWriteCache(
        item->bundleName, item->md5, item->extension, item->isLua, item->size, content,
        [item](const Archive& archive, LoadResult result) { OnWritten(item, archive, result); },
        item->loadPriority >= LoadPriority::High,
        std::shared_ptr<const LoadPriority>(item, &item->loadPriority), item->copies->IsWrong());
}

// Item and address come by value, because the routine goes on after its caller has returned and
// references would dangle after the first wait.
static engine::Routine RoutineDownloadInFileSystem(Item item, std::string address) {
    // Made with the first try and kept in the item, so what one try finds out about the copies is
    // still known in the next.
    if (!item->copies) item->copies.emplace(PathOf(*item));
    engine::Fetch fetch({.url = address,
                         .timeoutSeconds = item->timeout,
                         .silenceSeconds = item->tries->SilenceSeconds(),
                         .maxSize = WebGLLoadUtility::SizeLimit(item->size),
                         .inspect = item->copies->Inspector()});
    co_await fetch;
    if (IsForgotten(*item)) co_return;
    // The budget covers the transfer alone; it is free again before the content is written or
    // another try is queued.
    GiveBudgetBack(*item);
    const engine::HttpResponse& response = fetch.Response();
    // An answer that is fine but has the wrong size skips this block and ends below as a failure,
    // like a broken connection.
    if (response.Ok() && IsRightSize(*item, Received(fetch))) {
        // The order of the two tests matters: Fail is called for a suspect copy only, so a good
        // one costs no try. When Fail returns false, even the suspect content goes on to Write.
        if (item->copies->IsSuspect() && item->tries->Fail(FileTries::Failure::Content))
            Requeue(item);
        else
            Write(item, response.body);
        co_return;
    }
    if (item->tries->Failed() == 0)  // the others would only fill the log
        engine::LogError(
            base::Format("[WebGLLoadUtility] RoutineDownloadInFileSystem 下载失败, 可能网络不好， {0} "
                         "{1} {2}, 尝试次数：{3}, 错误code:{4}, clientIP:{5}",
                         address, item->size, Received(fetch), item->tries->Failed(),
                         int32_t(response.result), settings.ipAddress));
    OnDownloadFail({item}, FileTries::FailureOf(response), LoadResult::BadError);
}

void InternalDownloadAssetBundleInFileSystem(const Item& item) {
    TellStart(*item);
    // NextAddressOf begins a try as a side effect, so it is called once for each routine. Being an
    // argument, it runs before the routine's body, which thus asks for SilenceSeconds when the try
    // has already begun.
    QELScheduler::RunRoutine(RoutineDownloadInFileSystem(item, NextAddressOf(*item)));
}

// ---- an archive in a pack -----------------------------------------------------------------------

static void AnswerMembers(const std::vector<Item>& members) {
    // Each waiting item looks for its own archive in the bundle cache, where reading the pack has
    // put them. One that isn't there is queued again if LeavePack allows it, and otherwise
    // completed with a null archive and ExceptionFile.
    for (const Item& item : members) {
        // Asked again for each member, so that a change of run during one completion also stops
        // the answers to the rest.
        if (IsForgotten(*item)) return;
        Archive archive = WebGLBundleCache::PeekAssetBundle(item->bundleName);
        if (!archive && LeavePack(*item))
            Requeue(item);
        else
            OnDownloadComplete(item, archive, archive ? LoadResult::Succ : LoadResult::ExceptionFile);
    }
}

static constexpr const char* PackFailure =
    "[WebGLLoadUtility] InternalDownloadLzmaBundleInFileSystem 下载失败, 可能网络不好， {0} {1} {2} "
    "timeout:{3}";
static constexpr const char* PackFailureInWeb =
    "[WebGLLoadUtility] InternalDownloadLzmaBundleInWeb 下载失败, 可能网络不好， {0} {1} {2}";

// Silent once a try of this item has failed. The text for use without a cache has places for three
// values, so the timeout shows up in the other one only.
static void LogPackFailure(const LoadItem& item, const std::string& address, int32_t received) {
    if (item.tries->Failed() == 0)
        engine::LogError(base::Format(WebGLLoadCache::IsUseCache() ? PackFailure : PackFailureInWeb, address,
                                      item.size, received, item.timeout));
}

// One try. What came but can't be read is fetched once more.
static void RequestPack(const Item& item, const std::string& updateUrl, bool lastTimeIsDamaged,
                        PackSource first) {
    const std::string filePath = base::Format(FileName, item->lzmaName, item->md5, item->extension);
    const std::string address = updateUrl + "/" + filePath;
    // Captures copies, because the answer can come after this call has returned. Though item is a
    // reference here, what is captured is the owning pointer itself.
    auto complete = [=](PackCopy copy) {
        if (IsForgotten(*item)) return;
        // Both values are saved now: the buffer is moved away by the reading below, and the
        // failure log still wants its length.
        const bool ok = copy.ok;
        const int32_t received = copy.buffer->length;
        if (ok && !WebGLLzmaBundles::ReadLzmaAndLoadAB(item->lzmaName, item->md5, std::move(copy.buffer),
                                                       filePath)) {
            const PackSource next = NextSource(copy.source);
            // An unreadable copy from a place before the server just leads on to the next place.
            // It begins no new try, and lastTimeIsDamaged is handed on unchanged.
            if (copy.source != PackSource::Server)
                return RequestPack(item, updateUrl, lastTimeIsDamaged, next);
            WebGLLoadCache::RemoveCacheFile(filePath);  // or it would fail for ever
            // A wrong one has come twice already.
            if (!lastTimeIsDamaged && !copy.isWrong) return RequestPack(item, updateUrl, true, next);
            // Reached with the second unreadable copy from the server, or at once with one marked
            // as wrong. Since ok is still true, the members go to AnswerMembers, where those
            // without an archive can leave the pack, rather than fail together.
            WebGLLzmaBundles::InvalidLzmaItem(item->lzmaName);  // its archives travel alone from now on
        }
        // The repeated requests above return before this line, so the item keeps its share of the
        // budget until the pack is settled.
        GiveBudgetBack(*item);
        // The list is emptied before anybody is answered. An archive of the same pack that is
        // asked for during the answers then finds an empty list and starts a request of its own,
        // instead of joining one that is already over.
        const auto members = std::exchange(state.loadingLzmaDic[item->lzmaName], {});
        if (ok) return AnswerMembers(members);
        LogPackFailure(*item, address, received);
        OnDownloadFail(members, copy.failure, LoadResult::BadError);
    };
    // Good for a single try; hasNext merely passes on whether the item has more of them. A call
    // that starts anywhere but at Package leaves the host's cache out.
    GetPack({.url = address,
             .tries = {.count = 1, .hasNext = item->tries->HasNext()},
             .timeout = item->timeout,
             .maxSize = WebGLLoadUtility::SizeLimit(item->size),
             .useHostCache = first == PackSource::Package,
             .first = first,
             .isLogged = false},
            complete);
}

void InternalDownloadLzmaBundle(const Item& item) {
    // The pack may have brought this archive while the item was waiting in the queue. Nothing is
    // sent then, so the budget goes back at once.
    if (Archive archive = WebGLBundleCache::PeekAssetBundle(item->bundleName)) {
        GiveBudgetBack(*item);
        return OnDownloadComplete(item, archive, LoadResult::Succ);
    }
    std::vector<Item>& waiting = state.loadingLzmaDic[item->lzmaName];
    waiting.push_back(item);
    // The item was added just before, so a size of 1 means that nobody else waits for this pack.
    // Three archives asked for together make one request and three entries, and only the first
    // item's tries are used.
    if (waiting.size() == 1)
        RequestPack(item, item->tries->Begin(), false, PackSource::Package);
    else
        GiveBudgetBack(*item);  // the first one stands for the pack
}

// ---- without a local cache ----------------------------------------------------------------------

static bool MayUseHostCache(const LoadItem& item) {
    // WxSync items qualify by their priority alone, UIRenderSync ones only in the full screen view
    // under load: with a busy count of 5, six transfers must be in flight. The test of iWebglLoad
    // also protects the calls through it in DownloadAssetBundleInWeb.
    return settings.isUseSyncLoadFromWxCache && settings.iWebglLoad &&
           (item.loadPriority == LoadPriority::WxSync ||
            (item.loadPriority == LoadPriority::UIRenderSync && WebGLGameEngineEvent::isInFullScreenView &&
             state.inFlight.Total() > settings.busyQueueDownloadingCount));
}

bool DownloadAssetBundleInWeb(const Item& item) {
    if (MayUseHostCache(*item)) {
        // Only successful loads count. With a limit of 2, a third archive that the host has stays
        // queued, while one that it hasn't goes on to an ordinary transfer.
        if (state.syncLoadCountOnce < settings.maxSyncLoadingCountOnce) {
            if (Archive archive = settings.iWebglLoad->TryLoadABInWxCache(
                    item->bundleName, item->md5, item->extension, item->isLua, item->size)) {
                ++state.syncLoadCountOnce;
                Dequeue(*item);
                OnDownloadComplete(item, archive, LoadResult::Succ);
                return true;
            }
        } else if (settings.iWebglLoad->IsExistABInWxCache(item->bundleName, item->md5)) {
            return false;  // in the next pass
        }
    }
    return TryTransfer(item);
}

static void LogWebFailure(const LoadItem& item, const engine::Fetch& fetch, LoadResult result) {
    const std::string& address = fetch.Url();
    const auto code = int32_t(fetch.Response().result);
    if (result == LoadResult::BadError)
        engine::LogError(base::Format(
            "[WebGLLoadUtility] RoutineDownloadInWeb 下载失败, 可能网络不好， {0} {1} {2}, 尝试次数：{3}, "
            "错误code:{4}  超时时间:{5} bundleName{6}",
            address, item.size, Received(fetch), item.tries->Failed(), code, item.timeout, item.bundleName));
    else
        engine::LogError(base::Format(
            result == LoadResult::ErrorFile ? "[WebGLLoadUtility] RoutineDownloadInWeb 下载失败, "
                                              "可能出Bug，文件大小对不上， {0} {1} {2}, "
                                              "尝试次数：{3}, 错误code:{4}, clientIP: {5}"
                                            : "[WebGLLoadUtility] RoutineDownloadInWeb "
                                              "下载异常，文件大小一致，但加载不了，下次跳过缓存， {0} "
                                              "{1} {2}, 尝试次数：{3}, 错误code:{4}, clientIP: {5}",
            address, item.size, Received(fetch), item.tries->Failed(), code, settings.ipAddress));
}

static void RoutineDownloadInWebComplete(const Item& item, FileTries::Failure failure, const Archive& archive,
                                         LoadResult result) {
    // ErrorFile goes to OnDownloadComplete and not to OnDownloadFail: the same odd size has come
    // twice, and another fetch would hardly bring a different one.
    if (result == LoadResult::ErrorFile || archive) return OnDownloadComplete(item, archive, result);
    if (result == LoadResult::ExceptionFile) {
        // Takes effect in the next try. If the host can delete its file, that happens here and the
        // plain address is used again; if not, InternalDownloadAssetBundleInWeb changes the
        // address.
        item->skipDiskCache = true;
        if (settings.delDiskCacheFileAction) {
            std::string file = base::Format(FileName, item->bundleName, item->md5, item->extension);
            engine::LogWarning(
                "[WebGLLoadUtility] InternalDownloadAssetBundleInWeb "
                "下载异常，调用宿主的删除缓存文件 " +
                file);
            WebGLLoadUtility::DelDiskCacheFile(file);
        }
    }
    OnDownloadFail({item}, failure, result);
}

static engine::Routine RoutineDownloadInWeb(Item item, std::string address) {
    engine::Fetch fetch({.url = address,
                         .timeoutSeconds = item->timeout,
                         .silenceSeconds = item->tries->SilenceSeconds(),
                         .maxSize = WebGLLoadUtility::SizeLimit(item->size)});
    co_await fetch;
    if (IsForgotten(*item)) co_return;
    if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogDownloadComplete(item->bundleName, item->size);
    GiveBudgetBack(*item);

    const size_t received = Received(fetch);
    Archive archive =
        fetch.Response().Ok() && received ? engine::Archive::Open(*fetch.Response().body) : nullptr;
    LoadResult result = LoadResult::Succ;
    // With an expected size of 1000, an archive that opens but has 900 bytes is BadError the first
    // time and ErrorFile when 900 come again. A body of 1000 bytes that doesn't open is
    // ExceptionFile, which points at a damaged copy.
    if (!archive || !IsRightSize(*item, received)) {
        // The same wrong size twice is what the server has, not the network's doing.
        result = archive && received == item->lastDownloadedBytes ? LoadResult::ErrorFile
                 : !IsRightSize(*item, received)                  ? LoadResult::BadError
                                                                  : LoadResult::ExceptionFile;
        LogWebFailure(*item, fetch, result);
        // Stored after the comparison above; stored earlier, each wrong size would match itself
        // and pass for a repeated one.
        item->lastDownloadedBytes = received;
        if (archive) archive->Unload(true);
    }
    RoutineDownloadInWebComplete(item, FileTries::FailureOf(fetch.Response()), archive, result);
}

// The host keeps what was fetched; nothing is loaded.
static engine::Routine RoutineRequestGetWXWrite(Item item, std::string address) {
    engine::Fetch fetch({.url = address,
                         .timeoutSeconds = item->timeout,
                         .silenceSeconds = item->tries->SilenceSeconds(),
                         .maxSize = WebGLLoadUtility::SizeLimit(item->size)});
    co_await fetch;
    if (IsForgotten(*item)) co_return;
    GiveBudgetBack(*item);
    // The size isn't compared here, and a failure is reported as completed with ErrorFile, so this
    // routine never asks for another try.
    OnDownloadComplete(item, nullptr, fetch.Response().Ok() ? LoadResult::Succ : LoadResult::ErrorFile);
}

void InternalDownloadAssetBundleInWeb(const Item& item) {
    std::string address = NextAddressOf(*item);
    if (item->skipDiskCache && !settings.delDiskCacheFileAction) {
        // With the frame time added, the address differs from the one under which the bad copy was
        // cached, so that copy isn't served again.
        address = base::Format("{0}?v={1}", address, QELTime::GetFrameTime());
        engine::LogWarning(
            "[WebGLLoadUtility] InternalDownloadAssetBundleInWeb "
            "下载异常，跳过缓存开启强制重新下载 " +
            address);
    }
    if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogReqDownload(item->bundleName, item->size);
    TellStart(*item);
    QELScheduler::RunRoutine(item->loadPriority == LoadPriority::StealLow
                                 ? RoutineRequestGetWXWrite(item, address)
                                 : RoutineDownloadInWeb(item, address));
}

}  // namespace QelEngine::WebGL::Downloads
