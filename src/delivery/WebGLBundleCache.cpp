/*
 * Holds the loaded archives by name and counts their users. CacheAssetBundle enters an archive
 * with no references, GetAssetBundle adds one, and ReleaseAssetBundle takes one away and unloads
 * at zero. DelayReleaseAssetBundle only notes a release, which Update carries out when its time
 * has come. Initialize must be called first, as caching and releasing do nothing before it. Pinned
 * archives are passed over by the releases and go in OnGameStop. The totals are kept in step with
 * each change.
 */
#include "delivery/WebGLBundleCache.h"

#include <ranges>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/QELTime.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

using engine::Archive;
using engine::Ref;

namespace {

struct AssetBundleItem {
    Ref<Archive> assetBundle;  // null once somebody else has unloaded it
    bool isDontDestroy = false;
    int32_t size = 0;
    int32_t refCount = 0;
    uint32_t serial = 0;  // tells it from a later one of the same name
    std::string packFile;
};

struct DelayReleaseItem {
    std::string bundleName;
    float unloadTime;
    int32_t size;
    bool isOnlyTryUnloadTrue;
    uint32_t serial;  // of the item the reference belongs to; 0 for none
};

struct State {
    bool isInitialized = false;
    std::unordered_map<std::string, AssetBundleItem> abDic;
    std::vector<DelayReleaseItem> delayReleaseList;
    WebGLBundleCache::Totals totals;
    uint32_t lastSerial = 0;
};

State state;
std::unordered_set<std::string> dontDestroyNames;  // kept apart: they go with the base resources

AssetBundleItem* FindItem(const std::string& bundleName) {
    auto found = state.abDic.find(bundleName);
    return found == state.abDic.end() ? nullptr : &found->second;
}

template <class... A>
void LogBug(const char* text, const A&... values) {
    engine::LogError("[WebGLBundleCache] BigBug!!! " + base::Format(text, values...));
}

// Takes the name by value: it may stand in the item.
void InternalUnloadAB(std::string bundleName, bool unloadAllLoadedObjects) {
    // The name must be in the cache with a living archive; callers check that. The entry is taken
    // out before the hook and the unloading run, so a look-up from there no longer finds it.
    auto item = state.abDic.extract(bundleName);
    ABHooks::OnUnloadAssetBundle(bundleName);
    state.totals.totalABMemSize -= item.mapped().size;
    --state.totals.totalAbCount;
    item.mapped().assetBundle->Unload(unloadAllLoadedObjects);
}

void Pin(AssetBundleItem& item) {
    // Callers test isDontDestroy first, or the size would be added to the total twice.
    item.isDontDestroy = true;
    state.totals.totalABSizeInMemPolicy += item.size;
}

}  // namespace

void WebGLBundleCache::Initialize() { state.isInitialized = true; }

void WebGLBundleCache::OnGameStop() {
    // The state is reset before anything is unloaded, isInitialized included, so releases that
    // come during or after this do nothing until the next Initialize.
    State old = std::exchange(state, {});
    for (auto& [name, item] : old.abDic)
        if (item.assetBundle) item.assetBundle->Unload(true);
}

void WebGLBundleCache::SetDontDestroy(std::unordered_set<std::string> names) {
    dontDestroyNames = std::move(names);
}

void WebGLBundleCache::OnBaseResInitialize() {
    // Catches up on archives that were cached before their names were set as permanent.
    for (auto& [name, item] : state.abDic)
        if (!item.isDontDestroy && IsBundleDontDestory(name)) Pin(item);
}

bool WebGLBundleCache::IsBundleDontDestory(const std::string& bundleName) {
    return dontDestroyNames.contains(bundleName);
}

// ---- taking -------------------------------------------------------------------------------------

void WebGLBundleCache::CacheAssetBundle(const std::string& bundleName, const Ref<Archive>& assetBundle,
                                        int32_t size, const std::string& packFile) {
    // An archive turned away here isn't unloaded; it remains the caller's.
    if (!state.isInitialized || !assetBundle) return;
    AssetBundleItem& item = state.abDic[bundleName];
    if (item.assetBundle) {
        LogBug("CacheAssetBundle 重复Cache, {0}", bundleName);
        if (item.assetBundle != assetBundle) assetBundle->Unload(true);  // nobody would ever do it
        return;
    }
    // An item whose archive was unloaded elsewhere takes the new one, and its holders still give back theirs.
    if (item.serial == 0) {
        // Counted up before use, so the first serial is 1. That leaves 0 for an entry just made by
        // the look-up above and for delayed releases without an item.
        item.serial = ++state.lastSerial;
        ++state.totals.totalAbCount;
    }
    ABHooks::OnCacheAssetBundle(bundleName, size);
    // Only the difference counts: a new archive of 500 in place of one of 300 adds 200, while a
    // new entry starts from 0 and adds all of it.
    state.totals.totalABMemSize += size - item.size;
    item.assetBundle = assetBundle;
    item.size = size;
    item.packFile = packFile;
    if (!item.isDontDestroy && IsBundleDontDestory(bundleName)) Pin(item);
}

WebGLBundleCache::Origin WebGLBundleCache::OriginOf(const Archive& assetBundle) {
    for (const auto& [name, item] : state.abDic)
        if (item.assetBundle.Get() == &assetBundle) return {name, item.packFile};
    return {};
}

