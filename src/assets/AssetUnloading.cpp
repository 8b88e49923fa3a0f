// How assets and their archives go: references, life levels, unloading.
#include <utility>

#include "assets/AssetRecords.h"
#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/QELTime.h"
#include "delivery/WebGLBundleCache.h"
#include "engine/Archive.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

// Decides when loaded assets and their archives go. Take and Release keep the reference count and
// release time that CheckUnload reads; Unload then counts an asset out before UnloadObject asks
// CountUsers whether the object is still needed, an order that keeps the asset from counting as
// its own user. CheckUnloadAB gives up an archive once its assets are gone, or earlier while they
// live on. Scene objects may outlast their asset record until the archive goes, and
// UpdateDelayDestroy then destroys them.
static constexpr int32_t UnitsInFrame = 20;  // of looking for what can go
static constexpr float AddExpLimitTime = 5;  // seconds between two uses that count
static constexpr float WarmTagLifeTime = 60;
static constexpr float IdleArchiveLifeTime = 60;  // on devices with little memory

// ---- references ---------------------------------------------------------------------------------

engine::Ref<engine::Object> AssetRecords::Take(AssetItem& item) {
    ++item.refCount;
    item.lastReleaseTime = 0;
    const float now = QELTime::GetFrameTime();
    // The gap runs from the last counted use, not the last use: after one counted at 100 s, a take
    // at 104 s adds nothing and one at 105 s counts.
    if (now - item.lastAddExpTime >= AddExpLimitTime) {
        item.lastAddExpTime = now;
        item.life.CountUse();
    }
    if (const Bundle bundle = item.ownABItem.lock())
        AssetHooks::OnUseAsset(bundle->bundleName, item.assetName);
    return item.asset;
}

// Stamps the time even while other takers remain; CheckUnload looks at refCount first, so only the
// last release's stamp matters.
void AssetRecords::Release(const std::string& bundleName, AssetItem& item) {
    --item.refCount;
    item.lastReleaseTime = QELTime::GetFrameTime();
    if (item.refCount < 0)
        engine::LogError(
            base::Format("[WebGLAssetPools] BigBug!!! {0} {1}，引用小于0", bundleName, item.assetName));
}

// The stored tag has to change together with the sizes, because CountOut later takes the bytes off
// whatever tag the item holds.
void AssetRecords::ChangeMemoryTag(AssetItem& item, MemoryTag memoryTag) {
    if (item.memoryTag == memoryTag) return;
    WebGLMemory::DecMemoryTagSize(item.memoryTag, item.mem, item.assetName);
    WebGLMemory::IncMemoryTagSize(memoryTag, item.mem, item.assetName);
    item.memoryTag = memoryTag;
}

// ---- assets -------------------------------------------------------------------------------------

void AssetRecords::UpdateUnloadAssets() {
    waitUnloadAssetList.Scan(UnitsInFrame, [this](const Asset& item) { return CheckUnload(item); });
}

Scanned AssetRecords::CheckUnload(const Asset& item) {
    // Holding the bundle here keeps its record alive through Unload, which may erase it from
    // abDic.
    const Bundle bundle = item->ownABItem.lock();
    if (!bundle || item->loadState == LoadState::LoadFail || item->loadState == LoadState::LoadBeCancel)
        return {.leaves = true};
    if (item->refCount > 0 || item->loadState != LoadState::LoadSucc || item->lastReleaseTime <= 0) return {};
    // A refusal keeps the asset listed and costs 21 units, more than the 20 given to the whole
    // scan.
    if (setting.assetPool &&
        !setting.assetPool->CanUnloadAsset(bundle->bundleName, item->assetName, item->asset))
        return {.units = UnitsInFrame + 1};

    const float unused = QELTime::GetFrameTime() - item->lastReleaseTime;
    const bool isOver = item->life.IsOver(unused, lifeTimes, WebGLMemory::curKillLessHpPercent) ||
                        (unused >= WarmTagLifeTime && WebGLMemory::IsMemoryTagWarming(item->memoryTag));
    if (!isOver) return {};
    // Its time is up but memory doesn't call for it to go, so it stays listed with its counted
    // uses dropped.
    if (!WebGLMemory::IsNeedUnloadAsset(item->unloadPolicy)) {
        item->life.ForgetUses();
        return {};
    }
    if (IsUsedElsewhere(*bundle, *item)) return {};
    Unload(*bundle, item);
    return {.units = setting.assetPool ? 11 : 6, .leaves = true};
}

