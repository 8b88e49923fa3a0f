/*
 * Polls one pool slot for each entry of meshs and hands each mesh to its renderer once, when it
 * arrives. loadedMeshAssets runs parallel to meshs by index and is filled by TryGetMesh, which
 * OnEnable, Update and TryDynamicEnable call. A slot keeps the name it was made with, so a change
 * of level or of ids drops all slots, and the next TryGetMesh makes them anew.
 */
#include "assets/MeshAttach.h"

#include <algorithm>
#include <tuple>

#include "base/Format.h"
#include "core/SystemInfos.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "engine/MeshCollider.h"
#include "engine/Particles.h"

namespace QelEngine::WebGL {

static constexpr int32_t LevelCount = 3;

void MeshAttach::MeshItem::Fields(engine::FieldVisitor& v) {
    v("renderer", renderer);
    v("guidStrId", guidStrId);
    v("guidStrIdLod1", guidStrIdLod1);
    v("guidStrIdLod2", guidStrIdLod2);
}

void MeshAttach::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("meshs", meshs);
    v("lodEnableMethod", lodEnableMethod);
    v("memoryTag", memoryTag);
}

void MeshAttach::OnEnable() {
    isInitialized = true;
    if (lodEnableMethod != LodEnableMethod::DynamicEnable) TryGetMesh();
}

void MeshAttach::Update() {
    // After a disable, which gives everything back, this loads the last level again without
    // another TryDynamicEnable.
    if (lodEnableMethod != LodEnableMethod::DynamicEnable || isHadDynamicEnable) TryGetMesh();
}

// ---- meshes -------------------------------------------------------------------------------------

int32_t MeshAttach::GuidOf(const MeshItem& item) const {
    // A missing level falls back to a finer one: at dynamic level 2 with ids 5, 7 and 0, the
    // result is 7. AutoEnableLevel2 doesn't try the 7 and takes 5, as the dynamic level is 0
    // there.
    if (item.guidStrIdLod2 > 0 &&
        (dynamicUseLodLevel == 2 || lodEnableMethod == LodEnableMethod::AutoEnableLevel2))
        return item.guidStrIdLod2;
    if (item.guidStrIdLod1 > 0 &&
        (dynamicUseLodLevel >= 1 || lodEnableMethod == LodEnableMethod::AutoEnableLevel1))
        return item.guidStrIdLod1;
    return item.guidStrId;
}

bool MeshAttach::IsMeshNeeded(const MeshItem& item) const {
    return item.renderer && dynamicUseLodLevel < LevelCount;
}

void MeshAttach::TryGetMesh() {
    if (!SystemInfos::s_isAssetBundle) return;
    for (size_t i = loadedMeshAssets.size(); i < meshs.size(); ++i)
        loadedMeshAssets.push_back(
            {IsMeshNeeded(meshs[i]) ? PoolSlot<MeshPools>(GuidOf(meshs[i])) : PoolSlot<MeshPools>()});
    for (size_t i = 0; i < meshs.size(); ++i) {
        auto& [mesh, isReady] = loadedMeshAssets[i];
        if (isReady) continue;
        // When none is needed, the entry is ready at once with the null mesh of its nameless slot.
        // From level 3 on, this takes the mesh away from the renderer.
        isReady = mesh.Poll(loadPriority, memoryTag) || !IsMeshNeeded(meshs[i]);
        if (isReady) ApplyMesh(meshs[i].renderer, mesh.Get());
    }
}

// The slots give back what they hold and cancel what is still loading as they are destroyed. The
// renderers aren't touched.
void MeshAttach::TryReleaseMesh() { loadedMeshAssets.clear(); }

