// How assets and their archives come: requests, downloads, loads.
#include <algorithm>
#include <array>
#include <utility>

#include "assets/AssetRecords.h"
#include "assets/PoolBudget.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLBaseRes.h"
#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/QELTime.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLogs.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/AuthoredData.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

// The first two retries are made whatever the time; after that both the time window and the upper
// count limit them.
static constexpr int32_t MinDownloadRetryCount = 2, MaxDownloadRetryCount = 30;
static constexpr float LongestRequest = 5;  // seconds, to a server that refuses at once
static constexpr int32_t MaxTotalPoolsLoadCountInFrame = 20;
static constexpr float MaxDamageTime = 30;  // seconds

// By memory capacity.
static constexpr std::array<LifeLevel::LifeTimes, 3> LifeTimes{
    {{180, 320, 640, 1000}, {120, 180, 240, 300}, {60, 120, 180, 240}}};

static float RetryPause(LoadPriority loadPriority) {  // seconds
    return loadPriority < LoadPriority::High ? 1 : 0.1f;
}
// Who waits for an archive hears by then that there is none, unless it had to queue for long.
static float RetryTime(LoadPriority loadPriority) { return loadPriority < LoadPriority::High ? 39 : 12; }

AssetRecords::AssetRecords(const base::TypeInfo& type, const Setting& s)
    : assetType(type),
      setting(s),
      lifeTimes(LifeTimes[size_t(WebGLMemory::memoryCapacity)]),
      budget(s.maxLoadCountInFrames, PoolGroups) {}

// Destroying comes before the containers are emptied, since the records are the way to the
// templates. Assets of other kinds aren't destroyed here.
void AssetRecords::Clear() {
    // Templates that have outlived their archives: no sweep takes them.
    for (const auto& object : waitDelayDestroyList) engine::Destroy(object);
    for (const auto& [bundleName, bundle] : abDic)
        for (const auto& [assetName, item] : bundle->assets)
            if (engine::Cast<engine::SceneObject>(item->asset)) engine::Destroy(item->asset);
    waitDownloadList.Clear();
    waitLoadLists.Clear();
    waitUnloadAssetList.Clear();
    waitUnloadABList.Clear();
    waitDelayDestroyList.clear();
    downloadFailList.clear();
    abDic.clear();
    userCounts.clear();
}

// Downloads go before loads, so an archive that the cache has at hand can give its assets in the
// same frame. Retries go last, and what they queue waits for a later UpdateDownloads. Within
// downloads and loads the highest priority comes first.
void AssetRecords::Update() {
    UpdateUnloadAssets();
    UpdateUnloadABs();
    UpdateDelayDestroy();
    for (int32_t priority = MaxPriorityCount; priority-- > 0;) UpdateDownloads(LoadPriority(priority));
    budget.BeginFrame();
    for (int32_t priority = MaxPriorityCount; priority-- > 0;) UpdateLoads(LoadPriority(priority));
    UpdateRetries();
}

AssetRecords::Bundle AssetRecords::FindBundle(const std::string& bundleName) const {
    auto found = abDic.find(bundleName);
    return found == abDic.end() ? nullptr : found->second;
}

AssetRecords::Asset AssetRecords::Find(const std::string& bundleName, const std::string& assetName) const {
    auto bundle = abDic.find(bundleName);
    if (bundle == abDic.end()) return nullptr;
    auto item = bundle->second->assets.find(assetName);
    return item == bundle->second->assets.end() ? nullptr : item->second;
}

// ---- requests -----------------------------------------------------------------------------------

