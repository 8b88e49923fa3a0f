// The materials of a scene slot, with their textures.
#pragma once

#include <set>

#include "scene/MaterialStreamer.h"
#include "scene/RSceneNodeTree.h"

namespace QelEngine::WebGL {

class RSceneMaterials : public MaterialStreamer {
public:
    RSceneMaterials() : MaterialStreamer("RSceneMaterials") {}

    void Initialize(const RSceneDatas::Data& sceneData, const RSceneNodeTree& nodeTree);
    void StartLoadMaterial(bool isUseLod, LoadComplete loadCompleteCallback);
    void Release();

private:
    class RSceneMaterialAttach;

    RSceneDatas::Data sceneData;
    std::set<int32_t> sharedMaterialIds;  // one reference each, beside those of the tree
};

}  // namespace QelEngine::WebGL
