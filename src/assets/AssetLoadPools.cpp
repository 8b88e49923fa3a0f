/*
 * Turns requests for a named asset in a named archive into shared, counted items and passes the
 * loading on to a pool for the asset's type. Request finds or makes the item, records the callback
 * and puts the item on the waiting list of its priority. Update, or Request itself for urgent
 * ones, walks a list and polls the pools until an asset is there or given up; callbacks run after
 * the walk. Callers get the item's number, and its last Release returns the pool's reference. The
 * state lives in one facade object, which OnGameStop swaps for an empty one.
 */
#include "assets/AssetLoadPools.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <unordered_map>
#include <utility>
#include <vector>

#include "assets/WebGLPreLoad.h"
#include "base/Format.h"
#include "core/PriorityLists.h"
#include "core/RunNumber.h"
#include "core/WebGLLogs.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

using engine::Object;
using engine::Ref;

static constexpr float AttachKeepAliveTime = 1;  // seconds

namespace {

// One record stands for one pair of archive and asset name, however many callers ask for it; their
// counts, flags and callbacks come together here.
struct AssetItem {
    int32_t id = 0;
    std::string bundleName, assetName;
    Ref<Object> asset;
    LoadPriority loadPriority = LoadPriority::Steal;
    bool isRetryDownloadAgain = false;
    std::shared_ptr<WebGLAssetPools> pools;
    std::vector<Callback_int_EngineObject> completes;
    AssetLoadPools::State state = AssetLoadPools::State::None;
    int32_t refCount = 0;  // holders of the number; of the asset, the item holds one reference
    bool isPreloadAttach = false;
    PriorityPlace place;
};
using Item = std::shared_ptr<AssetItem>;
using State = AssetLoadPools::State;

struct Facade {
    bool isInitialized = false;
    PriorityLists<AssetItem> waitLists;
    std::unordered_map<int32_t, Item> assetItemIdDic;
    std::map<std::pair<std::string, std::string>, Item> abAssetDic;
    std::unordered_map<Ref<Object>, Item> usingAssetDic;
    // The keys are views of the type names, so those names must outlive the maps.
    std::map<std::string_view, std::shared_ptr<WebGLAssetPools>> builtinAssetPoolsDic, dynamicAssetPoolsDic;
    int32_t assetItemIncId = 0;
};
Facade facade;

}  // namespace

// ---- pools --------------------------------------------------------------------------------------

void AssetLoadPools::AddBuiltinAssetPool(const base::TypeInfo& poolType, WebGLAssetPools& pools) {
    // Not owned: the pool lives as long as the process.
    facade.builtinAssetPoolsDic.try_emplace(poolType.fullName, std::shared_ptr<void>(), &pools);
}

static std::shared_ptr<WebGLAssetPools> PoolOf(const base::TypeInfo& type) {
    auto builtin = facade.builtinAssetPoolsDic.find(type.fullName);
    if (builtin != facade.builtinAssetPoolsDic.end()) return builtin->second;
    auto& pools = facade.dynamicAssetPoolsDic[type.fullName];
    if (!pools) {
        pools = std::make_shared<WebGLAssetPools>();
        pools->Initialize(type, {});
    }
    return pools;
}

// ---- items --------------------------------------------------------------------------------------

static Item FindItem(int32_t id) {
    auto found = facade.assetItemIdDic.find(id);
    return found == facade.assetItemIdDic.end() ? nullptr : found->second;
}

// Numbers start at 1, which leaves 0 free to mean no item. The type chooses the pool only when the
// item is made; later requests for the same names share that pool.
static Item FindOrAddItem(const std::string& bundleName, const std::string& assetName,
                          const base::TypeInfo& type) {
    Item& item = facade.abAssetDic[{bundleName, assetName}];
    if (item) return item;
    item = std::make_shared<AssetItem>();
    item->id = ++facade.assetItemIncId;
    item->bundleName = bundleName;
    item->assetName = assetName;
    item->pools = PoolOf(type);
    facade.assetItemIdDic.emplace(item->id, item);
    return item;
}

