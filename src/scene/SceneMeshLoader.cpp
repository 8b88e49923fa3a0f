/*
 * Empties the mesh filters of a stored scene and passes them with their ids and size types to the
 * streamer, which loads the meshes. InitializeMeshRenderers checks the lists, builds the items and
 * starts loading in one call; OnDestroy releases and makes a new start possible.
 */
#include "scene/SceneMeshLoader.h"

#include "base/Format.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

// Empty when the lists match.
static std::string Mismatch(const std::string& directory, size_t filterCount, size_t sizeTypeCount,
                            size_t idCount) {
    // No ids at all is reported first, as a scene prepared without mesh loading, rather than as a
    // difference in length.
    if (idCount == 0)
        return base::Format("[SceneMeshLoader] InitializeMeshLoad 失败，请开启meshLoad功能, {0}", directory);
    if (sizeTypeCount != idCount)
        return base::Format(
            "[SceneMeshLoader] InitializeMeshLoad 失败，meshIds和meshSizeTypes长度不一致 {0} {1} {2}",
            directory, idCount, sizeTypeCount);
    if (filterCount != idCount)
        return base::Format(
            "[SceneMeshLoader] InitializeMeshLoad Error!数量不一致，需要重新生成, {0} {1}, {2}", directory,
            filterCount, idCount);
    return {};
}

bool SceneMeshLoader::InitializeMeshRenderers(const std::vector<engine::Ref<engine::MeshFilter>>& meshFilters,
                                              const std::vector<int32_t>& meshSizeTypes,
                                              const std::vector<int32_t>& meshIds,
                                              const std::string& directory,
                                              LoadComplete highPriorityMeshLoadComplete) {
    // The flag is set before the check, so a call with lists that don't match also uses up the one
    // attempt until OnDestroy.
    if (std::exchange(isInitialized, true)) return false;
    const std::string error = Mismatch(directory, meshFilters.size(), meshSizeTypes.size(), meshIds.size());
    if (!error.empty()) {
        engine::LogError(error);
        return false;
    }
    std::vector<MeshRendererItem> items;
    for (size_t i = 0; i < meshFilters.size(); ++i) {
        const auto& meshFilter = meshFilters[i];
        if (!meshFilter) continue;
        // The filter is emptied even if it has no renderer, but then no mesh is loaded for it. The
        // collider is optional and may be null in the item. Skipped filters don't shift the lists,
        // as all are read at index i.
        meshFilter->SetSharedMesh(nullptr);
        if (const auto renderer = meshFilter->Get<engine::MeshRenderer>())
            items.push_back({renderer, meshFilter, meshFilter->Get<engine::MeshCollider>(), meshSizeTypes[i],
                             meshIds[i]});
    }
    Initialize(directory, std::move(items));
    StartLoadMesh(std::move(highPriorityMeshLoadComplete));
    return true;
}

void SceneMeshLoader::OnDestroy() {
    isInitialized = false;
    Release();
}

}  // namespace QelEngine::WebGL
