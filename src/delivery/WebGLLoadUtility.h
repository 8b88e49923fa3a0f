// The download scheduler: gets asset archives from the update server, the most urgent first, within limits.
#pragma once

#include <functional>
#include <string>

#include "base/Typed.h"
#include "core/LoadTypes.h"
#include "delivery/IWebGLLoad.h"
#include "delivery/WebGLSharedBuffers.h"

namespace QelEngine::WebGL {

class WebGLLoadUtility : public base::Typed {
    TYPED(WebGLLoadUtility, base::Typed, "QelEngine.WebGL.WebGLLoadUtility")

    // The archive comes with one reference of the archive cache, to be given back by who is called; null when
    // there is none.
    using ArchiveDone = std::function<void(const engine::Ref<engine::Archive>&, LoadResult)>;
    using PackDone = std::function<void(bool, BufferHandle)>;  // the bytes of a failed answer, too
    using StealDone = std::function<void(const std::string& bundleName, bool allOk)>;

    static void Initialize(const std::string& ipAddress);  // the client's address as the server sees it
    static void Update();                                  // one pass over the queues
    static void Clear();  // what was asked for is forgotten and never answered
    static bool IsInitialized();

    // May answer inside the call. Never answers while not initialised.
    static void DownloadAssetBundle(const std::string& bundleName, ArchiveDone complete,
                                    LoadPriority loadPriority,
                                    LoadRequester loadRequester = LoadRequester::Unknown);
    // Withdraws one requester; the archive is given up when nobody else waits and its transfer hasn't
    // started.
    static void CancleDownload(const std::string& bundleName, LoadRequester loadRequester);
    static void TryChangeDownloadPriority(const std::string& bundleName, LoadPriority newLoadPriority);  // up
    // In the background; loaded archives are kept for `cacheTime` seconds. False when nothing had to start:
    // the callback has run then.
    static bool StealDownload(const std::string& bundleName, bool includeDeps, StealDone callback,
                              float cacheTime);
    static void FlushWxSyncReqDownload();                     // starts what waits at the highest priority
    static bool IsDownloaded(const std::string& bundleName);  // or on its way
    // Also for a loaded archive that is fetched again, because one of its assets couldn't be read.
    static bool IsOnItsWay(const std::string& bundleName);

    // A text, or a whole pack, in at most `tryCount` attempts of `timeout` seconds. A longer answer than
    // `maxSize` fails. `hasNext`: the caller has another address, and goes there when this one is silent.
    static constexpr int32_t UnknownSize = 128 << 20;
    // For a file whose size a table tells, or not (0). With some room, so that a wrong size can be told.
    static int32_t SizeLimit(int32_t size) {
        return size > 0 && size < UnknownSize ? size + (64 << 10) : UnknownSize;
    }
    static void RequestGet(const std::string& url, const Callback_bool_string& complete, int32_t tryCount = 8,
                           int32_t timeout = 60, int32_t maxSize = UnknownSize, bool hasNext = false);
    static void RequestGetLzma(const std::string& url, PackDone complete, int32_t tryCount, int32_t timeout,
                               bool isTryUseSyncLoadFromWxCache, LoadPriority loadPriority,
                               int32_t maxSize = UnknownSize);

    // The last of these requests found no server, but one did less than `seconds` ago.
    static bool IsBrieflyOffline(double seconds);

    static int32_t CalTimeoutBySize(int32_t size);
    static int32_t GetLimitMaxDownloadCount();
    static int32_t GetLimitMaxDownloadByteSize();
    static void CalcBackgroundLoadingPriority();

    // Tuning by the scripts and the host, kept over a restart unless said otherwise.
    static void SetDoloadSpeedRatio(float speedRatio);  // back to 1 with Clear
    static void SetMaxDownloadKbSize(int32_t kbSize);
    static void SetBusyQueueDownloadingCount(int32_t count);
    static void SetMaxSynLoadCountOnce(int32_t count);
    static void SetIsUseSyncLoadFromWxCache(bool isSync);
    static void SetIsUseUIHighPriority(bool value);  // off with Clear
    static bool IsUseUIHighPriority();

    static void SetWebGlLoadInterface(const engine::Ref<IWebGLLoad>& host);
    static const engine::Ref<IWebGLLoad>& WebGlLoadInterface();
    static void SetDelDiskCacheFileAction(std::function<void(const std::string&)> action);
    static void DelDiskCacheFile(const std::string& name);

    struct Statistics {
        int64_t totalDownloadedAssetBundleSize = 0;
        int32_t totaDownloadCount = 0,
                downloadedAsstetBundleCount = 0;  // transfers started; distinct archives
        int64_t downloadedAssetBundleSize = 0;    // the bytes of these
        int32_t downloadingCount = 0;             // under way now
    };
    static const Statistics& GetStatistics();
};

}  // namespace QelEngine::WebGL
