/*
 * Moves a scene's materials from small textures to full ones, in two phases that share one State.
 * StartLoad with isUseLod asks for the small copies, and Update polls them until they are ready,
 * given up or out of time. A second StartLoad without isUseLod then lets Update turn the waiting
 * list into requests for full textures. TryLoadMaterial and TryCancelLoadMaterial may come in
 * either phase; they record which renderers want a material, and the list they fill is worked off
 * in the second.
 */
#include "scene/MaterialStreamer.h"

#include <algorithm>
#include <utility>

#include "assets/MaterialDatas.h"
#include "assets/MaterialPools.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "delivery/WebGLDatabase.h"
#include "engine/Log.h"
#include "scene/HighPriority.h"
#include "scene/MaxWait.h"

namespace QelEngine::WebGL {

// ---- renderers come and go ----------------------------------------------------------------------

void MaterialStreamer::AddRenderer(const engine::Ref<engine::Renderer>& renderer, const Material& material) {
    if (!renderer || !material) return;
    // Renderers with the same material share one item, so a request by one of them serves the
    // others too.
    Item& item = state.materialDic[material];
    if (!item) item = std::make_shared<MaterialItem>(MaterialItem{material});
    state.rendererMaterialDic[renderer] = item;
}

MaterialStreamer::Item MaterialStreamer::Find(const RenderItem& rendererItem) const {
    const auto found = state.rendererMaterialDic.find(rendererItem->renderer);
    return found == state.rendererMaterialDic.end() ? nullptr : found->second;
}

void MaterialStreamer::TryLoadMaterial(const RenderItem& rendererItem) {
    const Item item = Find(rendererItem);
    if (!item || !item->material || !rendererItem->renderer) return;
    // A renderer that comes near after the first phase may show at once; one that comes earlier is
    // let through by FinishLodLoading.
    if (item->isLoaded || state.lodLoadState == LoadState::LoadSucc)
        rendererItem->SetIsMaterialCanRendering(true);
    if (item->isLoaded) return;
    // One urgent renderer is enough, and its leaving does not take the urgency back.
    item->highPriority |= IsHighPriority(*rendererItem->renderer);
    item->cullingRenderItems.insert(rendererItem);
    if (!std::exchange(item->isListed, true)) state.waitLoadMaterialList.push_back(item);
}

void MaterialStreamer::TryCancelLoadMaterial(const RenderItem& rendererItem) {
    // The item stays listed, so a quick return does not list it twice. UpdateLoading drops it if
    // nobody is left.
    if (const Item item = Find(rendererItem)) item->cullingRenderItems.erase(rendererItem);
}

// ---- phases -------------------------------------------------------------------------------------

void MaterialStreamer::StartLoad(const std::string& sceneName, bool isUseLod, LoadComplete complete) {
    state.isStartLoad = true;
    // Returns before the new callback is stored, so that one is not called, and isUseLod keeps its
    // old value.
    if (!isUseLod && state.lodLoadState != LoadState::LoadSucc)
        return engine::LogError(
            base::Format("[{0}] LoadMaterials失败，清晰图必须在LOD加载完成后才能启动", logName));
    state.loadCompleteCallback = std::move(complete);
    state.isUseLod = isUseLod;
    const bool isSucc = !isUseLod || AreTexturesKnown();
    if (!isSucc) {
        engine::LogError(
            base::Format("[SceneMaterialLoader] 资源需要重新提取, 否则将影响渲染效果! {0}", sceneName));
        // Ends the first phase at once: the state is no longer None, so StartLodLoading is skipped
        // and TryComplete reports false within this call.
        FinishLodLoading();
    }
    if (state.lodLoadState == LoadState::None) StartLodLoading();
    // With nothing to wait for, the phase ends here and the callback runs before StartLoad
    // returns.
    UpdateLodLoading();
    TryComplete(isSucc);
}

void MaterialStreamer::Update() {
    if (!state.isStartLoad) return;
    if (!state.isUseLod) return UpdateLoading();
    UpdateLodLoading();
    TryComplete(true);
}

void MaterialStreamer::TryComplete(bool isSucc) {
    if (state.lodLoadState != LoadState::LoadSucc) return;
    // The callback is taken out before it runs, so it runs once, and a StartLoad inside it can
    // store the next one.
    if (const auto complete = std::exchange(state.loadCompleteCallback, nullptr)) complete(isSucc);
}

// The state is emptied before the old one is destroyed, so whatever the destructors set off finds
// no scene here.
void MaterialStreamer::Release() { const State old = std::exchange(state, {}); }

// ---- small textures -----------------------------------------------------------------------------

static bool IsKnown(int32_t guidStrId) {
    std::string abName, assetName;
    return WebGLDatabase::GuidToPath(guidStrId, abName, assetName);
}

bool MaterialStreamer::AreTexturesKnown() const {
    if (!state.materialAttach) return true;
    for (const auto& item : state.materialAttach->GetMaterials())
        for (const auto& property : *MaterialDatas::GetSharedMaterialAttachTextures(item.materialId))
            if (!IsKnown(property.assetGuidStrId) ||
                (property.assetGuidStrIdLod1 > 0 && !IsKnown(property.assetGuidStrIdLod1)))
                return false;
    return true;
}

// Whether small copies of all its textures are in the archives that are made for this.
static bool HasLodTextures(int32_t materialId) {
    const auto properties = MaterialDatas::GetSharedMaterialAttachTextures(materialId);
    auto hasLod = [](const MaterialAttach::PropertyItem& property) {
        std::string abName, assetName;
        return property.assetGuidStrIdLod1 > 0 &&
               WebGLDatabase::GuidToPath(property.assetGuidStrIdLod1, abName, assetName) &&
               abName.find("env_textures_lod1") != std::string::npos;
    };
    // all_of is true for an empty list, so a material without textures is ruled out first.
    return !properties->empty() && std::ranges::all_of(*properties, hasLod);
}

void MaterialStreamer::StartLodLoading() {
    state.lodLoadState = LoadState::Loading;
    // Started at 100 seconds, the phase ends with the first update from 160 on, even if textures
    // are still missing.
    state.lodEndTime = QELTime::GetFrameTime() + MaxBaseAssetsWait;
    if (!state.materialAttach) return;
    for (const auto& item : state.materialAttach->GetMaterials()) {
        // A material that lacks even one small copy is left out, so it does not hold up the phase.
        if (!item.material || !HasLodTextures(item.materialId)) continue;
        state.wailLoadLodMaterialList.push_back(item.material);
        state.materialAttach->EnableSmall(item.material, LoadPriority::WxSync);
    }
}

void MaterialStreamer::UpdateLodLoading() {
    if (state.lodLoadState != LoadState::Loading) return;
    auto isReady = [this](const Material& material) {
        return state.materialAttach->IsMaterialCanRendering(material) ||
               MaterialPools::IsMatAssetGivenUp(material);
    };
    // An empty list counts as ready. That covers a missing materialAttach, which isReady would
    // otherwise dereference.
    if (QELTime::GetFrameTime() >= state.lodEndTime ||
        std::ranges::all_of(state.wailLoadLodMaterialList, isReady))
        FinishLodLoading();
}

void MaterialStreamer::FinishLodLoading() {
    state.wailLoadLodMaterialList.clear();
    state.lodLoadState = LoadState::LoadSucc;
    // Lets through those that came near during the wait. Their items stay listed, since the full
    // textures are still to be asked for.
    for (const Item& item : state.waitLoadMaterialList)
        for (const RenderItem& rendererItem : item->cullingRenderItems)
            rendererItem->SetIsMaterialCanRendering(true);
}

// ---- full textures ------------------------------------------------------------------------------

void MaterialStreamer::UpdateLoading() {
    auto waiting = std::exchange(state.waitLoadMaterialList, {});
    // Urgent ones go first, and each group keeps its order of arrival: A, urgent B, C becomes B,
    // A, C.
    std::ranges::stable_partition(waiting, [](const Item& item) { return item->highPriority; });
    for (const Item& item : waiting) {
        // Cleared before the skip, so a material whose renderers have all left can be listed
        // again.
        item->isListed = false;
        if (item->cullingRenderItems.empty() || !state.materialAttach) continue;
        item->isLoaded = true;
        item->cullingRenderItems.clear();
        state.materialAttach->EnableFull(item->material, LoadPriority::High);
    }
}

}  // namespace QelEngine::WebGL
