/*
 * Gets asset archives for callers who ask by name, letting requests for one name share a single
 * LoadItem and so a single transfer. A request that isn't answered at once enters `loadingDic`
 * and, through Requeue, the queue `arriving` or, while a pause runs, `pausing`. Update walks the
 * queues from the highest priority down; an item is read from the device or, when count and bytes
 * allow, transferred. Results come back through OnDownloadComplete or OnDownloadFail, which answer
 * the callbacks or queue the item again. Clear replaces `state` and raises `settings.run`, by
 * which items of an earlier run are recognised.
 */
#include "delivery/WebGLLoadUtility.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLogs.h"
#include "core/WebGLProfiles.h"
#include "delivery/Downloads.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

using namespace Downloads;

namespace Downloads {
State state;
Settings settings;
}  // namespace Downloads

static constexpr int32_t MinTimeout = 15;  // seconds
static constexpr int32_t SlowestBytesPerSecond = 70'000;
static constexpr float MaxRenewalPause = 60;  // seconds

// ---- requests -----------------------------------------------------------------------------------

void WebGLLoadUtility::DownloadAssetBundle(const std::string& bundleName, ArchiveDone complete,
                                           LoadPriority loadPriority, LoadRequester loadRequester) {
    if (!state.isInitialized) return;
    std::string md5, lzmaName;
    int32_t size = 0;
    if (!WebGLAssetBundleManifest::TryGetInfo(bundleName, md5, size, lzmaName))
        return complete(nullptr, LoadResult::NotExists);
    ReqDownloadAssetBundle(bundleName, md5, "", size, lzmaName, std::move(complete), loadPriority,
                           loadRequester);
}

// These stand for many who know nothing of each other.
static constexpr int32_t SharedRequesters = int32_t(LoadRequester::Unknown) | int32_t(LoadRequester::Steal) |
                                            int32_t(LoadRequester::Dependence) |
                                            int32_t(LoadRequester::Scene);

static void Join(LoadItem& item, WebGLLoadUtility::ArchiveDone complete, int32_t requester) {
    // A repeated requester is only logged: its callback is still added and answered.
    if (item.loadRequesterFlag & requester & ~SharedRequesters)
        engine::LogError(
            base::Format("[WebGLLoadUtility] BigBug!!!, 同个模块在请求相同的资源加载 {0}, {1}, {2}",
                         item.bundleName, item.loadRequesterFlag, requester));
    item.loadRequesterFlag |= requester;
    // Somebody waits now, so a renewal's pause is cut short: the next Requeue puts the item in
    // `arriving` if its tries are due.
    item.renewalTime = 0;
    item.completes.push_back(std::move(complete));
}

// The file that is really transferred, and the key in `state.tries`: archives of one pack thus
// share one record of attempts.
static const std::string& FileOf(const LoadItem& item) {
    return item.lzmaName.empty() ? item.bundleName : item.lzmaName;
}

// A count of 1 means that only the map holds the record, so no item is using it and old failures
// no longer count. Otherwise a new item continues the attempts that others have under way, unless
// these are used up.
static std::shared_ptr<FileTries> TriesFor(const std::string& file) {
    std::shared_ptr<FileTries>& tries = state.tries[file];
    if (!tries)
        tries = std::make_shared<FileTries>(ArchiveRule);
    else if (tries.use_count() == 1 || tries->IsOver())  // nobody is about to go on with them
        tries->BeginAnew();
    return tries;
}