// The pool's reference, also of an asset that somebody has destroyed.
static void GiveBack(const AssetItem& item) {
    // The instance id is tested instead of the reference itself, which reads as null once the
    // object is destroyed though the pool's reference is still held.
    if (item.asset.InstanceId()) item.pools->ReleaseAsset(item.bundleName, item.assetName);
}

// Nobody holds it any more: its callbacks won't run.
static void Forget(const Item& item) {
    // The asset field isn't cleared here, since it is the key for usingAssetDic and GiveBack needs
    // it at the end. LoadCancel tells a preload that ends later to leave the item alone.
    facade.waitLists.Remove(*item);
    facade.abAssetDic.erase({item->bundleName, item->assetName});
    facade.usingAssetDic.erase(item->asset);
    facade.assetItemIdDic.erase(item->id);
    item->completes.clear();
    item->state = State::LoadCancel;
    GiveBack(*item);
}

// ---- waiting ------------------------------------------------------------------------------------

static void LogLoadFail(const AssetItem& item) {
    WebGLLogs::LogError(WebGLLogType::Error_One,
                        base::Format("[AssetLoadPool] UpdateLoadAsset, 加载资源失败： {0}, {1}",
                                     item.bundleName, item.assetName));
}

// True when the item's wait is over.
static bool Finish(const Item& item, State state) {
    // An asset released while its attachments were loading ends here with nobody holding it, and
    // goes back without a callback. A request made in the meantime raises the count again and
    // keeps it.
    if (item->refCount <= 0 && state == State::LoadSucc) {
        Forget(item);
        return false;
    }
    facade.waitLists.Remove(*item);
    item->state = state;
    if (state == State::LoadSucc) facade.usingAssetDic[item->asset] = item;
    return true;
}

static bool Poll(const Item& item, std::vector<Item>& toPreload) {
    if (item->state == State::LoadSuccAndPreLoadingAttachAsset) return false;
    if (item->state == State::LoadSuccAndPreLoadedAttachAsset) return Finish(item, State::LoadSucc);
    // Asked only in Loading, so after at least one TryGetOrLoadAsset. A failed item that is
    // requested again returns to WaitLoad and gets a new attempt before the pool's old verdict can
    // count.
    if (item->state == State::Loading && item->pools->IsLoadAssetGivenUp(item->bundleName, item->assetName)) {
        LogLoadFail(*item);
        GiveBack(*item);
        item->asset = nullptr;
        return Finish(item, State::LoadFail);
    }
    item->state = State::Loading;
    const auto asset = item->pools->TryGetOrLoadAsset(item->bundleName, item->assetName, item->loadPriority,
                                                      item->isRetryDownloadAgain);
    if (!asset) return false;
    // After a reload the item still has the reference to the destroyed object. It goes back only
    // once the new asset has been handed out, so the item isn't without a reference in between.
    GiveBack(*item);
    item->asset = asset;
    if (!item->isPreloadAttach) return Finish(item, State::LoadSucc);
    item->state = State::LoadSuccAndPreLoadingAttachAsset;
    toPreload.push_back(item);
    return false;
}

static void PreloadAttach(const Item& item) {
    // The weak pointer lets the item go while its attachments load, and the state check ignores an
    // end that comes after a cancel. The item itself finishes at the next walk of its list.
    auto done = [waiting = std::weak_ptr(item)] {
        auto loaded = waiting.lock();
        if (loaded && loaded->state == State::LoadSuccAndPreLoadingAttachAsset)
            loaded->state = State::LoadSuccAndPreLoadedAttachAsset;
    };
    WebGLPreLoad::LoadAttachAsset(engine::Cast<engine::SceneObject>(item->asset), done, item->loadPriority,
                                  AttachKeepAliveTime);
}

static void CallBack(const Item& item) {
    // Number and asset are copied and the callback list is taken out first, because a callback may
    // release the item or request it again. When one ends the run, the remaining callbacks are
    // dropped.
    const int32_t run = RunNumber::Current(), id = item->id;
    const Ref<Object> asset = item->asset;
    for (const auto& complete : std::exchange(item->completes, {}))
        if (run == RunNumber::Current()) engine::Guarded([&] { complete(id, asset); });
}