bool AssetRecords::TryLoad(const std::string& bundleName, const std::string& assetName,
                           LoadPriority loadPriority, bool isRetryDownloadAgain, MemoryTag memoryTag) {
    // The result is true when this call started something, and above High for any asset that
    // hasn't ended yet. False means that it is loaded, has failed, or was already on its way.
    bool isStarted = false;
    Bundle bundle = FindBundle(bundleName);
    if (!bundle) {
        bundle = abDic[bundleName] = std::make_shared<AssetBundleItem>();
        bundle->bundleName = bundleName;
        bundle->reqFrame = QELTime::GetFrameCount();
        RequestDownload(bundle, loadPriority);
        isStarted = true;
    }
    Asset item = Find(bundleName, assetName);
    // Given up while its archive couldn't be renewed, which has happened since.
    const bool isMended = item && item->loadState == LoadState::LoadFail && item->isDamaged &&
                          isRetryDownloadAgain && !WebGLLoadUtility::IsOnItsWay(bundleName);
    const bool isDestroyed = item && item->loadState == LoadState::LoadSucc && !item->asset;  // by others
    // The destroyed asset's counts are taken out first, because OnLoaded will count its
    // replacement in full.
    if (isDestroyed) CountOut(*bundle, *item);
    if (!item || isMended || isDestroyed) {
        item = AddAsset(bundle, assetName, loadPriority, memoryTag);
        isStarted = true;
    }
    // What its archive lacks won't be there the next time.
    if (item->loadState == LoadState::LoadSucc || item->loadState == LoadState::LoadFail) return false;
    // While a failed download is about to be tried again, whoever asks waits for that.
    if (bundle->loadState == LoadState::LoadSuccButUnloadFlase ||
        (bundle->loadState == LoadState::LoadFail && isRetryDownloadAgain && !IsRetrying(bundle))) {
        // The archive is wanted again after an unload or a final failure, so its retries are
        // counted from zero.
        bundle->downloadRetryCount = 0;
        RequestDownload(bundle, loadPriority);
        isStarted = true;
    }
    RaisePriority(bundle, item, loadPriority);
    // UpdateLoads can hold the asset back until this second load is complete, so the two are
    // started together.
    if (isStarted && item->isLoadTemplateLod) UILods::TryLoadTemplateLod(bundleName, assetName, loadPriority);
    if (loadPriority <= LoadPriority::High) return isStarted;
    // Both steps run inside the call: the archive may come straight from the cache, and then the
    // asset can be loaded before TryLoad returns.
    UpdateDownloads(loadPriority);
    UpdateLoads(loadPriority);
    return true;
}

AssetRecords::Asset AssetRecords::AddAsset(const Bundle& bundle, const std::string& assetName,
                                           LoadPriority loadPriority, MemoryTag memoryTag) {
    auto item = std::make_shared<AssetItem>();
    item->ownABItem = bundle;
    item->assetName = assetName;
    item->loadPriority = loadPriority;
    item->reqFrame = QELTime::GetFrameCount();
    item->memoryTag = memoryTag;
    item->unloadPolicy = WebGLBaseRes::GetAssetUnloadPolicy(bundle->bundleName, assetName);
    // Assets of such bundles neither load in the background nor wait for a template LOD. Of the
    // rest, Steal loads in the background, and template pools do so up to Normal.
    const bool isBase = WebGLBundleCache::IsBundleDontDestory(bundle->bundleName);
    item->isAsyncLoad = !isBase && (loadPriority == LoadPriority::Steal ||
                                    (setting.isTemplatePool && loadPriority <= LoadPriority::Normal));
    item->isLoadTemplateLod = !isBase && setting.isTemplatePool && loadPriority != LoadPriority::LogicSync &&
                              UILods::IsNeedLoadTemplateLod(bundle->bundleName, assetName);
    bundle->lastLoadAssetEndTime = 0;
    // The former record has ended, loaded or failed, so no load list holds it. If two holders had
    // it when its object was destroyed, the new record begins with a count of 2 and their releases
    // still balance.
    if (const Asset former = std::exchange(bundle->assets[assetName], item)) {
        former->loadState = LoadState::LoadBeCancel;
        item->refCount = former->refCount;  // whoever holds it still gives it back
        item->life = former->life;
    }
    waitLoadLists.Add(item, loadPriority);
    waitUnloadAssetList.Add(item);
    LoadHooks::OnLoadStart(bundle->bundleName, assetName, loadPriority, item->isAsyncLoad);
    return item;
}

