/*
 * Loads the textures of materials in use and writes them into each material and its clones.
 * TryGetMatAssets counts users and, for the first one, puts the textures on wait lists by
 * priority. Update polls these lists, and once none of a material's textures is still open,
 * ApplyTextures sets them together. The last ReleaseMatAssets drops the entry and its textures.
 * Requests and releases do nothing before Initialize.
 */
#include "assets/MaterialPools.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "assets/MaterialDatas.h"
#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "base/Format.h"
#include "core/PriorityLists.h"
#include "core/SystemInfos.h"
#include "core/WebGLLogs.h"
#include "delivery/StringPool.h"
#include "engine/Log.h"
#include "ui/graphics/Graphic.h"

namespace QelEngine::WebGL {

namespace {

struct PropertyItem {
    MaterialPools::Material ownMaterial;
    std::string name;
    MemoryTag memoryTag{};
    PoolSlot<TexturePools> slot;
    PriorityPlace place;
    bool isLost = false;
};

using Properties = std::vector<std::shared_ptr<PropertyItem>>;

// A lost texture settles a material but doesn't complete it: with two of three loaded and one
// lost, IsSettled is true, but IsAssetAllLoaded compares 2 with 3 and is false. loadedAssetCount
// leaves smallOnes out.
struct MaterialItem {
    Properties properties;
    Properties smallOnes;  // shown until `properties` are
    size_t loadedAssetCount = 0;
    int32_t refCount = 0;
    bool isUseLod = false;
    bool IsAssetAllLoaded() const { return loadedAssetCount == properties.size(); }
    bool IsSettled() const {
        return std::ranges::all_of(
            properties, [](const auto& property) { return property->slot.IsLoaded() || property->isLost; });
    }
};

struct State {
    bool isInitialized = false;
    std::unordered_map<MaterialPools::Material, MaterialItem> materialDic;
    PriorityLists<PropertyItem> waitLoadLists;
    std::unordered_set<MaterialPools::Material> changed;  // since the graphics last heard of it
};
State state;

}  // namespace

static bool IsRunning() { return state.isInitialized && SystemInfos::s_isAssetBundle; }

static MaterialItem* Find(const MaterialPools::Material& material) {
    auto found = state.materialDic.find(material);
    return found == state.materialDic.end() ? nullptr : &found->second;
}

// ---- loads --------------------------------------------------------------------------------------

static void ApplyTextures(const MaterialPools::Material& material, const MaterialItem& item) {
    // Clones copied the textures when they were made, maybe before these had arrived, so they need
    // them as well.
    auto users = MaterialDatas::TryGetClonedMaterials(material);
    users.push_back(material);
    for (const auto& user : users) {
        if (!user) continue;
        for (const auto& property : item.properties)
            if (property->slot.Get()) user->textures[property->name] = property->slot.Get();
        state.changed.insert(user);
    }
}

static void UpdateLoad(LoadPriority loadPriority) {
    state.waitLoadLists.Walk(loadPriority, [=](const std::shared_ptr<PropertyItem>& property) {
        const bool isLoaded = bool(property->slot.Poll(loadPriority, property->memoryTag));
        const bool isLost = property->slot.IsLost();
        // Goes on only if the texture has come or its lost state has changed. A lost one stays on
        // the list and may still arrive.
        if (!isLoaded && isLost == property->isLost) return true;
        property->isLost = isLost;
        if (isLoaded) state.waitLoadLists.Remove(*property);
        MaterialItem* owner = Find(property->ownMaterial);
        if (!owner) return true;
        if (isLoaded) ++owner->loadedAssetCount;
        // Nothing is written while a texture is still open. If two are loaded and the third is
        // lost, the two are written; should the third come later, all three are written again.
        if (!owner->IsSettled()) return true;
        ApplyTextures(property->ownMaterial, *owner);
        // Only after the full textures have been written; while one is lost the small ones are
        // kept.
        if (owner->IsAssetAllLoaded()) owner->smallOnes.clear();
        return true;
    });
}

// ---- users --------------------------------------------------------------------------------------

static std::shared_ptr<PropertyItem> NewProperty(const MaterialPools::Material& material,
                                                 const MaterialAttach::PropertyItem& wanted,
                                                 LoadPriority loadPriority, bool useLOD,
                                                 MemoryTag memoryTag) {
    auto property = std::make_shared<PropertyItem>(
        PropertyItem{material, StringPool::GetString(wanted.nameId), memoryTag});
    // useLOD with an assetGuidStrIdLod1 of 0 still takes the full texture.
    const bool isSmall = useLOD && wanted.assetGuidStrIdLod1 > 0;
    const int32_t guidStrId = isSmall ? wanted.assetGuidStrIdLod1 : wanted.assetGuidStrId;
    std::string abName, assetName;
    if (WebGLDatabase::GuidToPath(guidStrId, abName, assetName)) {
        property->slot = {abName, assetName};
        state.waitLoadLists.Add(property, loadPriority);
    } else {
        // It is never put on a wait list, so it stays lost, and the material can settle but not
        // complete.
        property->isLost = true;
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format("[MaterialPools] GuidToPath Fail! Material Name:{0} {1} {2}, {3}", material->Name(),
                         useLOD, guidStrId, StringPool::GetString(guidStrId)));
    }
    return property;
}