void MeshAttach::ApplyMesh(const engine::Ref<engine::Renderer>& renderer,
                           const engine::Ref<engine::Mesh>& mesh) const {
    if (!renderer) return;
    if (auto skinned = engine::Cast<engine::SkinnedMeshRenderer>(renderer)) {
        skinned->SetSharedMesh(mesh);
    } else if (engine::Cast<engine::MeshRenderer>(renderer)) {
        // The mesh belongs to the filter beside the renderer; a collider there gets the same one,
        // so that it matches what is seen.
        if (auto filter = renderer->Get<engine::MeshFilter>()) filter->SetSharedMesh(mesh);
        if (auto collider = renderer->Get<engine::MeshCollider>()) collider->sharedMesh = mesh;
    } else if (auto particles = engine::Cast<engine::ParticleRenderer>(renderer)) {
        particles->mesh = mesh;
    } else {
        // The entry already counts as ready, so this is logged once for each load, not in every
        // frame.
        engine::LogError(
            base::Format("[MeshAttach] TryGetMesh, 不支持的Renderer类似应该在脚本生成时剔除, {0}, {1}",
                         Name(), renderer->Name()));
    }
}

// The sizes are compared because all_of is true for an empty list, which is what a release leaves
// behind. Without any meshs it is true once initialized.
bool MeshAttach::IsCanRendering() const {
    return isInitialized && loadedMeshAssets.size() == meshs.size() &&
           std::all_of(loadedMeshAssets.begin(), loadedMeshAssets.end(),
                       [](const MeshLoadedItem& item) { return item.isReady; });
}

// Also true when everything is loaded, so IsCanRendering has to tell the two apart. It can turn
// false again, as lost meshes are still polled.
bool MeshAttach::IsGivenUp() const {
    return isInitialized && loadedMeshAssets.size() == meshs.size() &&
           std::all_of(loadedMeshAssets.begin(), loadedMeshAssets.end(),
                       [](const MeshLoadedItem& item) { return item.isReady || item.mesh.IsLost(); });
}

// ---- owners -------------------------------------------------------------------------------------

void MeshAttach::TryDynamicEnable(int32_t lodLevel) {
    if (lodEnableMethod != LodEnableMethod::DynamicEnable) return;
    // Going from 0 to 2 needs new slots; the same level again keeps the loaded meshes and only
    // polls on.
    if (lodLevel != dynamicUseLodLevel) TryReleaseMesh();
    dynamicUseLodLevel = lodLevel;
    isInitialized = isHadDynamicEnable = true;
    TryGetMesh();
}

void MeshAttach::ForgetLodLevel() {
    if (std::exchange(dynamicUseLodLevel, 0) != 0) TryReleaseMesh();
}

// The pointer leads into meshs and holds only until that list changes. Of several entries with
// this renderer, the first is returned.
const MeshAttach::MeshItem* MeshAttach::GetMeshItem(const engine::Ref<engine::Renderer>& renderer) const {
    auto found = std::find_if(meshs.begin(), meshs.end(),
                              [&](const MeshItem& item) { return item.renderer == renderer; });
    return found == meshs.end() ? nullptr : &*found;
}

void MeshAttach::ChangeRendererUseMeshData(const engine::Ref<engine::Renderer>& renderer, int32_t guidStrId,
                                           int32_t guidStrIdLod1, int32_t guidStrIdLod2) {
    const std::tuple wanted(guidStrId, guidStrIdLod1, guidStrIdLod2);
    bool isChanged = false;
    for (MeshItem& item : meshs) {
        const auto ids = std::tie(item.guidStrId, item.guidStrIdLod1, item.guidStrIdLod2);
        if (item.renderer != renderer || ids == wanted) continue;
        std::tie(item.guidStrId, item.guidStrIdLod1, item.guidStrIdLod2) = wanted;
        isChanged = true;
    }
    if (!isChanged) return;
    // Drops the slots of unchanged entries, too; they are asked for again along with the others.
    TryReleaseMesh();
    if (isInitialized) TryGetMesh();
}

void MeshAttach::SetLoadPriority(LoadPriority value) {
    // Only a raise reaches loads under way. A lower value counts from the next poll on.
    if (std::exchange(loadPriority, value) >= value) return;
    for (const MeshLoadedItem& item : loadedMeshAssets) item.mesh.TryChangePriority(value);
}

void MeshAttach::GetAttachABNames(std::set<std::string>& attachAbNameSet) const {
    std::string abName, assetName;
    for (const MeshItem& item : meshs)
        if (WebGLDatabase::GuidToPath(item.guidStrId, abName, assetName)) attachAbNameSet.insert(abName);
}

}  // namespace QelEngine::WebGL