void Downloads::ReqDownloadAssetBundle(const std::string& bundleName, const std::string& md5,
                                       const std::string& extension, int32_t size,
                                       const std::string& lzmaName, WebGLLoadUtility::ArchiveDone complete,
                                       LoadPriority loadPriority, LoadRequester loadRequester) {
    if (bundleName.empty() || md5.empty()) {
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format("[WebGLLoadUtility] DownloadAssetBundle失败，加载的bundle不在manifest中 "
                         "bundleName={0}, md5={1}",
                         bundleName, md5));
        return complete(nullptr, LoadResult::NotExists);
    }
    if (loadPriority != LoadPriority::StealLow || WebGLLoadCache::IsUseCache())
        if (Archive archive = WebGLBundleCache::GetAssetBundle(bundleName))
            return complete(archive, LoadResult::Succ);

    if (auto found = state.loadingDic.find(bundleName); found != state.loadingDic.end()) {
        WebGLLoadUtility::TryChangeDownloadPriority(bundleName, loadPriority);
        return Join(*found->second, std::move(complete), int32_t(loadRequester));
    }
    // Counted at the first request of a name, not at its arrival. IsDownloaded reads the same set,
    // so it is true from here on.
    if (state.downloadedAbNameSet.insert(bundleName).second) {
        ++state.statistics.downloadedAsstetBundleCount;
        state.statistics.downloadedAssetBundleSize += size;
    }
    auto item = std::make_shared<LoadItem>();
    item->frameOnAddQueue = QELTime::GetFrameCount();
    item->bundleName = bundleName;
    item->lzmaName = lzmaName;
    item->md5 = md5;
    item->extension = extension;
    item->size = size;
    item->timeout = WebGLLoadUtility::CalTimeoutBySize(size);
    item->loadPriority = loadPriority;
    item->run = settings.run;
    item->tries = TriesFor(FileOf(*item));
    Join(*item, std::move(complete), int32_t(loadRequester));
    state.loadingDic.emplace(bundleName, item);
    Requeue(item);
}

bool WebGLLoadUtility::IsOnItsWay(const std::string& bundleName) {
    return state.loadingDic.contains(bundleName);
}

// One of its assets can't be read: it is fetched again, once a run. What the device holds of it stays until
// then.
static void OnDamaged(const engine::Archive& archive) {
    const auto [bundleName, packFile] = WebGLBundleCache::OriginOf(archive);
    if (!state.isInitialized || bundleName.empty() || !state.refetchedAbNameSet.insert(bundleName).second)
        return;
    auto item = std::make_shared<LoadItem>();
    item->bundleName = bundleName;
    item->loadPriority = LoadPriority::High;
    // There is no callback, but a flag must be set, or AnswerWithdrawn would take the item for one
    // that nobody wants.
    item->loadRequesterFlag = int32_t(LoadRequester::Unknown);
    item->run = settings.run;
    // Above zero, it lets RenewLater keep the item going after a failure, first after 1 second.
    item->renewalPause = 1;
    // Without a pack, the damaged archive came from its own file, so TryStart must not read the
    // stored copy again.
    item->skipDiskCache = packFile.empty();
    if (!packFile.empty()) StoredFiles::Suspect(packFile, [] {});
    // Fills in md5, size, timeout and tries, which Requeue and the transfer need. An archive
    // without an entry of its own can't be fetched alone, so nothing is queued.
    if (!LeavePack(*item)) return;
    state.loadingDic.emplace(bundleName, item);
    Requeue(item);
}

// Only clears the bit; the callback stays in the list and is answered with the rest. Update
// handles `withdrawn` later and looks at the flag again, so a request that joins in between keeps
// the item alive.
void WebGLLoadUtility::CancleDownload(const std::string& bundleName, LoadRequester loadRequester) {
    auto found = state.loadingDic.find(bundleName);
    if (found == state.loadingDic.end()) return;
    const Item& item = found->second;
    item->loadRequesterFlag &= ~int32_t(loadRequester);
    if (!item->loadRequesterFlag) state.withdrawn.push_back(item);
}

void WebGLLoadUtility::TryChangeDownloadPriority(const std::string& bundleName,
                                                 LoadPriority newLoadPriority) {
    auto found = state.loadingDic.find(bundleName);
    if (found == state.loadingDic.end() || found->second->loadPriority >= newLoadPriority) return;
    const Item& item = found->second;
    item->loadPriority = newLoadPriority;
    // An item in transfer is in no queue: its priority changes, but it isn't queued a second time.
    if (Dequeue(*item)) state.arriving.Add(item, newLoadPriority);
}

