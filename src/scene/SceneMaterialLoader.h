// The materials of a ready-made scene, whose objects are stored without them.
#pragma once

#include "scene/MaterialStreamer.h"

namespace QelEngine::WebGL {

class SceneMaterialLoader : public MaterialStreamer {
public:
    SceneMaterialLoader() : MaterialStreamer("SceneMaterialLoader") {}

    // The lists run side by side; `materialAttach` holds the textures. False when something is missing.
    bool InitializeMeshRenderers(const std::vector<engine::Ref<engine::MeshFilter>>& meshFilters,
                                 const std::vector<int32_t>& materialIds, const std::string& bundleName,
                                 const engine::Ref<MaterialAttach>& materialAttach);
    void StartLoadMaterial(const std::string& bundleName, bool isUseLod, LoadComplete loadCompleteCallback);
    void OnDestroy();

private:
    class ComponentAttach;

    bool isInitialized = false;
    std::vector<int32_t> sharedMaterialIds;  // one for each reference taken
};

}  // namespace QelEngine::WebGL