// Withdraws first the asset, then its archive. The asset goes only if it is unfinished, has no
// holder and isn't marked for a background load. The archive goes only if no asset is left in it,
// it has no dependencies and it is still queued, loading or between retries.
void AssetRecords::TryCancle(const std::string& bundleName, const std::string& assetName) {
    const Bundle bundle = FindBundle(bundleName);
    if (!bundle) return;
    const Asset item = Find(bundleName, assetName);
    const bool isInBackground = item && (item->isAsyncLoad || item->assetBundleRequest);
    const bool isHeld = item && item->refCount > 0;  // while it is loaded anew
    if (item && !isInBackground && !isHeld &&
        (item->loadState == LoadState::WaitLoad || item->loadState == LoadState::Loading)) {
        item->loadState = LoadState::LoadBeCancel;
        waitLoadLists.Remove(*item);
        bundle->assets.erase(assetName);
    }
    const bool isUnderWay = bundle->loadState == LoadState::WaitLoad ||
                            bundle->loadState == LoadState::Loading || IsRetrying(bundle);
    if (!bundle->assets.empty() || !bundle->depAbItems.empty() || !isUnderWay) return;
    // Noted before the state changes. The new state must be set before CancleDownload, so that the
    // callback from Download doesn't take the cancel for a failure to be retried.
    const bool isLoading = bundle->loadState == LoadState::Loading;
    bundle->loadState = LoadState::LoadBeCancel;
    waitDownloadList.Remove(*bundle);
    std::erase(downloadFailList, bundle);
    abDic.erase(bundleName);
    if (isLoading && setting.loadRequester != LoadRequester::Unknown)  // which others share
        WebGLLoadUtility::CancleDownload(bundle->bundleName, setting.loadRequester);
}

void AssetRecords::RaisePriority(const Bundle& bundle, const Asset& item, LoadPriority newLoadPriority) {
    // An archive with dependencies keeps its priority; the asset itself is still raised below.
    if (newLoadPriority > bundle->loadPriority && bundle->depAbItems.empty()) {
        if (waitDownloadList.Contains(*bundle)) {
            bundle->loadPriority = newLoadPriority;
            waitDownloadList.Add(bundle, newLoadPriority);
        } else if (bundle->loadState == LoadState::Loading) {
            WebGLLoadUtility::TryChangeDownloadPriority(bundle->bundleName, newLoadPriority);
        } else if (IsRetrying(bundle)) {
            bundle->loadPriority = newLoadPriority;
            // A retry due in 0.9 seconds is brought forward to 0.1 when the new priority is High
            // or above; one that is due sooner keeps its time.
            bundle->downloadNextRetryTime = std::min(bundle->downloadNextRetryTime,
                                                     QELTime::GetFrameTime() + RetryPause(newLoadPriority));
        }
    }
    if (newLoadPriority > item->loadPriority) {
        // Above High the asset is loaded directly at its next turn, even if a background request
        // is running. If it is already Loading, it stays on the list where it began.
        if (newLoadPriority > LoadPriority::High) item->isAsyncLoad = false;
        if (item->loadState != LoadState::WaitLoad) return;
        item->loadPriority = newLoadPriority;
        waitLoadLists.Add(item, newLoadPriority);
        LoadHooks::ChangeLoadPriority(bundle->bundleName, item->assetName, newLoadPriority);
    }
}

// ---- downloads ----------------------------------------------------------------------------------

// The network failed, or somebody else withdrew what was asked for together; the file is not to blame.
static bool IsWorthRetrying(LoadResult result) {
    return result == LoadResult::BadError || result == LoadResult::Cancel;
}

