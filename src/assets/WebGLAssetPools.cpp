/*
 * Looks up records by archive and asset name in a shared AssetRecords and acts on them for the
 * pool's users. Initialize has to come first: before it and after Destroy `records` is null, and
 * lookups then answer null, false or 0. References taken by TryGetAsset and TryGetOrLoadAsset are
 * given back through ReleaseAsset. The totals and the policy changes reach every pool through
 * AssetRecords::running, to which Initialize adds each one.
 */
#include "assets/WebGLAssetPools.h"

#include "assets/AssetRecords.h"

namespace QelEngine::WebGL {

using engine::Object;
using engine::Ref;

// Each of these holds the records for its time: a callback may end the run.

void WebGLAssetPools::Initialize(const base::TypeInfo& assetType, const Setting& setting) {
    // `running` holds weak pointers and so keeps no pool alive. Entries of pools that are gone are
    // swept out here, or the list would grow with each Initialize.
    std::erase_if(AssetRecords::running, [](const auto& other) { return other.expired(); });
    records = std::make_shared<AssetRecords>(assetType, setting);
    AssetRecords::running.push_back(records);
}

void WebGLAssetPools::Update() {
    if (auto held = records) held->Update();
}

void WebGLAssetPools::Destroy() {
    // `records` is null before Clear starts, so a callback that asks this pool meanwhile finds it
    // uninitialised, while `old` keeps the records alive to the end.
    if (auto old = std::exchange(records, nullptr)) old->Clear();
}

// ---- references ---------------------------------------------------------------------------------

Ref<Object> WebGLAssetPools::TryGetAsset(const std::string& bundleName, const std::string& assetName) {
    auto item = records ? records->Find(bundleName, assetName) : nullptr;
    return item && item->asset ? records->Take(*item) : nullptr;
}

Ref<Object> WebGLAssetPools::TryGetOrLoadAsset(const std::string& bundleName, const std::string& assetName,
                                               LoadPriority loadPriority, bool isRetryDownloadAgain,
                                               MemoryTag memoryTag) {
    auto item = records ? records->Find(bundleName, assetName) : nullptr;
    if (item && item->asset) {
        records->ChangeMemoryTag(*item, memoryTag);
        return records->Take(*item);
    }
    // True says that something was started, not that it is finished. The second look finds the
    // asset if the load was over within the call; otherwise the result is null, no reference is
    // taken, and the caller has to ask again later.
    if (!TryLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag)) return nullptr;
    return TryGetAsset(bundleName, assetName);
}

void WebGLAssetPools::ReleaseAsset(const std::string& bundleName, const std::string& assetName) {
    // A record with neither an asset nor references, such as one that has not loaded yet, is left
    // as it is.
    auto item = records ? records->Find(bundleName, assetName) : nullptr;
    // One that somebody else has destroyed is given back, too.
    if (item && (item->asset || item->refCount > 0)) records->Release(bundleName, *item);
}

// ---- requests -----------------------------------------------------------------------------------

bool WebGLAssetPools::TryLoadAsset(const std::string& bundleName, const std::string& assetName,
                                   LoadPriority loadPriority, bool isRetryDownloadAgain,
                                   MemoryTag memoryTag) {
    auto held = records;
    return held && !bundleName.empty() && !assetName.empty() &&
           held->TryLoad(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag);
}

void WebGLAssetPools::TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName) {
    if (auto held = records) held->TryCancle(bundleName, assetName);
}

void WebGLAssetPools::TryChangeLoadPriority(const std::string& bundleName, const std::string& assetName,
                                            LoadPriority newLoadPriority) {
    auto held = records;
    if (auto item = held ? held->Find(bundleName, assetName) : nullptr)
        held->RaisePriority(held->FindBundle(bundleName), item, newLoadPriority);
}

// ---- questions ----------------------------------------------------------------------------------

bool WebGLAssetPools::IsExistsAsset(const std::string& bundleName, const std::string& assetName) const {
    return DetectionAsset(bundleName, assetName) != nullptr;
}

bool WebGLAssetPools::IsLoadAssetFail(const std::string& bundleName, const std::string& assetName) const {
    auto item = records ? records->Find(bundleName, assetName) : nullptr;
    // An archive's failure counts as the failure of each asset recorded under it. FindBundle is
    // used unchecked because a record that was found lies in a bundle.
    return item && (item->loadState == LoadState::LoadFail ||
                    records->FindBundle(bundleName)->loadState == LoadState::LoadFail);
}

bool WebGLAssetPools::IsLoadAssetGivenUp(const std::string& bundleName, const std::string& assetName) const {
    // The order matters: a true answer from IsLoadAssetFail means that `records` and the bundle
    // exist for the second half.
    return IsLoadAssetFail(bundleName, assetName) && !records->IsRetrying(records->FindBundle(bundleName));
}

bool WebGLAssetPools::IsLoadAssetLost(const std::string& bundleName, const std::string& assetName) const {
    auto item = records ? records->Find(bundleName, assetName) : nullptr;
    // Stricter than IsLoadAssetFail: a failed archive is not enough, it has to be marked isLost.
    return item && (item->loadState == LoadState::LoadFail || records->FindBundle(bundleName)->isLost);
}

Ref<Object> WebGLAssetPools::DetectionAsset(const std::string& bundleName,
                                            const std::string& assetName) const {
    auto item = records ? records->Find(bundleName, assetName) : nullptr;
    return item && item->asset ? item->asset : nullptr;
}

bool WebGLAssetPools::IsInUse(const Ref<Object>& asset) { return AssetRecords::CountUsers(asset) > 0; }

int32_t WebGLAssetPools::GetAssetCount() const { return records ? records->assetCount : 0; }
int64_t WebGLAssetPools::GetAssetSize() const { return records ? records->assetSize : 0; }
int64_t WebGLAssetPools::GetTotalLoadAssetSize() const { return records ? records->totalLoadAssetSize : 0; }

// ---- all pools ----------------------------------------------------------------------------------

WebGLAssetPools::Totals WebGLAssetPools::GetTotals() {
    // Starts from the run's stored totals and adds the rest by walking the records of all live
    // pools, so the cost grows with the number of assets.
    Totals totals = AssetRecords::runTotals;
    for (const auto& other : AssetRecords::running) {
        auto pool = other.lock();
        if (!pool) continue;
        totals.totalPoolWaitDownloadCount += int32_t(pool->waitDownloadList.Size());
        totals.totalPoolWaitLoadCount += int32_t(pool->waitLoadLists.Size());
        for (const auto& [bundleName, bundle] : pool->abDic)
            for (const auto& [assetName, item] : bundle->assets)
                if (item->asset && item->unloadPolicy != AssetUnloadPolicy::Normal)
                    ++totals.totalAssetMemPolicyCount;
    }
    return totals;
}

void WebGLAssetPools::ClearInEveryFrame() { AssetRecords::curTotalPoolsLoadCountInFrame = 0; }

void WebGLAssetPools::DestroyGlobalPoolData() {
    isUseBudgetLimit = true;
    AssetRecords::runTotals = {};
}

void WebGLAssetPools::OnAssetDestroyPolicyChange(const std::string& bundleName, const std::string& assetName,
                                                 AssetUnloadPolicy policy) {
    // Changes the records that exist now, in whichever pools have them; nothing is kept here for
    // an asset that gets its record later.
    for (const auto& other : AssetRecords::running)
        if (auto pool = other.lock())
            if (auto item = pool->Find(bundleName, assetName)) item->unloadPolicy = policy;
}

}  // namespace QelEngine::WebGL
