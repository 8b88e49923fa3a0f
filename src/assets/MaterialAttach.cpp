/*
 * Gives renderers, graphics and the component's own list their shared materials, and passes wishes
 * for textures on to groups, each an AttachItem made from a list of materials. TryInitialize
 * builds the component's own group at first use, and AddAttachItem puts more beside it. A wish
 * made while the component is inactive waits in waitEnableDic until OnEnable replays it. What
 * CreateSharedMaterials takes is given back by ReleaseMaterials, not by OnDestroy.
 */
#include "assets/MaterialAttach.h"

#include <utility>

#include "assets/AttachItem.h"
#include "assets/MaterialDatas.h"
#include "delivery/WebGLDatabase.h"
#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

// Negative, so that no id accepted by AddAttachItem or RemoveAttachItem can hit it.
static constexpr int32_t OwnGroup = -1;  // of the component's own materials

void MaterialAttach::RendererItem::Fields(engine::FieldVisitor& v) {
    v("renderer", renderer);
    v("materialId", materialId);
}

void MaterialAttach::GraphicItem::Fields(engine::FieldVisitor& v) {
    v("graphic", graphic);
    v("materialId", materialId);
}

// properties isn't visited: it follows from materialId and is looked up in MaterialDatas.
void MaterialAttach::MaterialItem::Fields(engine::FieldVisitor& v) {
    v("material", material);
    v("materialId", materialId);
    v("isAutoEnable", isAutoEnable);
}

void MaterialAttach::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("renderers", renderers);
    v("materials", materials);
    v("graphics", graphics);
    v("memoryTag", memoryTag);
}

// ---- shared materials ---------------------------------------------------------------------------

void MaterialAttach::CreateSharedMaterials() {
    // A reference is taken even if the renderer is gone, because ReleaseMaterials gives one back
    // for each entry without looking at the renderer.
    for (const RendererItem& item : renderers) {
        const Material material = MaterialDatas::GetSharedMaterial(item.materialId);
        if (item.renderer) item.renderer->SetSharedMaterial(material);
    }
    for (const GraphicItem& item : graphics) {
        const Material material = MaterialDatas::GetSharedMaterial(item.materialId);
        if (item.graphic) item.graphic->SetMaterial(material);
    }
    for (MaterialItem& item : materials) {
        item.material = MaterialDatas::GetSharedMaterial(item.materialId);
        item.properties = MaterialDatas::GetSharedMaterialAttachTextures(item.materialId);
    }
    // A group built earlier was made before these materials were set, so it is built anew. Without
    // one there is nothing to replace.
    if (attachGroupDic.erase(OwnGroup) == 0) return;
    TryInitialize();
    if (isActive) attachGroupDic[OwnGroup]->TryEnableMatAttach(loadPriority, isUseLod, memoryTag);
}

void MaterialAttach::ReleaseMaterials() {
    auto release = [](const auto& items) {
        for (const auto& item : items) MaterialDatas::ReleaseSharedMaterial(item.materialId);
    };
    release(renderers);
    release(graphics);
    release(materials);
}

// ---- groups -------------------------------------------------------------------------------------

void MaterialAttach::TryInitialize() {
    if (attachGroupDic.contains(OwnGroup)) return;
    for (MaterialItem& item : materials)
        item.properties = MaterialDatas::GetSharedMaterialAttachTextures(item.materialId);
    attachGroupDic[OwnGroup] = std::make_shared<AttachItem>(materials);
}

void MaterialAttach::AddAttachItem(int32_t id, const std::vector<MaterialItem>& more) {
    if (id < 0) return;
    TryInitialize();
    RemoveAttachItem(id);
    attachGroupDic[id] = std::make_shared<AttachItem>(more);
    attachGroupDic[id]->TryEnableMatAttach(loadPriority, isUseLod, memoryTag);
}

void MaterialAttach::RemoveAttachItem(int32_t id) {
    if (id >= 0) attachGroupDic.erase(id);
}