bool WebGLLoadUtility::StealDownload(const std::string& bundleName, bool includeDeps, StealDone callback,
                                     float cacheTime) {
    std::string md5, lzmaName;
    int32_t size = 0;
    if (!WebGLAssetBundleManifest::TryGetInfo(bundleName, md5, size, lzmaName) || !lzmaName.empty()) {
        callback(bundleName, false);
        return false;
    }
    std::vector<std::string> names;
    if (!IsDownloaded(bundleName)) names.push_back(bundleName);
    if (includeDeps)
        for (const std::string& dependency : WebGLAssetBundleManifest::GetABDepList(bundleName))
            if (!IsDownloaded(dependency)) names.push_back(dependency);
    if (names.empty()) {
        callback(bundleName, true);
        return false;
    }

    struct Steal {
        StealDone callback;
        // Starts at the full count, because DownloadAssetBundle may answer inside the loop: with
        // three names it goes 3, 2, 1, 0, and only the last answer runs the callback.
        size_t left;
        bool allOk = true;
    };
    auto steal = std::make_shared<Steal>(Steal{std::move(callback), names.size()});
    for (const std::string& name : names) {
        auto complete = [steal, name, bundleName, cacheTime](const Archive& archive, LoadResult result) {
            if (result != LoadResult::Succ) steal->allOk = false;
            if (archive && cacheTime <= 0) WebGLBundleCache::ReleaseAssetBundle(name);
            if (archive && cacheTime > 0) WebGLBundleCache::DelayReleaseAssetBundle(name, cacheTime, false);
            if (--steal->left == 0) std::exchange(steal->callback, {})(bundleName, steal->allOk);
        };
        DownloadAssetBundle(name, complete, LoadPriority::Steal, LoadRequester::Steal);
    }
    return true;
}

bool WebGLLoadUtility::IsDownloaded(const std::string& bundleName) {
    return state.downloadedAbNameSet.contains(bundleName);
}

// ---- queues -------------------------------------------------------------------------------------

bool Downloads::Dequeue(const LoadItem& item) {
    return state.arriving.Remove(item) || state.waiting.Remove(item) ||
           std::erase_if(state.pausing, [&](const Item& pausing) { return pausing.get() == &item; });
}

// The callbacks may do anything: after a Clear, the rest of them is forgotten, too.
static void Answer(const Item& item, const std::vector<Archive>& archives, LoadResult result) {
    auto completes = std::exchange(item->completes, {});
    for (size_t i = 0; i < completes.size() && item->run == settings.run; ++i)
        engine::Guarded([&] { completes[i](archives[i], result); });
}

// True for an item that nobody waits for any more.
static bool AnswerWithdrawn(const Item& item) {
    // An item in transfer can't be dequeued, so it isn't cancelled here but runs to its end.
    if (item->loadRequesterFlag || !Dequeue(*item)) return false;
    state.loadingDic.erase(item->bundleName);
    Answer(item, std::vector<Archive>(item->completes.size()), LoadResult::Cancel);
    return true;
}

static bool TryStart(const Item& item) {
    if (!WebGLLoadCache::IsUseCache()) return DownloadAssetBundleInWeb(item);
    // A pack's archives aren't looked up one by one on the device, and a damaged archive isn't
    // read from there again.
    if (item->lzmaName.empty() && !item->skipDiskCache)
        if (Archive archive = WebGLLoadCache::TryReadCache(item->bundleName, item->md5, item->extension,
                                                           item->isLua, item->size)) {
            Dequeue(*item);
            OnDownloadComplete(item, archive, LoadResult::Succ);
            return true;
        }
    return TryTransfer(item);
}

static void UpdateQueue(LoadPriority priority) {
    // What is refused for one of these is refused for all behind it.
    state.waiting.Walk(priority, [](const Item& item) { return AnswerWithdrawn(item) || TryTransfer(item); });
    // An arriving item gets one look at the device. If that fails and there is no room for a
    // transfer, it moves to `waiting`, where only the transfer is tried again, so the disk isn't
    // asked on each pass.
    state.arriving.Walk(priority, [priority](const Item& item) {
        if (AnswerWithdrawn(item) || TryStart(item) || !WebGLLoadCache::IsUseCache()) return true;
        state.arriving.Remove(*item);
        state.waiting.Add(item, priority);
        return true;
    });
}

