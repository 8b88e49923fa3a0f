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

static constexpr int32_t UnitsInFrame = 20;  // of looking for what can go
static constexpr float AddExpLimitTime = 5;  // seconds between two uses that count
static constexpr float WarmTagLifeTime = 60;
static constexpr float IdleArchiveLifeTime = 60;  // on devices with little memory

// ---- references ---------------------------------------------------------------------------------

engine::Ref<engine::Object> AssetRecords::Take(AssetItem& item) {
    ++item.refCount;
    item.lastReleaseTime = 0;
    const float now = QELTime::GetFrameTime();
    if (now - item.lastAddExpTime >= AddExpLimitTime) {
        item.lastAddExpTime = now;
        item.life.CountUse();
    }
    if (const Bundle bundle = item.ownABItem.lock())
        AssetHooks::OnUseAsset(bundle->bundleName, item.assetName);
    return item.asset;
}

void AssetRecords::Release(const std::string& bundleName, AssetItem& item) {
    --item.refCount;
    item.lastReleaseTime = QELTime::GetFrameTime();
    if (item.refCount < 0)
        engine::LogError(
            base::Format("[WebGLAssetPools] BigBug!!! {0} {1}，引用小于0", bundleName, item.assetName));
}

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
    const Bundle bundle = item->ownABItem.lock();
    if (!bundle || item->loadState == LoadState::LoadFail || item->loadState == LoadState::LoadBeCancel)
        return {.leaves = true};
    if (item->refCount > 0 || item->lastReleaseTime <= 0) return {};
    if (setting.assetPool &&
        !setting.assetPool->CanUnloadAsset(bundle->bundleName, item->assetName, item->asset))
        return {.units = UnitsInFrame + 1};

    const float unused = QELTime::GetFrameTime() - item->lastReleaseTime;
    const bool isOver = item->life.IsOver(unused, lifeTimes, WebGLMemory::curKillLessHpPercent) ||
                        (unused >= WarmTagLifeTime && WebGLMemory::IsMemoryTagWarming(item->memoryTag));
    if (!isOver) return {};
    if (!WebGLMemory::IsNeedUnloadAsset(item->unloadPolicy)) {
        item->life.ForgetUses();
        return {};
    }
    Unload(*bundle, item);
    return {.units = setting.assetPool ? 11 : 6, .leaves = true};
}

void AssetRecords::Unload(AssetBundleItem& bundle, const Asset& item) {
    bundle.assets.erase(item->assetName);
    --bundle.loadedAssetCount;
    --assetCount;
    assetSize -= item->mem;
    WebGLMemory::graphicMem -= item->mem;
    WebGLMemory::DecMemoryTagSize(item->memoryTag, item->mem, item->assetName);
    if (setting.assetPool) setting.assetPool->OnUnloadAsset(bundle.bundleName, item->assetName, item->asset);
    UnloadObject(bundle, *item);
    item->asset = nullptr;
    AssetHooks::OnUnloadAsset(bundle.bundleName, item->assetName);
    if (!bundle.assets.empty() || bundle.loadState != LoadState::LoadSuccButUnloadFlase) return;
    bundle.loadState = LoadState::None;
    abDic.erase(bundle.bundleName);
}

// Besides the caller and the archive that it comes from.
static bool HasOtherUsers(const engine::Ref<engine::Texture>& texture) {
    const uint32_t others = texture.Untyped().Uses() - 1;
    return others > 1 || (others == 1 && !engine::Current().archives->Holds(texture));
}

bool AssetRecords::IsShownBySprite(const engine::Ref<engine::Texture>& texture) {
    for (const auto& other : running)
        if (const auto pool = other.lock(); pool && pool->assetType.Is(engine::Sprite::Info))
            for (const auto& [bundleName, bundle] : pool->abDic)
                for (const auto& [assetName, item] : bundle->assets)
                    if (const auto sprite = engine::Cast<engine::Sprite>(item->asset);
                        sprite && sprite->texture == texture)
                        return true;
    return false;
}

void AssetRecords::UnloadObject(AssetBundleItem& bundle, const AssetItem& item) {
    if (!item.asset)
        return engine::LogError(base::Format(
            "[WebGLAssetPools] BigBug!!!, UpdateUnloadAsset, 资源已被其他地方释放或者加载失败？: {0} {1} {2}",
            bundle.bundleName, waitUnloadAssetList.Size(), item.assetName));
    if (engine::Cast<engine::SceneObject>(item.asset) && bundle.assetBundle) {
        bundle.delayDestorys.insert(item.asset);
        return;
    }
    // A texture stays for the sprites that are cut from it, and then goes with the last of them.
    if (const auto texture = engine::Cast<engine::Texture>(item.asset); texture && IsShownBySprite(texture))
        return;
    if (const auto sprite = engine::Cast<engine::Sprite>(item.asset))
        if (const auto texture = std::exchange(sprite->texture, nullptr); texture && !HasOtherUsers(texture))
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
        if (isHere) {
            WebGLBundleCache::ReleaseAssetBundle(bundle->bundleName);
            GiveBackDependencies(*bundle);
        }
        ForgetArchive(*bundle, LoadState::None);
        abDic.erase(bundle->bundleName);
        return Gone;
    }
    const bool isIdle = WebGLMemory::memoryCapacity == MemoryCapacity::Low &&
                        bundle->lastLoadAssetEndTime > 0 &&
                        QELTime::GetFrameTime() - bundle->lastLoadAssetEndTime >= IdleArchiveLifeTime;
    return isHere && (isIdle || IsArchiveSpent(*bundle)) && TryUnloadArchive(*bundle) ? Gone : Scanned{};
}

bool AssetRecords::IsArchiveSpent(const AssetBundleItem& bundle) {
    return bundle.abAssetCount > 0 && bundle.loadedAssetCount >= bundle.abAssetCount;
}

// What depends on other archives, or is read from just now, keeps its own.
bool AssetRecords::TryUnloadArchive(AssetBundleItem& bundle) {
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

void AssetRecords::UpdateDelayDestroy() {
    if (waitDelayDestroyList.empty()) return;
    const auto last = std::move(waitDelayDestroyList.back());
    waitDelayDestroyList.pop_back();
    engine::DestroyImmediate(last);
}

}  // namespace QelEngine::WebGL