static void UpdateList(LoadPriority loadPriority) {
    const int32_t run = RunNumber::Current();
    // Preloads and callbacks wait until the walk is over, since they can lead back here and change
    // the lists. The vectors keep the items alive; one that an earlier callback has released has
    // no callbacks left to run.
    std::vector<Item> toPreload, toCallBack;
    facade.waitLists.Walk(loadPriority, [&](const Item& item) {
        if (Poll(item, toPreload)) toCallBack.push_back(item);
        return true;
    });
    for (const Item& item : toPreload) PreloadAttach(item);
    for (const Item& item : toCallBack)
        if (run == RunNumber::Current()) CallBack(item);
}

// ---- requests -----------------------------------------------------------------------------------

void AssetLoadPools::CheckPriority(LoadPriority loadPriority) {
    // A negative number becomes a huge size_t, so this one comparison covers both ends.
    if (size_t(loadPriority) >= MaxPriorityCount)
        throw std::out_of_range(base::Format("no load priority: {0}", int32_t(loadPriority)));
}

static int32_t Request(const std::string& bundleName, const std::string& assetName,
                       const base::TypeInfo& type, const Callback_int_EngineObject& complete,
                       LoadPriority loadPriority, bool isRetryDownloadAgain, bool isPreloadAttach) {
    AssetLoadPools::CheckPriority(loadPriority);
    // Before Initialize and after OnGameStop a request gives 0 and the callback isn't told; for an
    // unknown archive it gives 0 and the callback is told.
    if (!facade.isInitialized) return 0;
    if (bundleName.empty() || assetName.empty() || !WebGLAssetBundleManifest::IsExists(bundleName)) {
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            base::Format("[AssetLoadPools] LoadAsset失败, 资源不在manifest中 {0}, {1}",
                                         bundleName, assetName));
        engine::Guarded([&] { complete(0, nullptr); });
        return 0;
    }
    const Item item = FindOrAddItem(bundleName, assetName, type);
    const int32_t id = item->id;
    item->isRetryDownloadAgain |= isRetryDownloadAgain;
    item->isPreloadAttach |= isPreloadAttach;
    // A count of -1 becomes 1 here. Without the max it would be 0, and the new holder's release
    // would take it to -1 instead of removing the item.
    item->refCount = std::max(item->refCount, 0) + 1;  // released too often once, it isn't for ever
    const bool isDestroyed = item->state == State::LoadSucc && !item->asset;  // by others
    // Back in None, the item counts as new below and is queued once more. The dead reference stays
    // in its asset field until Poll gives it back.
    if (isDestroyed) {
        facade.usingAssetDic.erase(item->asset);
        item->state = State::None;
    }
    if (item->state == State::LoadSucc) {
        engine::Guarded([&] { complete(id, item->asset); });
        return id;
    }
    if (complete) item->completes.push_back(complete);
    const bool isNew = item->state == State::None || item->state == State::LoadFail;
    if (isNew) item->state = State::WaitLoad;
    // A more urgent request moves an item that still waits, while a less urgent one leaves it
    // where it is. Once Loading, the item keeps its list.
    if (isNew || (item->state == State::WaitLoad && loadPriority > item->loadPriority)) {
        item->loadPriority = loadPriority;
        facade.waitLists.Add(item, loadPriority);
    }
    // The callback is recorded by now, so an asset that comes at once is reported before the
    // number is returned. The walk serves the whole list of that priority, not just this item.
    if (loadPriority > LoadPriority::High) UpdateList(loadPriority);
    return id;
}

int32_t AssetLoadPools::LoadAsset(const std::string& bundleName, const std::string& assetName,
                                  const base::TypeInfo& type, const Callback_int_EngineObject& complete,
                                  LoadPriority loadPriority, bool isRetryDownloadAgain) {
    return Request(bundleName, assetName, type, complete, loadPriority, isRetryDownloadAgain, false);
}