void AssetRecords::RequestDownload(const Bundle& bundle, LoadPriority loadPriority) {
    // The list is built anew, so references from an earlier round go back first; afterwards no
    // record of them would be left.
    GiveBackDependencies(*bundle);
    for (const std::string& name : WebGLAssetBundleManifest::GetABDepList(bundle->bundleName))
        bundle->depAbItems.push_back(std::make_shared<DepAbItem>(DepAbItem{name}));
    bundle->abAssetCount = WebGLAssetBundleManifest::GetABAssetCount(bundle->bundleName);
    // Starts the time window that OnDownloadFailed measures. Retries go through Queue alone, so
    // they don't extend it.
    bundle->downloadBeginTime = QELTime::GetFrameTime();
    Queue(bundle, loadPriority);
}

void AssetRecords::Queue(const Bundle& bundle, LoadPriority loadPriority) {
    bundle->loadState = LoadState::WaitLoad;
    bundle->loadPriority = loadPriority;
    std::erase(downloadFailList, bundle);
    waitDownloadList.Add(bundle, loadPriority);
    // Put on the unload list once, however often the archive is queued again while it is there.
    if (!std::exchange(bundle->isInUnloadList, true)) waitUnloadABList.Add(bundle);
}

// An archive whose dependencies are on their way holds up those behind it.
void AssetRecords::UpdateDownloads(LoadPriority loadPriority) {
    waitDownloadList.Walk(loadPriority, [this](const Bundle& bundle) {
        const LoadState dependencies = UpdateDependencies(*bundle);
        if (dependencies == LoadState::Loading) return false;
        // Out of the queue before Download, which may finish inside this call and load urgent
        // assets at once.
        waitDownloadList.Remove(*bundle);
        if (dependencies == LoadState::LoadFail)
            OnDownloadFailed(bundle, WhyDependenciesFailed(*bundle));
        else
            Download(bundle);
        return true;
    });
}

// `LoadSucc` when all are here; one that failed counts only after the others have ended.
WebGLAssetPools::LoadState AssetRecords::UpdateDependencies(const AssetBundleItem& bundle) {
    for (const auto& dependency : bundle.depAbItems) {
        if (dependency->loadState != LoadState::WaitLoad) continue;
        // Set before the request, so that the dependency isn't asked for twice and a callback that
        // runs inside the call has the last word on the state.
        dependency->loadState = LoadState::Loading;
        const std::string name = dependency->bundleName;
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [name, waiting = std::weak_ptr(dependency)](const engine::Ref<engine::Archive>& archive,
                                                        LoadResult result) {
                // The record is gone if the archive gave its dependencies back meanwhile; what
                // arrives then is released at once.
                if (auto item = waiting.lock()) {
                    item->loadState = archive ? LoadState::LoadSucc : LoadState::LoadFail;
                    item->result = result;
                } else if (archive) {
                    WebGLBundleCache::ReleaseAssetBundle(name);
                }
            },
            bundle.loadPriority, LoadRequester::Dependence);
    }
    auto any = [&](LoadState state) {
        return std::any_of(bundle.depAbItems.begin(), bundle.depAbItems.end(),
                           [=](const auto& item) { return item->loadState == state; });
    };
    // With one here, one failed and one loading, the answer is Loading; when the last has ended it
    // is LoadFail. An empty list gives LoadSucc.
    return any(LoadState::Loading)    ? LoadState::Loading
           : any(LoadState::LoadFail) ? LoadState::LoadFail
                                      : LoadState::LoadSucc;
}

// A reason that no retry can cure outweighs the others: with one network error and one failure of
// another kind, the other kind is returned and the archive isn't tried again. BadError is returned
// when the failures are all worth another try.
LoadResult AssetRecords::WhyDependenciesFailed(const AssetBundleItem& bundle) {
    for (const auto& item : bundle.depAbItems)
        if (item->loadState == LoadState::LoadFail && !IsWorthRetrying(item->result)) return item->result;
    return LoadResult::BadError;
}