void WebGLLoadUtility::Update() {
    if (!state.isInitialized) return;
    state.syncLoadCountOnce = 0;
    for (const Item& item : std::exchange(state.withdrawn, {})) AnswerWithdrawn(item);
    // The list is swapped out first, since Requeue puts an item that isn't due yet back into
    // `pausing`.
    for (const Item& item : std::exchange(state.pausing, {})) Requeue(item);
    for (auto priority = int32_t(MaxPriorityCount); priority-- > 0;) {
        // Checked before each priority: with a download limit of 20 and `maxSyncLoadingCountOnce`
        // at 5, lower priorities wait once 25 are loading. The sum is made in 64 bits, so that a
        // large setting can't overflow it.
        if (state.syncLoadCountOnce + state.inFlight.Total() >=
            int64_t(GetLimitMaxDownloadCount()) + settings.maxSyncLoadingCountOnce)
            return;
        UpdateQueue(LoadPriority(priority));
    }
}

void WebGLLoadUtility::FlushWxSyncReqDownload() {
    if (state.isInitialized) UpdateQueue(LoadPriority::WxSync);
}

// ---- transfers ----------------------------------------------------------------------------------

bool Downloads::TryTransfer(const Item& item) {
    LimitCountGroup group =
        state.inFlight.GroupOf(item->loadPriority, WebGLGameEngineEvent::isInFullScreenView);
    // The bytes are compared before this item's size is added, or a file above the limit could
    // never start. At a limit of 102,400 bytes with nothing under way, a file of 5,000,000 starts,
    // and the next waits until it is done.
    if (!state.inFlight.HasRoom(group, WebGLLoadUtility::GetLimitMaxDownloadCount()) ||
        state.downloadingByteSize >= WebGLLoadUtility::GetLimitMaxDownloadByteSize())
        return false;
    Dequeue(*item);
    // Kept in the item, so that GiveBudgetBack returns the place to the same group even if the
    // priority or the view has changed meanwhile.
    item->limitCountGroup = group;
    state.inFlight.Take(group);
    state.downloadingByteSize += item->size;
    ++state.statistics.totaDownloadCount;
    if (!item->lzmaName.empty())
        InternalDownloadLzmaBundle(item);
    else if (WebGLLoadCache::IsUseCache())
        InternalDownloadAssetBundleInFileSystem(item);
    else
        InternalDownloadAssetBundleInWeb(item);
    return true;
}

// To be called once for each start in TryTransfer, and before LeavePack, which changes the `size`
// that was added.
void Downloads::GiveBudgetBack(const LoadItem& item) {
    state.inFlight.GiveBack(item.limitCountGroup);
    state.downloadingByteSize -= item.size;
}

// Decides who keeps a fresh archive. If the name is already cached, the cached object is renewed
// from it and stays in place; if not and nobody waits, it is unloaded, as no one would give back a
// reference; else the archive cache keeps it.
static void Cache(const LoadItem& item, engine::Archive& archive) {
    if (const Archive cached = WebGLBundleCache::PeekAssetBundle(item.bundleName))
        cached->Renew(archive);  // it was damaged, or a pack has brought it meanwhile
    else if (item.completes.empty())
        archive.Unload(true);
    else
        WebGLBundleCache::CacheAssetBundle(item.bundleName, &archive, item.size);
}

// Nobody asks again for a damaged archive: it must come once the network is back. Who waits for it by name
// has ways of his own.
static bool RenewLater(const Item& item) {
    if (item->renewalPause == 0 || !item->completes.empty()) return false;
    item->tries->BeginAnew();
    item->renewalTime = engine::Current().time.clock() + item->renewalPause;
    // The pause just used is doubled for the next failure: 1, 2, 4, 8, 16, 32, then 60 seconds
    // each time.
    item->renewalPause = std::min(item->renewalPause * 2, MaxRenewalPause);
    Requeue(item);
    return true;
}

