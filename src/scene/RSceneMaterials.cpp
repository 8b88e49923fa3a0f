/*
 * Gathers the materials that a scene's renderers use and hands them to MaterialStreamer, which
 * gets at their textures through the attach class. Initialize needs a node tree that is already
 * built, StartLoadMaterial then begins a loading phase, and Release gives the material references
 * back. Release has to come between two Initialize calls: an id still in the set would be passed
 * over and its material left out of the new list.
 */
#include "scene/RSceneMaterials.h"

#include "assets/AttachItem.h"
#include "assets/MaterialDatas.h"

namespace QelEngine::WebGL {

static constexpr auto SceneFlag = int32_t(MaterialAttach::EnableTriggerFlag::Scene);

class RSceneMaterials::RSceneMaterialAttach final : public TextureAttach {
public:
    explicit RSceneMaterialAttach(std::vector<MaterialAttach::MaterialItem> itsMaterials)
        : materials(std::move(itsMaterials)), attachItem(materials) {}

    std::vector<MaterialAttach::MaterialItem> GetMaterials() const override { return materials; }
    void EnableSmall(const Material& material, LoadPriority loadPriority) override {
        attachItem.EnableMaterial(material, SceneFlag, loadPriority, true, MemoryTag::Defualt);
    }
    void EnableFull(const Material& material, LoadPriority loadPriority) override {
        attachItem.EnableFullMaterial(material, SceneFlag, loadPriority, MemoryTag::SceneTexture);
    }
    bool IsMaterialCanRendering(const Material& material) const override {
        return attachItem.IsMaterialCanRendering(material);
    }

private:
    // Declared before attachItem, which is constructed from it; members are initialized in the
    // order of their declaration.
    const std::vector<MaterialAttach::MaterialItem> materials;
    AttachItem attachItem;
};

void RSceneMaterials::Initialize(const RSceneDatas::Data& data, const RSceneNodeTree& nodeTree) {
    sceneData = data;
    std::vector<MaterialAttach::MaterialItem> materials;
    for (const auto& node : nodeTree.GetRendererNodes()) {
        // The tree has given the renderer its material.
        const Material material = node->meshRenderer->SharedMaterial();
        if (!material) continue;
        AddRenderer(node->meshRenderer, material);
        // Renderers are added one by one, but a material counts once: renderers with the ids 7, 7
        // and 9 make three AddRenderer calls and two items.
        if (!sharedMaterialIds.insert(node->materialId).second) continue;
        // Called for the reference alone, which Release gives back.
        MaterialDatas::GetSharedMaterial(node->materialId);
        materials.push_back({material, node->materialId, false,
                             MaterialDatas::GetSharedMaterialAttachTextures(node->materialId)});
    }
    SetTextureAttach(std::make_unique<RSceneMaterialAttach>(std::move(materials)));
}

void RSceneMaterials::StartLoadMaterial(bool isUseLod, LoadComplete loadCompleteCallback) {
    StartLoad(sceneData ? sceneData->sceneName : "", isUseLod, std::move(loadCompleteCallback));
}

void RSceneMaterials::Release() {
    MaterialStreamer::Release();
    sceneData = nullptr;
    // The set is emptied first, so a second Release gives nothing back again.
    for (const int32_t materialId : std::exchange(sharedMaterialIds, {}))
        MaterialDatas::ReleaseSharedMaterial(materialId);
}

}  // namespace QelEngine::WebGL
