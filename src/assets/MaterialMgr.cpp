/*
 * Remembers for each renderer the materials it showed and the clones that took their place.
 * GetClonedMaterials makes the entry and puts the clones on the renderer; ResumeSharedMaterials,
 * SetSharedMaterial and TryDestroyCloneMats end it and hand the clones back to MaterialDatas.
 * Entries of destroyed renderers stay until Update finds them.
 */
#include "assets/MaterialMgr.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "assets/MaterialDatas.h"

namespace QelEngine::WebGL {

using engine::Material;
using engine::Ref;
using engine::Renderer;

namespace {
struct RendererItem {
    MaterialMgr::Materials sharedMats;  // the renderer's own before
    MaterialMgr::Materials cloneMats;
};
std::unordered_map<Ref<Renderer>, RendererItem> rendererMatsDic;
}  // namespace

// A destroyed renderer counts as unknown even while its entry is still there; that entry is left
// to Update.
static const RendererItem* Find(const Ref<Renderer>& renderer) {
    auto found = rendererMatsDic.find(renderer);
    return renderer && found != rendererMatsDic.end() ? &found->second : nullptr;
}

static Ref<Material> First(const MaterialMgr::Materials& materials) {
    return materials.empty() ? nullptr : materials.front();
}

static void Release(const RendererItem& item) {
    for (const auto& clone : item.cloneMats)
        if (clone.InstanceId()) MaterialDatas::ReleaseClonedMaterial(clone);  // else there never was one
}

MaterialMgr::Materials MaterialMgr::GetClonedMaterials(const Ref<Renderer>& renderer) {
    if (!renderer) return {};
    if (const RendererItem* item = Find(renderer)) return item->cloneMats;
    RendererItem& item = rendererMatsDic[renderer];
    item.sharedMats = renderer->sharedMaterials;
    for (const auto& material : item.sharedMats)
        if (material && !MaterialDatas::IsCloneMaterial(material))
            item.cloneMats.push_back(MaterialDatas::GetClonedMaterial(material));
    // Without clones the renderer keeps what it shows. The entry stays either way, so later calls
    // return this list and don't look at the renderer again.
    if (!item.cloneMats.empty()) renderer->sharedMaterials = item.cloneMats;
    return item.cloneMats;
}

Ref<Material> MaterialMgr::GetClonedMaterial(const Ref<Renderer>& renderer) {
    return First(GetClonedMaterials(renderer));
}

MaterialMgr::Materials MaterialMgr::TryGetClonedMaterials(const Ref<Renderer>& renderer) {
    const RendererItem* item = Find(renderer);
    return item ? item->cloneMats : Materials();
}

MaterialMgr::Materials MaterialMgr::TryGetSharedMaterials(const Ref<Renderer>& renderer) {
    const RendererItem* item = Find(renderer);
    return item ? item->sharedMats : Materials();
}

MaterialMgr::Materials MaterialMgr::GetSharedMaterials(const Ref<Renderer>& renderer) {
    if (!renderer) return {};
    const RendererItem* item = Find(renderer);
    return item ? item->sharedMats : renderer->sharedMaterials;
}

Ref<Material> MaterialMgr::GetSharedMaterial(const Ref<Renderer>& renderer) {
    return First(GetSharedMaterials(renderer));
}

void MaterialMgr::ResumeSharedMaterials(const Ref<Renderer>& renderer) {
    const RendererItem* item = Find(renderer);
    if (!item) return;
    // Has to come before the clones go: item points into the entry that TryDestroyCloneMats
    // removes.
    renderer->sharedMaterials = item->sharedMats;
    TryDestroyCloneMats(renderer);
}

void MaterialMgr::SetSharedMaterial(const Ref<Renderer>& renderer, const Ref<Material>& material) {
    if (!renderer) return;
    TryDestroyCloneMats(renderer);
    renderer->sharedMaterials = {material};
}

// Leaves the renderer's list alone, so whoever calls this directly must give it other materials:
// the clones are soon reset and used again. Without an entry extract gives an empty node, and
// nothing happens.
void MaterialMgr::TryDestroyCloneMats(const Ref<Renderer>& renderer) {
    if (auto old = rendererMatsDic.extract(renderer)) Release(old.mapped());
}

// One a frame: many renderers go at once, and their clones can wait.
void MaterialMgr::Update() {
    auto gone = std::find_if(rendererMatsDic.begin(), rendererMatsDic.end(),
                             [](const auto& entry) { return !entry.first; });
    if (gone != rendererMatsDic.end()) Release(rendererMatsDic.extract(gone).mapped());
}

// Swapped out first, so the dictionary is already empty while the old entries are destroyed.
void MaterialMgr::OnGameStop() { auto old = std::exchange(rendererMatsDic, {}); }

}  // namespace QelEngine::WebGL