void Downloads::OnDownloadComplete(const Item& item, const Archive& archive, LoadResult result) {
    if ((result == LoadResult::BadError || result == LoadResult::Silent) && RenewLater(item)) return;
    if (archive) {
        item->tries->Succeed();
        state.tries.erase(FileOf(*item));
    }
    DownloadHooks::OnDownloadComplete(
        item->bundleName,
        item->lzmaName.empty() ? item->size : WebGLAssetBundleManifest::TryGetABSize(item->bundleName));
    state.statistics.totalDownloadedAssetBundleSize += item->size;
    if (item->lzmaName.empty() && archive)  // the archives of a pack are cached as it is read
        Cache(*item, *archive);
    // Before the callbacks: one that asks for the same name again must not join an item that is
    // already being answered.
    state.loadingDic.erase(item->bundleName);
    // All references first: whoever is called may give his back at once.
    std::vector<Archive> archives;
    for (size_t i = 0; i < item->completes.size(); ++i)
        archives.push_back(WebGLBundleCache::GetAssetBundle(item->bundleName));
    Answer(item, archives, result);
}

void Downloads::OnDownloadFail(const std::vector<Item>& items, FileTries::Failure failure,
                               LoadResult result) {
    // The items of one transfer share their tries, so the failure is counted once for all of them.
    // The list must not be empty.
    FileTries& tries = *items.front()->tries;
    // Read before the loop, since RenewLater may begin the same tries anew while the items are
    // gone through.
    const bool isOver = !tries.Fail(failure);
    // It may be looked for under a wrong name. The next start reads the sound table.
    if (isOver && tries.IsRefused()) StoredFiles::Suspect(WebGLInitCfgLzmaBundle::FilePath(), [] {});
    if (isOver && tries.IsSilent()) result = LoadResult::Silent;
    for (const Item& item : items) {
        // A callback of an earlier item may have called Clear; the rest is then forgotten.
        if (item->run != settings.run) return;
        if (isOver)
            OnDownloadComplete(item, nullptr, result);
        else
            Requeue(item);
    }
}

// Two pauses have to be over: the one between attempts and that of a renewal, which Join ends by
// setting its time to 0. An item in `pausing` is looked at again in the next Update.
void Downloads::Requeue(const Item& item) {
    if (item->tries->IsDue() && engine::Current().time.clock() >= item->renewalTime)
        state.arriving.Add(item, item->loadPriority);
    else
        state.pausing.push_back(item);
}

// Turns an item of a pack into one for the archive's own file. The old tries belong to the pack,
// so it gets others; the timeout follows from the new size and is therefore set last. False when
// the manifest has no own entry for the name.
bool Downloads::LeavePack(LoadItem& item) {
    item.lzmaName.clear();
    item.copies.reset();
    item.tries = TriesFor(item.bundleName);
    const bool isKnown = WebGLAssetBundleManifest::TryGetOwnInfo(item.bundleName, item.md5, item.size);
    item.timeout = WebGLLoadUtility::CalTimeoutBySize(item.size);
    return isKnown;
}

// ---- limits -------------------------------------------------------------------------------------

int32_t WebGLLoadUtility::CalTimeoutBySize(int32_t size) {
    // 7,000,000 bytes get 100 seconds; at 700,000 the quotient is 10, so the minimum of 15 holds.
    return std::max(MinTimeout, size / SlowestBytesPerSecond);
}

int32_t WebGLLoadUtility::GetLimitMaxDownloadCount() {
    static constexpr int32_t MaxDownloadingCount = 20, CountForBeginners = 10, BeginnersBelowLevel = 10;
    // At a ratio of 0.5 this is 10. A ratio of 0.04 gives 0, which the last line raises to 1, so
    // that downloads don't stop altogether.
    int32_t count = base::TruncToInt(state.downloadSpeedRatio * MaxDownloadingCount);
    if (WebGLGameEngineEvent::roleLevel < BeginnersBelowLevel) count = std::min(count, CountForBeginners);
    return std::max(count, 1);
}