// An asset's own id is among its usedIds, so one that a single pool has loaded and nothing refers
// to gives 1.
int32_t AssetRecords::CountUsers(const engine::Ref<engine::Object>& asset) {
    int32_t count = 0;
    for (const auto& other : running)
        if (const auto pool = other.lock())
            if (const auto found = pool->userCounts.find(asset.InstanceId()); found != pool->userCounts.end())
                count += found->second;
    return count;
}

// By what refers to it, or by somebody who has taken it from another pool. Of several pools that only keep
// it, the last one destroys it.
bool AssetRecords::IsUsedElsewhere(const AssetBundleItem& bundle, const AssetItem& item) {
    int32_t users = CountUsers(item.asset);
    if (users <= 1) return false;
    for (const auto& other : running) {
        const auto pool = other.lock();
        const Asset same = pool ? pool->Find(bundle.bundleName, item.assetName) : nullptr;
        // Takes off one user for each pool that merely keeps the object, this one included. With
        // two such pools and one asset referring to it, 3 - 2 leaves 1 and it stays; without that
        // asset 0 is left and this pool lets go.
        if (!same || same->asset != item.asset) continue;
        if (same->refCount > 0) return true;
        --users;
    }
    return users > 0;
}

void AssetRecords::CountOut(AssetBundleItem& bundle, AssetItem& item) {
    --bundle.loadedAssetCount;
    --assetCount;
    assetSize -= item.mem;
    WebGLMemory::graphicMem -= item.mem;
    WebGLMemory::DecMemoryTagSize(item.memoryTag, item.mem, item.assetName);
    // Emptying usedIds keeps the ids from being taken off twice; erasing at zero leaves only ids
    // in use.
    for (const int32_t id : std::exchange(item.usedIds, {}))
        if (--userCounts[id] <= 0) userCounts.erase(id);
    AssetHooks::OnUnloadAsset(bundle.bundleName, item.assetName);
}

void AssetRecords::Unload(AssetBundleItem& bundle, const Asset& item) {
    bundle.assets.erase(item->assetName);
    CountOut(bundle, *item);
    if (setting.assetPool) setting.assetPool->OnUnloadAsset(bundle.bundleName, item->assetName, item->asset);
    UnloadObject(bundle, *item);
    item->asset = nullptr;
    // While the archive is here, the emptied record stays so that CheckUnloadAB can release it. If
    // the archive went earlier, the record goes with its last asset, and state None lets the
    // bundle leave waitUnloadABList.
    if (!bundle.assets.empty() || bundle.loadState != LoadState::LoadSuccButUnloadFlase) return;
    bundle.loadState = LoadState::None;
    abDic.erase(bundle.bundleName);
}

void AssetRecords::UnloadObject(AssetBundleItem& bundle, const AssetItem& item) {
    if (!item.asset)
        return engine::LogError(base::Format(
            "[WebGLAssetPools] BigBug!!!, UpdateUnloadAsset, 资源已被其他地方释放或者加载失败？: {0} {1} {2}",
            bundle.bundleName, waitUnloadAssetList.Size(), item.assetName));
    if (CountUsers(item.asset) > 0) return;  // another pool has it, too
    // Already counted out, so the memory totals fall before the object itself is destroyed.
    if (engine::Cast<engine::SceneObject>(item.asset) && bundle.assetBundle) {
        bundle.delayDestorys.insert(item.asset);
        return;
    }
    if (const auto sprite = engine::Cast<engine::Sprite>(item.asset))
        if (const auto texture = std::exchange(sprite->texture, nullptr); CountUsers(texture) == 0)
            engine::DestroyImmediate(texture);
    engine::DestroyImmediate(item.asset);
}

