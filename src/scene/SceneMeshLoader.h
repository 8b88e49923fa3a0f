// The meshes of a ready-made scene, whose objects are stored without them.
#pragma once

#include "scene/MeshStreamer.h"

namespace QelEngine::WebGL {

class SceneMeshLoader : public MeshStreamer {
public:
    // The lists run side by side. False, and the callback is forgotten, when they don't match.
    bool InitializeMeshRenderers(const std::vector<engine::Ref<engine::MeshFilter>>& meshFilters,
                                 const std::vector<int32_t>& meshSizeTypes,
                                 const std::vector<int32_t>& meshIds, const std::string& directory,
                                 LoadComplete highPriorityMeshLoadComplete);
    void OnDestroy();

private:
    bool isInitialized = false;
};

}  // namespace QelEngine::WebGL