int32_t WebGLLoadUtility::GetLimitMaxDownloadByteSize() {
    int32_t size = base::TruncToInt(state.downloadSpeedRatio * float(settings.maxDownloadingByteSize));
    // A limit of 0 would let TryTransfer start nothing, so 102,400 bytes take its place. A small
    // positive result stays as it is, because one file can start under it anyway.
    return size > 0 ? size : 100 << 10;
}

static void SetBackgroundLoadingPriority(engine::ThreadPriority priority) {
    engine::Current().device.backgroundLoadingPriority = priority;
}

void WebGLLoadUtility::CalcBackgroundLoadingPriority() {
    using engine::ThreadPriority;
    // The level comes first: below 4 it is High in every view. The values are read only now, so a
    // change of view needs another call.
    SetBackgroundLoadingPriority(WebGLGameEngineEvent::roleLevel < 4        ? ThreadPriority::High
                                 : WebGLGameEngineEvent::isInFullScreenView ? ThreadPriority::Normal
                                                                            : ThreadPriority::Low);
}

// ---- life and settings --------------------------------------------------------------------------

void WebGLLoadUtility::Initialize(const std::string& ipAddress) {
    settings.ipAddress = ipAddress;
    state.isInitialized = true;
    engine::Current().archives->onDamaged = OnDamaged;
    SetBackgroundLoadingPriority(engine::ThreadPriority::High);
}

bool WebGLLoadUtility::IsInitialized() { return state.isInitialized; }
void WebGLLoadUtility::Clear() {
    // Raised first, so that items still held by a transfer or a running Answer are seen to be old.
    // The old state dies at the end of the function, when `state` is already new, so what runs
    // while callbacks are destroyed finds whole queues.
    ++settings.run;
    auto old = std::exchange(state, {});
}

void WebGLLoadUtility::SetDoloadSpeedRatio(float speedRatio) { state.downloadSpeedRatio = speedRatio; }
void WebGLLoadUtility::SetMaxDownloadKbSize(int32_t kbSize) {
    // In double, because the product passes the int32 range from 2,097,152 kB on.
    settings.maxDownloadingByteSize = base::TruncToInt(double(kbSize) * 1024);
}
void WebGLLoadUtility::SetBusyQueueDownloadingCount(int32_t count) {
    settings.busyQueueDownloadingCount = count;
}
void WebGLLoadUtility::SetMaxSynLoadCountOnce(int32_t count) { settings.maxSyncLoadingCountOnce = count; }
void WebGLLoadUtility::SetIsUseSyncLoadFromWxCache(bool isSync) {
    settings.isUseSyncLoadFromWxCache = isSync;
}
void WebGLLoadUtility::SetIsUseUIHighPriority(bool value) { state.isUseUIHighPriority = value; }
bool WebGLLoadUtility::IsUseUIHighPriority() { return state.isUseUIHighPriority; }

void WebGLLoadUtility::SetWebGlLoadInterface(const engine::Ref<IWebGLLoad>& host) {
    settings.iWebglLoad = host;
    // The lambda reads the setting at each call, so it follows a change of host.
    WebGLProfiles::SetReportTitleAction(
        [] { return settings.iWebglLoad ? settings.iWebglLoad->GetReportTitle() : std::string(); });
}
const engine::Ref<IWebGLLoad>& WebGLLoadUtility::WebGlLoadInterface() { return settings.iWebglLoad; }
void WebGLLoadUtility::SetDelDiskCacheFileAction(std::function<void(const std::string&)> action) {
    settings.delDiskCacheFileAction = std::move(action);
}
void WebGLLoadUtility::DelDiskCacheFile(const std::string& name) {
    if (settings.delDiskCacheFileAction) settings.delDiskCacheFileAction(name);
}
const WebGLLoadUtility::Statistics& WebGLLoadUtility::GetStatistics() {
    // Brought up to date only here; the other numbers go on changing behind the returned
    // reference.
    state.statistics.downloadingCount = state.inFlight.Total();
    return state.statistics;
}

}  // namespace QelEngine::WebGL