void AssetRecords::GiveBackDependencies(AssetBundleItem& bundle) {
    // The list is emptied as it is read, so a second call can't give an archive back twice. Those
    // still loading are released by their own callback.
    for (const auto& item : std::exchange(bundle.depAbItems, {}))
        if (item->loadState == LoadState::LoadSucc) WebGLBundleCache::ReleaseAssetBundle(item->bundleName);
}

void AssetRecords::Download(const Bundle& bundle) {
    const std::string name = bundle->bundleName;
    if (auto archive = WebGLBundleCache::GetAssetBundle(name)) return OnArchive(bundle, archive);
    // The callback accepts an answer only in this state, so it must be set before the request,
    // which may answer at once.
    bundle->loadState = LoadState::Loading;
    WebGLLoadUtility::DownloadAssetBundle(
        name,
        [name, pool = weak_from_this(), waiting = std::weak_ptr(bundle)](
            const engine::Ref<engine::Archive>& archive, LoadResult result) {
            // The pool or the record may be gone, or the request withdrawn; an archive that comes
            // then is released. As the pool is held weakly, it must be owned by a shared_ptr for
            // an answer to reach it.
            auto records = pool.lock();
            auto item = waiting.lock();
            if (!records || !item || item->loadState != LoadState::Loading) {
                if (archive) WebGLBundleCache::ReleaseAssetBundle(name);
            } else if (archive) {
                records->OnArchive(item, archive);
            } else {
                records->OnDownloadFailed(item, result);
            }
        },
        bundle->loadPriority, setting.loadRequester);
}

void AssetRecords::OnArchive(const Bundle& bundle, const engine::Ref<engine::Archive>& archive) {
    bundle->assetBundle = archive;
    bundle->isLost = false;
    bundle->loadState = LoadState::LoadSucc;
    bundle->reqSuccFrame = QELTime::GetFrameCount();
    // An urgent archive's assets are loaded in the same call, without waiting for Update.
    if (bundle->loadPriority > LoadPriority::High) UpdateLoads(bundle->loadPriority);
}

void AssetRecords::OnDownloadFailed(const Bundle& bundle, LoadResult result) {
    bundle->loadState = LoadState::LoadFail;
    const float nextRetryTime = QELTime::GetFrameTime() + RetryPause(bundle->loadPriority);
    // Below High the pause is 1 second and the window 39. A failure 33 seconds after the start is
    // retried, as 34 + 5 is 39; one at 34 seconds is final, as 35 + 5 is 40, unless fewer than two
    // retries were made.
    const bool isInTime =
        bundle->downloadRetryCount < MinDownloadRetryCount ||
        nextRetryTime + LongestRequest <= bundle->downloadBeginTime + RetryTime(bundle->loadPriority);
    if (IsWorthRetrying(result) && bundle->downloadRetryCount < MaxDownloadRetryCount && isInTime) {
        ++bundle->downloadRetryCount;
        bundle->downloadNextRetryTime = nextRetryTime;
        downloadFailList.push_back(bundle);
        return;
    }
    bundle->isLost = true;
    if (IsWorthRetrying(result))
        engine::LogError(base::Format("[WebGLAssetPools] UpdateDownloading 下载失败 {0} {1}",
                                      bundle->bundleName, bundle->downloadRetryCount));
    GiveBackDependencies(*bundle);
}

// LoadFail alone doesn't tell a final failure from one that awaits a retry; being on this list
// does.
bool AssetRecords::IsRetrying(const Bundle& bundle) const {
    return std::find(downloadFailList.begin(), downloadFailList.end(), bundle) != downloadFailList.end();
}