bool WebGLBundleCache::IsExistsBundle(const std::string& bundleName) {
    return bool(PeekAssetBundle(bundleName));
}

// Adds no reference, so the next release by somebody else can unload what is returned.
Ref<Archive> WebGLBundleCache::PeekAssetBundle(const std::string& bundleName) {
    AssetBundleItem* item = FindItem(bundleName);
    return item ? item->assetBundle : nullptr;
}

Ref<Archive> WebGLBundleCache::GetAssetBundle(const std::string& bundleName) {
    AssetBundleItem* item = FindItem(bundleName);
    if (!item) return nullptr;
    if (!item->assetBundle) {
        LogBug("GetAssetBundle, AssetBundle已被其他地方非法释放, {0}", bundleName);
        return nullptr;
    }
    // Each successful call has to be matched by one release, at once or delayed.
    ++item->refCount;
    ABHooks::OnUseBundle(bundleName);
    return item->assetBundle;
}

// ---- giving back --------------------------------------------------------------------------------

void WebGLBundleCache::ReleaseAssetBundle(const std::string& bundleName) {
    if (!state.isInitialized) return;
    AssetBundleItem* item = FindItem(bundleName);
    if (!item) return LogBug("ReleaseAssetBundle 释放一个不存在的AB, {0}", bundleName);
    if (item->isDontDestroy) return;
    int32_t left = --item->refCount;
    // A release without a matching GetAssetBundle takes the count from 0 to -1. It is reported,
    // and the archive stays loaded.
    if (left < 0) return LogBug("ReleaseAssetBundle 释放引用小于0， {0}, {1}", bundleName, left);
    if (!item->assetBundle)
        return LogBug("ReleaseAssetBundle， AssetBunle被非法释放了 {0}, {1}", bundleName, left);
    if (left == 0) InternalUnloadAB(bundleName, true);
}

void WebGLBundleCache::TryDecAssetBundleRef(const std::string& bundleName) {
    AssetBundleItem* item = FindItem(bundleName);
    // The count goes down only if the archive is still alive, since the decrement stands last in
    // the condition. Nothing is unloaded here, even at 0.
    if (item && item->assetBundle && --item->refCount < 0)
        LogBug("TryDefAssetBundle 释放引用小于0， {0}, {1}", bundleName, item->refCount);
}

static bool IsLastReference(const AssetBundleItem* item) {
    // Exactly 1 means that the reference about to be given back is the only one.
    return item && !item->isDontDestroy && item->assetBundle && item->refCount == 1;
}

bool WebGLBundleCache::TryAssetBundleUnloadFalse(const std::string& bundleName) {
    if (!state.isInitialized) return false;
    AssetBundleItem* item = FindItem(bundleName);
    if (!item) LogBug("ReleaseAssetBundle 释放一个不存在的AB, {0}", bundleName);
    // On false the count is untouched, so the caller still has its reference to give back.
    if (!IsLastReference(item)) return false;
    // Unloads the archive but leaves alive the objects that were loaded from it.
    InternalUnloadAB(bundleName, false);
    return true;
}

void WebGLBundleCache::DelayReleaseAssetBundle(const std::string& bundleName, float cacheTime,
                                               bool isOnlyTryUnloadTrue) {
    if (!state.isInitialized) return;
    const AssetBundleItem* item = FindItem(bundleName);
    // Stored with the entry, so that Update subtracts the same amount that is added here, whatever
    // the manifest says by then.
    int32_t size = WebGLAssetBundleManifest::TryGetABSize(bundleName);
    state.delayReleaseList.push_back({bundleName, QELTime::GetFrameTime() + cacheTime, size,
                                      isOnlyTryUnloadTrue, item ? item->serial : 0});
    state.totals.totalDelayUnloadAbMemSize += size;
}

static void RunDelayedRelease(const DelayReleaseItem& due) {
    const AssetBundleItem* item = FindItem(due.bundleName);
    // If serial 4 was noted and the name now belongs to serial 7, the release is dropped, or it
    // would take a reference from the new archive's users.
    if (item && due.serial && item->serial != due.serial)
        return;  // the reference went with the former archive
    if (!due.isOnlyTryUnloadTrue)
        WebGLBundleCache::ReleaseAssetBundle(due.bundleName);
    else if (IsLastReference(item))
        InternalUnloadAB(due.bundleName, true);
    else
        WebGLBundleCache::TryDecAssetBundleRef(due.bundleName);  // its last user unloads it
}

void WebGLBundleCache::Update() {
    if (state.delayReleaseList.empty()) return;
    std::vector<DelayReleaseItem> due;
    // Due entries are moved out first and released afterwards. A release runs hooks, and if one of
    // them noted another delayed release, the list would change in the middle of this walk.
    std::erase_if(state.delayReleaseList, [&, now = QELTime::GetFrameTime()](DelayReleaseItem& entry) {
        if (entry.unloadTime > now) return false;
        state.totals.totalDelayUnloadAbMemSize -= entry.size;
        due.push_back(std::move(entry));
        return true;
    });
    // Of the entries due together, the one noted last is released first.
    for (const DelayReleaseItem& entry : std::views::reverse(due)) RunDelayedRelease(entry);
}

const WebGLBundleCache::Totals& WebGLBundleCache::GetTotals() { return state.totals; }

}  // namespace QelEngine::WebGL
