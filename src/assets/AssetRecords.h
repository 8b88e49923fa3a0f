// What a pool of assets knows of its assets and their archives, from a request to the unloading.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/WebGLAssetPools.h"
#include "core/FrameBudget.h"
#include "core/LifeLevel.h"
#include "core/PriorityLists.h"
#include "core/ScanList.h"
#include "engine/Archive.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

// Late answers of downloads hold all of these weakly: an archive that nobody waits for any more is given
// back.
class AssetRecords : public std::enable_shared_from_this<AssetRecords> {
public:
    using LoadState = WebGLAssetPools::LoadState;
    using Setting = WebGLAssetPools::Setting;

    struct DepAbItem {
        std::string bundleName;
        LoadState loadState = LoadState::WaitLoad;
        LoadResult result{};
    };

    struct AssetItem;
    struct AssetBundleItem {
        std::string bundleName;
        engine::Ref<engine::Archive> assetBundle;
        LoadState loadState = LoadState::None;
        LoadPriority loadPriority{};
        int32_t downloadRetryCount = 0;
        float downloadBeginTime = 0, downloadNextRetryTime = 0;
        bool isLost = false;  // it was given up, and hasn't come since
        std::unordered_map<std::string, std::shared_ptr<AssetItem>> assets;
        std::vector<std::shared_ptr<DepAbItem>> depAbItems;
        std::unordered_set<engine::Ref<engine::Object>> delayDestorys;  // once the archive is gone
        int32_t abAssetCount = 0;                                       // as the manifest says
        int32_t loadedAssetCount = 0;
        int32_t asyncLoadingAssetCount = 0;  // the archive must stay while any is
        int32_t reqFrame = 0, reqSuccFrame = 0;
        float lastLoadAssetEndTime = 0;  // 0 since the last new request
        bool isInUnloadList = false;
        PriorityPlace place;
    };

    struct AssetItem {
        std::weak_ptr<AssetBundleItem> ownABItem;
        std::string assetName;
        engine::Ref<engine::Object> asset;
        std::shared_ptr<engine::ArchiveRequest> assetBundleRequest;
        LoadState loadState = LoadState::WaitLoad;
        LoadPriority loadPriority{};
        int32_t reqFrame = 0;
        MemoryTag memoryTag{};
        int32_t refCount = 0;
        float lastReleaseTime = 0;  // 0 while it is taken
        float lastAddExpTime = 0;
        LifeLevel life;
        int32_t mem = 0;               // estimated bytes
        std::vector<int32_t> usedIds;  // its own and those of the assets that it refers to
        AssetUnloadPolicy unloadPolicy{};
        bool isAsyncLoad = false;
        bool isLoadTemplateLod = false;  // waits for small copies of its pictures
        bool isDamaged = false;          // its archive is fetched again
        float damageEndTime = 0;         // when it doesn't wait for that any more
        PriorityPlace place;
    };
    using Bundle = std::shared_ptr<AssetBundleItem>;
    using Asset = std::shared_ptr<AssetItem>;

    AssetRecords(const base::TypeInfo& assetType, const Setting& setting);

    void Update();
    void Clear();

    bool TryLoad(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                 bool isRetryDownloadAgain, MemoryTag memoryTag);
    void TryCancle(const std::string& bundleName, const std::string& assetName);
    void RaisePriority(const Bundle& bundle, const Asset& item, LoadPriority newLoadPriority);
    bool IsRetrying(const Bundle& bundle) const;

    engine::Ref<engine::Object> Take(AssetItem& item);
    void Release(const std::string& bundleName, AssetItem& item);
    void ChangeMemoryTag(AssetItem& item, MemoryTag memoryTag);

    // Loaded assets, in all pools, that are this one or refer to it.
    static int32_t CountUsers(const engine::Ref<engine::Object>& asset);

    Bundle FindBundle(const std::string& bundleName) const;
    Asset Find(const std::string& bundleName, const std::string& assetName) const;

    std::unordered_map<std::string, Bundle> abDic;
    PriorityLists<AssetBundleItem> waitDownloadList;
    PriorityLists<AssetItem> waitLoadLists;
    int32_t assetCount = 0;
    int64_t assetSize = 0;
    int64_t totalLoadAssetSize = 0;

    static inline std::vector<std::weak_ptr<AssetRecords>> running;
    static inline WebGLAssetPools::Totals runTotals;          // of all, what only ever grows
    static inline int32_t curTotalPoolsLoadCountInFrame = 0;  // loads that all began in this pass

private:
    // Downloads.
    void RequestDownload(const Bundle& bundle, LoadPriority loadPriority);
    void Queue(const Bundle& bundle, LoadPriority loadPriority);
    void UpdateDownloads(LoadPriority loadPriority);
    static LoadState UpdateDependencies(const AssetBundleItem& bundle);
    static LoadResult WhyDependenciesFailed(const AssetBundleItem& bundle);
    static void GiveBackDependencies(AssetBundleItem& bundle);
    void Download(const Bundle& bundle);
    void OnArchive(const Bundle& bundle, const engine::Ref<engine::Archive>& archive);
    void OnDownloadFailed(const Bundle& bundle, LoadResult result);
    void UpdateRetries();

    // Loads.
    Asset AddAsset(const Bundle& bundle, const std::string& assetName, LoadPriority loadPriority,
                   MemoryTag memoryTag);
    void UpdateLoads(LoadPriority loadPriority);
    bool HasBudget(LoadPriority loadPriority, LimitCountGroup group) const;
    bool UpdateAsyncLoad(AssetBundleItem& bundle, AssetItem& item) const;
    void FinishLoad(AssetBundleItem& bundle, AssetItem& item);
    void OnLoadFailed(const AssetBundleItem& bundle, AssetItem& item);
    void OnLoaded(AssetBundleItem& bundle, AssetItem& item);

    // Unloading.
    void UpdateUnloadAssets();
    Scanned CheckUnload(const Asset& item);
    static bool IsUsedElsewhere(const AssetBundleItem& bundle, const AssetItem& item);
    void Unload(AssetBundleItem& bundle, const Asset& item);
    void CountOut(AssetBundleItem& bundle, AssetItem& item);
    void UnloadObject(AssetBundleItem& bundle, const AssetItem& item);
    void UpdateUnloadABs();
    Scanned CheckUnloadAB(const Bundle& bundle);
    static bool IsArchiveSpent(const AssetBundleItem& bundle);
    bool TryUnloadArchive(AssetBundleItem& bundle);
    void ForgetArchive(AssetBundleItem& bundle, LoadState next);
    void UpdateDelayDestroy();

    const base::TypeInfo& assetType;
    const Setting setting;
    const LifeLevel::LifeTimes lifeTimes;
    FrameBudget budget;
    std::unordered_map<int32_t, int32_t> userCounts;  // of the loaded assets' `usedIds`

    std::vector<Bundle> downloadFailList;  // to be tried again
    ScanList<Asset> waitUnloadAssetList;
    ScanList<Bundle> waitUnloadABList;
    std::vector<engine::Ref<engine::Object>> waitDelayDestroyList;
};

}  // namespace QelEngine::WebGL