void MaterialAttach::OnEnable() {
    TryInitialize();
    isActive = true;
    // Taken out of the dictionary before the replay, so the next OnEnable doesn't repeat them.
    // Only the flags are kept for each material; all wishes go out with the latest isUseLod.
    for (const auto& [material, triggerFlags] : std::exchange(waitEnableDic, {}))
        for (const auto& [id, group] : attachGroupDic)
            group->EnableMaterial(material, triggerFlags, loadPriority, isUseLod, memoryTag);
    for (const auto& [id, group] : attachGroupDic)
        group->TryEnableMatAttach(loadPriority, isUseLod, memoryTag);
}

void MaterialAttach::OnDisable() {
    isActive = false;
    waitEnableDic.clear();
    for (const auto& [id, group] : attachGroupDic) group->TryDisableMatAttach();
}

void MaterialAttach::OnDestroy() { attachGroupDic.clear(); }

// ---- materials ----------------------------------------------------------------------------------

void MaterialAttach::EnableMaterial(const Material& material, EnableTriggerFlag enableTriggerFlag,
                                    bool useLod) {
    if (!material) return;
    isUseLod = useLod;
    const auto triggerFlag = int32_t(enableTriggerFlag);
    if (!isActive) {
        // Flags of several askers add up in one entry that starts at 0: QELEffect and then Scene
        // give 1 | 8 = 9.
        waitEnableDic[material] |= triggerFlag;
        return;
    }
    for (const auto& [id, group] : attachGroupDic)
        group->EnableMaterial(material, triggerFlag, loadPriority, isUseLod, memoryTag);
}

// While inactive, only the plain wish is remembered, with isUseLod false; OnEnable then asks for
// full textures straight away, unless a later call has set isUseLod again.
void MaterialAttach::EnableFullMaterial(const Material& material, EnableTriggerFlag enableTriggerFlag) {
    EnableMaterial(material, enableTriggerFlag, false);
    if (!isActive) return;
    for (const auto& [id, group] : attachGroupDic)
        group->EnableFullMaterial(material, int32_t(enableTriggerFlag), loadPriority, memoryTag);
}

void MaterialAttach::EnableAllMaterials(EnableTriggerFlag enableTriggerFlag, bool useLod) {
    for (const MaterialItem& item : materials) EnableMaterial(item.material, enableTriggerFlag, useLod);
}

void MaterialAttach::DisableMaterial(const Material& material, EnableTriggerFlag enableTriggerFlag) {
    waitEnableDic.erase(material);
    for (const auto& [id, group] : attachGroupDic)
        group->DisableMaterial(material, int32_t(enableTriggerFlag));
}

bool MaterialAttach::IsMaterialCanRendering(const Material& material) const {
    if (attachGroupDic.empty() || !material) return false;
    for (const auto& [id, group] : attachGroupDic)
        if (!group->IsMaterialCanRendering(material)) return false;
    return true;
}

bool MaterialAttach::IsAllMaterialCanRendering() const {
    // Entries without textures have nothing to wait for, and those whose texture list hasn't been
    // looked up yet are passed over as well.
    for (const MaterialItem& item : materials)
        if (item.properties && !item.properties->empty() && !IsMaterialCanRendering(item.material))
            return false;
    return true;
}

// ---- loads --------------------------------------------------------------------------------------

void MaterialAttach::SetLoadPriority(LoadPriority value) {
    // The new value is stored in any case and used for later requests, but the groups hear only of
    // a rise.
    if (std::exchange(loadPriority, value) >= value) return;
    for (const auto& [id, group] : attachGroupDic) group->TryChangePriority(value);
}

void MaterialAttach::GetAttachABNames(std::set<std::string>& attachAbNameSet) const {
    // Collects the full textures only, not their small copies. It asks MaterialDatas itself, so it
    // also works before TryInitialize has filled properties.
    std::string abName, assetName;
    for (const MaterialItem& item : materials)
        for (const PropertyItem& property : *MaterialDatas::GetSharedMaterialAttachTextures(item.materialId))
            if (WebGLDatabase::GuidToPath(property.assetGuidStrId, abName, assetName))
                attachAbNameSet.insert(abName);
}

}  // namespace QelEngine::WebGL
