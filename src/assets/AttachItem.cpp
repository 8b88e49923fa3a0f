/*
 * Keeps a state and a set of trigger bits for each distinct material of a group, and turns changes
 * of them into calls to MaterialPools. Calls for one material find it through matIndexDic, while
 * calls for the group walk through items. TryGetMatAssets runs when a material enters Enable and
 * ReleaseMatAssets when it leaves it, so the two stay paired however often callers repeat
 * themselves.
 */
#include "assets/AttachItem.h"

#include "assets/MaterialPools.h"

namespace QelEngine::WebGL {

// Null and repeated materials are dropped, and the first entry of a repeated one wins: A, null, A,
// B gives A at 0 and B at 1. The stored positions hold because items keeps its size from here on.
AttachItem::AttachItem(const std::vector<MaterialAttach::MaterialItem>& materials) {
    for (const auto& [material, materialId, isAutoEnable, properties] : materials)
        if (material && matIndexDic.try_emplace(material, items.size()).second)
            items.push_back({material, properties, isAutoEnable});
}

const AttachItem::Item* AttachItem::Find(const Material& material) const {
    auto found = matIndexDic.find(material);
    return found == matIndexDic.end() ? nullptr : &items[found->second];
}

void AttachItem::Disable(Item& item) {
    item.state = MatState::Disable;
    MaterialPools::ReleaseMatAssets(item.material);
}

void AttachItem::EnableMaterial(const Material& material, int32_t triggerFlags, LoadPriority loadPriority,
                                bool isUseLod, MemoryTag memoryTag) {
    Item* item = Find(material);
    if (!item) return;
    item->triggerFlags |= triggerFlags;
    // The old state decides: a material that is already enabled has just gained its flags and is
    // not asked for a second time.
    if (std::exchange(item->state, MatState::Enable) != MatState::Enable)
        MaterialPools::TryGetMatAssets(material, item->properties, loadPriority, isUseLod, memoryTag);
}

void AttachItem::EnableFullMaterial(const Material& material, int32_t triggerFlags, LoadPriority loadPriority,
                                    MemoryTag memoryTag) {
    // For a material that is already enabled this adds no more than flags, so the full textures
    // need the ask of their own below.
    EnableMaterial(material, triggerFlags, loadPriority, false, memoryTag);
    if (const Item* item = Find(material))
        MaterialPools::TakeFullMatAssets(material, item->properties, loadPriority, memoryTag);
}

void AttachItem::DisableMaterial(const Material& material, int32_t triggerFlags) {
    Item* item = Find(material);
    if (!item || item->state != MatState::Enable) return;
    // With bits 1 and 2 set, dropping 1 leaves 2 and the textures stay; dropping 2 then leaves 0
    // and releases them.
    item->triggerFlags &= ~triggerFlags;
    if (item->triggerFlags == 0) Disable(*item);
}

bool AttachItem::IsMaterialCanRendering(const Material& material) const {
    const Item* item = Find(material);
    return !item || (item->state == MatState::Enable && MaterialPools::IsMatAssetLoaded(material));
}

void AttachItem::TryEnableMatAttach(LoadPriority loadPriority, bool isUseLod, MemoryTag memoryTag) {
    // A material that a trigger once enabled comes back here too, even without isAutoEnable. The 0
    // adds no trigger bit.
    for (const Item& item : items)
        if (item.isAutoEnable || item.state != MatState::None)
            EnableMaterial(item.material, 0, loadPriority, isUseLod, memoryTag);
}

void AttachItem::TryDisableMatAttach() {
    for (Item& item : items)
        if (item.state == MatState::Enable) Disable(item);
}

void AttachItem::TryChangePriority(LoadPriority loadPriority) const {
    for (const Item& item : items)
        if (item.state == MatState::Enable) MaterialPools::TryChangeLoadPriority(item.material, loadPriority);
}

}  // namespace QelEngine::WebGL
