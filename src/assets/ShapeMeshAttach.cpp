/*
 * Switches off the shape of each listed particle system, then polls the mesh pool until the mesh
 * is there and switches the shape on with it. This is done only when running from asset bundles;
 * otherwise the list of slots stays empty and the other methods have nothing to go through.
 */
#include "assets/ShapeMeshAttach.h"

#include <utility>

#include "core/SystemInfos.h"
#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

void ShapeMeshAttach::ShapeMeshItem::Fields(engine::FieldVisitor& v) {
    v("particleSystem", particleSystem);
    v("guidStrId", guidStrId);
}

void ShapeMeshAttach::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("meshs", meshs);
}

void ShapeMeshAttach::OnEnable() {
    TryInitialize();
    TryGetMesh();
}

void ShapeMeshAttach::OnDisable() {
    for (MeshLoadedItem& item : loadedMeshAssets) item.mesh.GiveBack();
}

void ShapeMeshAttach::TryInitialize() {
    // Marked as done in either case, so enabling the component again doesn't add the slots twice.
    if (std::exchange(isInitialized, true) || !SystemInfos::s_isAssetBundle) return;
    for (const ShapeMeshItem& item : meshs) {
        if (!item.particleSystem) continue;
        item.particleSystem->shape = {.enabled = false, .mesh = nullptr};
        loadedMeshAssets.push_back({item.particleSystem, PoolSlot<MeshPools>(item.guidStrId)});
    }
}

void ShapeMeshAttach::TryGetMesh() {
    for (auto& [particleSystem, slot] : loadedMeshAssets)
        if (!slot.IsLoaded() && slot.Poll(loadPriority) && particleSystem)
            particleSystem->shape = {.enabled = true, .mesh = slot.Get()};
}

void ShapeMeshAttach::SetLoadPriority(LoadPriority value) {
    // The new value is kept for later polls even if it is lower, but slots hear only of a rise.
    if (std::exchange(loadPriority, value) >= value) return;
    for (const MeshLoadedItem& item : loadedMeshAssets) item.mesh.TryChangePriority(value);
}

}  // namespace QelEngine::WebGL
