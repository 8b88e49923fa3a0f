// The inside of the download scheduler, for its queues and its transfers only.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "core/FrameBudget.h"
#include "core/PriorityLists.h"
#include "delivery/FileTries.h"
#include "delivery/StoredFiles.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/Archive.h"
#include "engine/Http.h"
#include "engine/Routine.h"

namespace QelEngine::WebGL::Downloads {

// Half a minute of failures costs the server little more than a request a second for each archive.
constexpr FileTries::Rule ArchiveRule{.count = 16,
                                      .pause = 0.25f,
                                      .longestPause = 2,
                                      .isPausedWhenMissing = true,
                                      .useBackup = true,
                                      .silentCount = 2,
                                      .patience = 5};

// An archive that was asked for, until it is answered.
struct LoadItem {
    std::string bundleName;
    std::string lzmaName;  // the pack that carries it; empty for a loose archive
    std::string md5;       // of the pack, if there is one, and so is the size
    std::string extension;
    int32_t size = 0;
    int32_t timeout = 0;  // seconds for one transfer
    bool isLua = false;
    uint64_t lastDownloadedBytes = 0;  // by the transfer that failed last
    std::optional<IncomingCopies> copies;
    std::shared_ptr<FileTries> tries;  // of the file that brings it
    float renewalPause = 0;  // seconds; set for a damaged archive, which starts anew when it is given up
    double renewalTime = 0;  // until then it rests, unless somebody joins
    bool skipDiskCache = false;
    LoadPriority loadPriority = LoadPriority::Normal;
    LimitCountGroup limitCountGroup = LimitCountGroup::Max;  // the one charged for its transfer
    int32_t loadRequesterFlag = 0;
    int32_t frameOnAddQueue = 0;
    std::vector<WebGLLoadUtility::ArchiveDone> completes;

    PriorityPlace place;
    uint32_t run = 0;  // of the scheduler
};
using Item = std::shared_ptr<LoadItem>;
using Archive = engine::Ref<engine::Archive>;

struct State {
    bool isInitialized = false;
    bool isUseUIHighPriority = false;
    float downloadSpeedRatio = 1;

    std::unordered_map<std::string, Item> loadingDic;  // all that are queued or on their way
    PriorityLists<LoadItem> arriving;                  // queued since the last pass
    PriorityLists<LoadItem> waiting;  // before those: the device has no copy, only room is missing
    std::vector<Item> pausing;        // before they are queued again
    std::vector<Item> withdrawn;      // queued, and left by their last requester
    // By archive or pack, until it is here: whoever asks next keeps the pauses, and so do a pack's archives.
    std::unordered_map<std::string, std::shared_ptr<FileTries>> tries;
    std::map<std::string, std::vector<Item>> loadingLzmaDic;  // pack on its way -> who waits for it
    std::unordered_set<std::string> downloadedAbNameSet;
    std::unordered_set<std::string> refetchedAbNameSet;  // they held what couldn't be read
    std::optional<double> offlineSince;  // begin of the first request in a row that found no server

    FrameBudget inFlight{{1, 4, 6, 8, 12},
                         {LoadPriority::Steal, LoadPriority::Low, LoadPriority::ActorAnimationClip,
                          LoadPriority::High, LoadPriority::WxSync}};
    int64_t downloadingByteSize = 0;
    int32_t syncLoadCountOnce = 0;  // archives loaded from the host's cache in this pass
    WebGLLoadUtility::Statistics statistics;
};

// Set by the scripts, the host and the query answer; a restart leaves them as they are.
struct Settings {
    std::string ipAddress;
    int32_t maxDownloadingByteSize = 10 << 20;
    int32_t busyQueueDownloadingCount = 10;
    int32_t maxSyncLoadingCountOnce = 10;
    bool isUseSyncLoadFromWxCache = true;
    engine::Ref<IWebGLLoad> iWebglLoad;
    std::function<void(const std::string&)> delDiskCacheFileAction;
    uint32_t run = 0;  // raised by each Clear, so that a late answer counts for nothing
};

extern State state;
extern Settings settings;

// ---- the queues ----

void ReqDownloadAssetBundle(const std::string& bundleName, const std::string& md5,
                            const std::string& extension, int32_t size, const std::string& lzmaName,
                            WebGLLoadUtility::ArchiveDone complete, LoadPriority loadPriority,
                            LoadRequester loadRequester);
bool Dequeue(const LoadItem& item);  // false when it doesn't wait
// Charges the budget and sends it on its way; false while there is no room.
bool TryTransfer(const Item& item);
void GiveBudgetBack(const LoadItem& item);  // once for each transfer
void OnDownloadComplete(const Item& item, const Archive& archive, LoadResult result);
// Of one file, for all who wait for it: back into the queue, or answered with the result after the last try.
void OnDownloadFail(const std::vector<Item>& items, FileTries::Failure failure, LoadResult result);
void Requeue(const Item& item);
// From now on the archive travels alone. False when the manifest doesn't know it by itself.
bool LeavePack(LoadItem& item);

// ---- the transfers ----

void InternalDownloadAssetBundleInFileSystem(const Item& item);
void InternalDownloadLzmaBundle(const Item& item);
// Without a local cache. True when the item left the queue.
bool DownloadAssetBundleInWeb(const Item& item);
void InternalDownloadAssetBundleInWeb(const Item& item);

// ---- packs --------------------------------------------------------------------------------------

enum class PackSource { Package, Cache, Server };  // in the order they are asked

inline PackSource NextSource(PackSource source) {
    return source == PackSource::Package ? PackSource::Cache : PackSource::Server;
}

struct PackOrder {
    std::string url;
    FileTries::Rule tries{};
    int32_t timeout = 60;
    int32_t maxSize = WebGLLoadUtility::UnknownSize;
    LoadPriority loadPriority = LoadPriority::Normal;
    bool useHostCache = false;
    // Later ones leave out what couldn't be read: the server's copy takes its place.
    PackSource first = PackSource::Package;
    bool isStored = true;
    bool isLogged = true;  // else whoever asks tells of a failure
};
struct PackCopy {
    bool ok = false;
    BufferHandle buffer;  // of a failed answer, too
    PackSource source = PackSource::Server;
    FileTries::Failure failure{};  // of the last try, if it isn't ok
    bool isRefused = false;        // the server works but has no such pack
    bool isWrong = false;          // whole, but not what its version text tells
    std::string digest;            // of one from the server
};
void GetPack(const PackOrder& order, std::function<void(PackCopy)> complete);

}  // namespace QelEngine::WebGL::Downloads
