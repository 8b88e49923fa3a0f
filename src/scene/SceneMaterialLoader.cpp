/*
 * Gives the renderers of a stored scene their shared materials and hands them to the streamer,
 * which reaches the textures through an adapter around a MaterialAttach component.
 * InitializeMeshRenderers has to come first; without it StartLoadMaterial only answers false. Each
 * material taken is noted by id, and OnDestroy gives those references back after the streamer has
 * released.
 */
#include "scene/SceneMaterialLoader.h"

#include "assets/MaterialDatas.h"
#include "base/Format.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

// Passes the streamer's requests on to the component. Without a component there are no materials,
// enabling does nothing, and every material counts as ready to render, so that nobody waits for
// it.
class SceneMaterialLoader::ComponentAttach final : public TextureAttach {
public:
    explicit ComponentAttach(const engine::Ref<MaterialAttach>& its) : component(its) {}

    std::vector<MaterialAttach::MaterialItem> GetMaterials() const override {
        return component ? component->materials : std::vector<MaterialAttach::MaterialItem>();
    }
    void EnableSmall(const Material& material, LoadPriority loadPriority) override {
        if (!component) return;
        component->SetLoadPriority(loadPriority);
        component->EnableMaterial(material, MaterialAttach::EnableTriggerFlag::Scene, true);
    }
    void EnableFull(const Material& material, LoadPriority loadPriority) override {
        if (!component) return;
        // Priority is a setting of the component and not an argument of the enabling call, so it
        // has to be set before it.
        component->SetLoadPriority(loadPriority);
        component->SetMemoryTag(MemoryTag::SceneTexture);
        component->EnableFullMaterial(material, MaterialAttach::EnableTriggerFlag::Scene);
    }
    bool IsMaterialCanRendering(const Material& material) const override {
        return !component || component->IsMaterialCanRendering(material);
    }

private:
    const engine::Ref<MaterialAttach> component;
};

bool SceneMaterialLoader::InitializeMeshRenderers(
    const std::vector<engine::Ref<engine::MeshFilter>>& meshFilters, const std::vector<int32_t>& materialIds,
    const std::string& bundleName, const engine::Ref<MaterialAttach>& materialAttach) {
    if (isInitialized) return false;
    auto fail = [](const std::string& error) {
        engine::LogError("[SceneMaterialLoader] " + error);
        return false;
    };
    if (!materialAttach)
        return fail(base::Format("InitializeMeshRenderers 失败，没有挂载MaterialAttach.   {0}", bundleName));
    // From here on a further call returns false, even if the lists below turn out wrong. A missing
    // component, above, leaves the flag off, so another attempt is possible.
    isInitialized = true;
    if (materialIds.empty())
        return fail(base::Format("InitializeMeshRenderers 失败，请开启materialLod功能, {0}", bundleName));
    SetTextureAttach(std::make_unique<ComponentAttach>(materialAttach));
    if (meshFilters.size() != materialIds.size())
        return fail(base::Format("InitializeMeshLoad Error!数量不一致，需要重新生成, {0} {1}, {2}",
                                 bundleName, meshFilters.size(), materialIds.size()));
    for (size_t i = 0; i < meshFilters.size(); ++i) {
        const auto renderer = meshFilters[i] ? meshFilters[i]->Get<engine::MeshRenderer>() : nullptr;
        if (!renderer) continue;
        const Material material = MaterialDatas::GetSharedMaterial(materialIds[i]);
        // Noted once per renderer, duplicates included: ids 7, 7 and 9 make three entries, and 7
        // is released twice. A place without filter or renderer takes no reference.
        sharedMaterialIds.push_back(materialIds[i]);
        renderer->SetSharedMaterial(material);
        AddRenderer(renderer, material);
    }
    return true;
}

void SceneMaterialLoader::StartLoadMaterial(const std::string& bundleName, bool isUseLod,
                                            LoadComplete loadCompleteCallback) {
    if (isInitialized)
        StartLoad(bundleName, isUseLod, std::move(loadCompleteCallback));
    else if (loadCompleteCallback)
        loadCompleteCallback(false);
}

void SceneMaterialLoader::OnDestroy() {
    isInitialized = false;
    Release();
    // The list is emptied as it is taken, so a second OnDestroy releases no material twice.
    for (const int32_t materialId : std::exchange(sharedMaterialIds, {}))
        MaterialDatas::ReleaseSharedMaterial(materialId);
}

}  // namespace QelEngine::WebGL
