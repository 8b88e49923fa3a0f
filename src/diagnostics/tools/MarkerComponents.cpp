/*
 * Gives the scene components their stored fields and a few lookups. SceneDetails reports by file
 * name whether its scene is open, and TerrainLayerObjectProxy finds an object by the path noted on
 * it.
 */
#include "diagnostics/tools/MarkerComponents.h"

#include <filesystem>

#include "base/Format.h"
#include "engine/Engine.h"
#include "engine/Resources.h"

void DrawColorBoxColider::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("layer", layer);
    v("Color", Color);
}
// Removes only the component; the object it sits on stays.
void DrawColorBoxColider::Awake() { engine::Destroy(this); }

void SceneDetails::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("detailScene", detailScene);
}
void SceneDetails::LoadScene(const Kestrel::AssetID& asset) {
    if (!asset.IsEmpty()) IsLoaded(asset);
}
bool SceneDetails::IsLoaded(const Kestrel::AssetID& asset) {
    // The scenes are asked by bare name: "Maps/Cave.scene" becomes "Cave".
    const std::string name = std::filesystem::path(asset.assetName).stem().string();
    const bool isOpen = engine::Current().resources->scenes.IsOpen(name);
    engine::LogInfo(base::Format("{0}, {1}", isOpen, isOpen));  // known, and loaded: here the same
    return isOpen;
}

namespace QelEngine::Terrain {

void TerrainDebugDraw::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("drawRadius", drawRadius);
}

void TerrainLayerObjectProxy::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("orignalLayerPath", orignalLayerPath);
}
// Walks each root in turn and takes the first proxy whose path matches exactly; gives null if
// there is none.
engine::Ref<engine::SceneObject> TerrainLayerObjectProxy::SearchLayerObject(const std::string& layerPath) {
    for (const auto& root : engine::Current().Roots())
        for (const auto& proxy : root->GetInChildren<TerrainLayerObjectProxy>())
            if (proxy->orignalLayerPath == layerPath) return &proxy->Owner();
    return nullptr;
}

}  // namespace QelEngine::Terrain