int32_t AssetLoadPools::LoadAssetInId(int32_t bundleNameId, int32_t assetNameId, const base::TypeInfo& type,
                                      const Callback_int_EngineObject& complete, LoadPriority loadPriority,
                                      bool isRetryDownloadAgain) {
    return Request(StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), type, complete,
                   loadPriority, isRetryDownloadAgain, false);
}

int32_t AssetLoadPools::LoadAssetAttachInId(int32_t bundleNameId, int32_t assetNameId,
                                            const base::TypeInfo& type,
                                            const Callback_int_EngineObject& complete,
                                            LoadPriority loadPriority, bool isRetryDownloadAgain) {
    return Request(StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), type, complete,
                   loadPriority, isRetryDownloadAgain, true);
}

Ref<Object> AssetLoadPools::TryGetAsset(const std::string& bundleName, const std::string& assetName,
                                        const base::TypeInfo& type) {
    if (!facade.isInitialized) return nullptr;
    const Item item = FindItem(LoadAsset(bundleName, assetName, type, {}, LoadPriority::LogicSync, false));
    if (item && item->asset) {
        ++item->refCount;
        return item->asset;
    }
    engine::LogError(base::Format("[AssetLoadPool] TryGetAsset 失败，AB包资源可能未在池中！ {0}, {1}, {2}",
                                  bundleName, assetName, type.fullName));
    return nullptr;
}

Ref<Object> AssetLoadPools::TryGetAssetInId(int32_t bundleNameId, int32_t assetNameId,
                                            const base::TypeInfo& type) {
    return TryGetAsset(StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), type);
}

// ---- releases -----------------------------------------------------------------------------------

void AssetLoadPools::Release(int32_t assetItemId) {
    if (assetItemId <= 0 || !facade.isInitialized) return;
    const Item item = FindItem(assetItemId);
    if (!item)
        return engine::LogError(
            base::Format("[AssetLoadPools] Release, BigBug，找不到对应的AssetItem: {0}", assetItemId));
    if (--item->refCount < 0)
        engine::LogError(base::Format("[AssetLoadPool] Release，引用计数小于0！ {0}, {1}, {2}",
                                      item->bundleName, item->assetName, item->refCount));
    // A count below zero is logged and changes nothing else. A failed item stays even at zero, so
    // the next request for its names finds it and starts it again under the same number.
    if (item->refCount != 0) return;
    if (item->state == State::WaitLoad || item->state == State::Loading || item->state == State::LoadSucc)
        Forget(item);
    else
        item->completes.clear();  // what it preloads must come to its end first
}

bool AssetLoadPools::ReleaseInObj(const Ref<Object>& asset) {
    if (!facade.isInitialized || !asset) return false;
    // Holds only items whose load has finished, so an asset whose attachments are still loading
    // isn't found here.
    auto found = facade.usingAssetDic.find(asset);
    if (found != facade.usingAssetDic.end()) {
        Release(found->second->id);
        return true;
    }
    engine::LogError(base::Format("[AssetLoadPools] ReleaseInOb, assetItem未在使用中 {0}, {1}, {2}", "", "",
                                  asset->Name()));
    return false;
}

// Counts items, with those that still wait or have failed among them.
int32_t AssetLoadPools::GetAssetCount() { return int32_t(facade.abAssetDic.size()); }

// ---- service ------------------------------------------------------------------------------------

void AssetLoadPools::Initialize() { facade.isInitialized = true; }

void AssetLoadPools::Update() {
    for (int32_t priority = MaxPriorityCount; priority-- > 0;) UpdateList(LoadPriority(priority));
    // The loop runs over a copy, because an update may lead to a request that adds a pool.
    // Built-in pools aren't updated here.
    for (const auto& [type, pools] : std::map(facade.dynamicAssetPoolsDic)) pools->Update();
}

void AssetLoadPools::OnGameStop() {
    // The facade is emptied before the pools are destroyed, so a release that this sets off finds
    // the service uninitialized and returns. Callbacks still waiting are dropped, and built-in
    // pools are left standing.
    auto old = std::exchange(facade, {});
    for (const auto& [type, pools] : old.dynamicAssetPoolsDic) pools->Destroy();
}

}  // namespace QelEngine::WebGL