// ---- archives -----------------------------------------------------------------------------------

void AssetRecords::UpdateUnloadABs() {
    waitUnloadABList.Scan(UnitsInFrame, [this](const Bundle& bundle) {
        const Scanned scanned = CheckUnloadAB(bundle);
        if (scanned.leaves) bundle->isInUnloadList = false;
        return scanned;
    });
}

Scanned AssetRecords::CheckUnloadAB(const Bundle& bundle) {
    static constexpr Scanned Gone{.units = 6, .leaves = true};
    const LoadState state = bundle->loadState;
    if (state == LoadState::None || state == LoadState::LoadFail || state == LoadState::LoadBeCancel)
        return {.leaves = true};
    const bool isHere = state == LoadState::LoadSucc;
    if ((isHere || state == LoadState::LoadSuccButUnloadFlase) && bundle->assets.empty() &&
        bundle->asyncLoadingAssetCount == 0) {
        // An archive given up through TryUnloadArchive was let go in the cache then, and had no
        // dependencies to give back.
        if (isHere) {
            WebGLBundleCache::ReleaseAssetBundle(bundle->bundleName);
            GiveBackDependencies(*bundle);
        }
        ForgetArchive(*bundle, LoadState::None);
        abDic.erase(bundle->bundleName);
        return Gone;
    }
    // The time is 0 until a load has ended, so a newly requested archive doesn't pass as idle.
    const bool isIdle = WebGLMemory::memoryCapacity == MemoryCapacity::Low &&
                        bundle->lastLoadAssetEndTime > 0 &&
                        QELTime::GetFrameTime() - bundle->lastLoadAssetEndTime >= IdleArchiveLifeTime;
    return isHere && (isIdle || IsArchiveSpent(*bundle)) && TryUnloadArchive(*bundle) ? Gone : Scanned{};
}

// A manifest count of 0 never passes. With 3 assets listed, 3 must be loaded at once, since
// CountOut lowers the number again.
bool AssetRecords::IsArchiveSpent(const AssetBundleItem& bundle) {
    return bundle.abAssetCount > 0 && bundle.loadedAssetCount >= bundle.abAssetCount;
}

// What depends on other archives, or is read from just now, keeps its own.
bool AssetRecords::TryUnloadArchive(AssetBundleItem& bundle) {
    // The cache is asked last, only when nothing here holds the archive back. On success the
    // loaded assets and the record remain.
    if (!bundle.depAbItems.empty() || bundle.asyncLoadingAssetCount > 0 ||
        !WebGLBundleCache::TryAssetBundleUnloadFalse(bundle.bundleName))
        return false;
    ForgetArchive(bundle, LoadState::LoadSuccButUnloadFlase);
    return true;
}

void AssetRecords::ForgetArchive(AssetBundleItem& bundle, LoadState next) {
    bundle.loadState = next;
    bundle.assetBundle = nullptr;
    bundle.lastLoadAssetEndTime = 0;
    auto templates = std::exchange(bundle.delayDestorys, {});
    waitDelayDestroyList.insert(waitDelayDestroyList.end(), templates.begin(), templates.end());
}

// Destroys one object per call, newest first, which spreads a big archive's templates over several
// calls.
void AssetRecords::UpdateDelayDestroy() {
    if (waitDelayDestroyList.empty()) return;
    const auto last = std::move(waitDelayDestroyList.back());
    waitDelayDestroyList.pop_back();
    engine::DestroyImmediate(last);
}

}  // namespace QelEngine::WebGL