void AssetRecords::UpdateRetries() {
    const float now = QELTime::GetFrameTime();
    // Backwards, because Queue takes the archive out of this list, which shifts only entries
    // already visited. The copied pointer keeps the record alive meanwhile.
    for (size_t i = downloadFailList.size(); i-- > 0;)
        if (const Bundle bundle = downloadFailList[i]; now >= bundle->downloadNextRetryTime) {
            // Only failed dependencies are asked for again; those that came are kept through the
            // pause.
            for (const auto& item : bundle->depAbItems)
                if (item->loadState == LoadState::LoadFail) item->loadState = LoadState::WaitLoad;
            Queue(bundle, bundle->loadPriority);
        }
}

// ---- loads --------------------------------------------------------------------------------------

bool AssetRecords::HasBudget(LoadPriority loadPriority, LimitCountGroup group) const {
    // Priorities above LastLimited pass freely. The others need room in both limits while these
    // are in use: the frame's total must be below 20, and the list's group must have some of its
    // share left.
    return loadPriority > LastLimited || !WebGLAssetPools::isUseBudgetLimit ||
           (curTotalPoolsLoadCountInFrame < MaxTotalPoolsLoadCountInFrame &&
            budget.HasRoom(group, setting.maxTotalLoadCountInFrame));
}

void AssetRecords::UpdateLoads(LoadPriority loadPriority) {
    const LimitCountGroup group = budget.GroupOf(loadPriority, WebGLGameEngineEvent::isInFullScreenView);
    budget.BeginList(group);
    waitLoadLists.Walk(loadPriority, [&](const Asset& item) {
        // A spent budget ends the walk, so assets of this list that are already Loading wait for a
        // later walk too.
        if (!HasBudget(loadPriority, group)) return false;
        const Bundle bundle = item->ownABItem.lock();
        // An asset without its archive is passed over and doesn't hold up those behind it.
        if (!bundle || !bundle->assetBundle) return true;
        // An asset takes from the budget once, at its first turn; later turns that merely ask
        // after it cost nothing.
        if (item->loadState == LoadState::WaitLoad) {
            budget.Take(group);
            ++curTotalPoolsLoadCountInFrame;
            item->loadState = LoadState::Loading;
        }
        // Here the walk stops altogether, so the assets behind this one wait for its template LOD
        // as well.
        if (item->isLoadTemplateLod && !UIMinLods::IsUse() &&
            !UILods::IsTemplateLodLoadComplete(bundle->bundleName, item->assetName))
            return false;
        // The archive is still on its way again. Past damageEndTime the asset fails with isDamaged
        // still set, which lets TryLoad start it anew once the archive has come and the caller
        // asks for a retry.
        if (item->isDamaged && WebGLLoadUtility::IsOnItsWay(bundle->bundleName)) {
            if (QELTime::GetFrameTime() >= item->damageEndTime) OnLoadFailed(*bundle, *item);
            return true;
        }
        if (!item->isAsyncLoad || UpdateAsyncLoad(*bundle, *item)) FinishLoad(*bundle, *item);
        return true;
    });
}

bool AssetRecords::UpdateAsyncLoad(AssetBundleItem& bundle, AssetItem& item) const {
    // The first turn starts the request, later ones ask after it. FinishLoad lowers the count
    // again when it drops the request.
    if (!item.assetBundleRequest) {
        item.assetBundleRequest = bundle.assetBundle->LoadAsync(item.assetName, assetType);
        ++bundle.asyncLoadingAssetCount;
    }
    return item.assetBundleRequest->IsDone();
}