static void Request(const MaterialPools::Material& material, MaterialItem& item,
                    const MaterialAttach::Properties& wanted, LoadPriority loadPriority, bool useLOD,
                    MemoryTag memoryTag) {
    item.isUseLod = useLOD;
    for (const MaterialAttach::PropertyItem& property : *wanted)
        item.properties.push_back(NewProperty(material, property, loadPriority, useLOD, memoryTag));
    // Such urgent requests are polled now, not at the next Update. It must follow the loop: with
    // half the list the material could seem settled too early.
    if (loadPriority > LoadPriority::High) UpdateLoad(loadPriority);
}

static void StopWaiting(const Properties& properties) {
    for (const auto& property : properties) state.waitLoadLists.Remove(*property);
}

void MaterialPools::TryGetMatAssets(const Material& material, const MaterialAttach::Properties& properties,
                                    LoadPriority loadPriority, bool useLOD, MemoryTag memoryTag) {
    if (!IsRunning() || !material) return;
    MaterialItem& item = state.materialDic[material];
    // Later users only raise the count; their priority and useLOD have no effect.
    if (++item.refCount == 1 && properties)
        Request(material, item, properties, loadPriority, useLOD, memoryTag);
}

void MaterialPools::TakeFullMatAssets(const Material& material, const MaterialAttach::Properties& properties,
                                      LoadPriority loadPriority, MemoryTag memoryTag) {
    MaterialItem* item = IsRunning() ? Find(material) : nullptr;
    if (!item || !item->isUseLod || !properties) return;
    // Must be asked before the list is swapped out. Small textures already shown stay in smallOnes
    // until the full ones have come; unfinished ones are let go. refCount doesn't change, and
    // Request clears isUseLod, so a second call does nothing.
    const bool areShown = item->IsSettled();  // maybe without one that is lost
    const Properties small = std::exchange(item->properties, {});
    StopWaiting(small);
    if (areShown) item->smallOnes = small;
    item->loadedAssetCount = 0;
    Request(material, *item, properties, loadPriority, false, memoryTag);
}

void MaterialPools::ReleaseMatAssets(const Material& material) {
    if (!IsRunning()) return;
    MaterialItem* item = Find(material);
    if (!item) {
        if (material)
            engine::LogError(
                base::Format("[MaterialPool] ReleaseMatAssets!!! {0} {1}，引于小于0", material->Name(), ""));
        return;
    }
    if (--item->refCount > 0) return;
    StopWaiting(item->properties);
    state.materialDic.erase(material);  // which gives the textures back
}

// A material without an entry has nothing to wait for, and small textures kept during a change to
// full ones count as loaded.
bool MaterialPools::IsMatAssetLoaded(const Material& material) {
    const MaterialItem* item = Find(material);
    return !item || item->IsAssetAllLoaded() || !item->smallOnes.empty();
}

// Also true when all textures have loaded, not only when some are lost.
bool MaterialPools::IsMatAssetGivenUp(const Material& material) {
    const MaterialItem* item = Find(material);
    return item && item->IsSettled();
}

void MaterialPools::TryChangeLoadPriority(const Material& material, LoadPriority loadPriority) {
    const MaterialItem* item = Find(material);
    if (!item || item->IsAssetAllLoaded()) return;
    // A load that has begun changes its own priority; one that only waits is added again under the
    // new one.
    for (const auto& property : item->properties)
        if (property->slot.IsLoading())
            property->slot.TryChangePriority(loadPriority);
        else if (state.waitLoadLists.Contains(*property))
            state.waitLoadLists.Add(property, loadPriority);
}

// ---- service ------------------------------------------------------------------------------------

void MaterialPools::Initialize() { state.isInitialized = true; }

void MaterialPools::Update() {
    for (int32_t priority = MaxPriorityCount; priority-- > 0;) UpdateLoad(LoadPriority(priority));
    // Emptied before the call, so changes made during it are kept for the next Update.
    if (!state.changed.empty()) Graphic::OnMaterialsChanged(std::exchange(state.changed, {}));
}

// state is fresh before the old entries go, so releases that follow do nothing until Initialize is
// called again.
void MaterialPools::OnGameStop() { auto old = std::exchange(state, {}); }

}  // namespace QelEngine::WebGL