void AssetRecords::FinishLoad(AssetBundleItem& bundle, AssetItem& item) {
    // One that has become urgent meanwhile doesn't wait for its request. What came with that is the same
    // asset, but may have lost things that it refers to since.
    if (std::exchange(item.assetBundleRequest, nullptr)) --bundle.asyncLoadingAssetCount;
    item.asset = bundle.assetBundle->Load(item.assetName, assetType);
    const float now = QELTime::GetFrameTime();
    // An asset missing while its archive is on its way hasn't failed yet: it remains Loading on
    // its list. Found missing at 100 seconds, it may wait until 130.
    item.isDamaged = !item.asset && WebGLLoadUtility::IsOnItsWay(bundle.bundleName);
    item.damageEndTime = now + MaxDamageTime;
    if (item.isDamaged) return;  // its turn again once the archive has been renewed
    item.lastReleaseTime = bundle.lastLoadAssetEndTime = now;
    if (!item.asset) return OnLoadFailed(bundle, item);
    waitLoadLists.Remove(item);
    item.loadState = LoadState::LoadSucc;
    OnLoaded(bundle, item);
}

void AssetRecords::OnLoadFailed(const AssetBundleItem& bundle, AssetItem& item) {
    waitLoadLists.Remove(item);
    item.loadState = LoadState::LoadFail;
    WebGLLogs::LogError(
        WebGLLogType::Error_One,
        base::Format("[WebGLAssetPools] UpdateLoadAsset 加载失败 {0}, {1}, {2}, {3}", bundle.bundleName,
                     item.assetName, bundle.assetBundle->Name(), assetType.fullName));
}

void AssetRecords::OnLoaded(AssetBundleItem& bundle, AssetItem& item) {
    item.mem = WebGLMemory::CalcAssetMemSize(item.asset);
    item.usedIds = engine::ReferredAssets(*item.asset);
    // The asset counts as a user of itself and of what it refers to. If 7 refers to 3 and 5, and 8
    // refers to 5, then 5 has a count of 2 and the others 1.
    item.usedIds.push_back(item.asset.InstanceId());
    for (const int32_t id : item.usedIds) ++userCounts[id];
    ++assetCount;
    assetSize += item.mem;
    totalLoadAssetSize += item.mem;
    ++runTotals.totalPoolLoadAssetTimes;
    runTotals.totalPoolLoadAssetSize += item.mem;
    WebGLMemory::graphicMem += item.mem;
    WebGLMemory::IncMemoryTagSize(item.memoryTag, item.mem, item.assetName);

    if (++bundle.loadedAssetCount > bundle.abAssetCount)
        engine::LogError(base::Format(
            "[WebGLAssetPools] BigBug!!!, UpdateLoadAsset 加载的Asset数量超出记录的大小 {0}, {1}, {2}, {3}",
            bundle.bundleName, item.assetName, bundle.loadedAssetCount, bundle.abAssetCount));
    if (auto templateObject = engine::Cast<engine::SceneObject>(item.asset)) {
        // An archive gives the same template again as long as that lives.
        bundle.delayDestorys.erase(item.asset);
        std::erase(waitDelayDestroyList, item.asset);
        WebGLBaseRes::TryChangeDestroyPolicy(item.assetName, templateObject);
    }
    if (setting.assetPool) setting.assetPool->OnLoadAsset(bundle.bundleName, item.assetName, item.asset);
    if (IsArchiveSpent(bundle)) TryUnloadArchive(bundle);

    AssetHooks::OnLoadAsset(bundle.bundleName, item.assetName, item.asset, item.mem);
    // Splits the time into download and load, in frames. With the archive requested in frame 10
    // and here in 25, and the asset requested in 12 and loaded in 30, the download takes 13 and
    // the load 30 - 13 - 12 = 5. An asset requested in frame 25 or later has no download wait.
    const bool hasWaited = item.reqFrame >= bundle.reqFrame && item.reqFrame < bundle.reqSuccFrame;
    const int32_t waitDownloadFrame = hasWaited ? bundle.reqSuccFrame - item.reqFrame : 0;
    LoadHooks::OnLoadComplete(bundle.bundleName, item.assetName, waitDownloadFrame,
                              QELTime::GetFrameCount() - waitDownloadFrame - item.reqFrame);
}

}  // namespace QelEngine::WebGL
