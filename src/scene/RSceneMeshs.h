// The meshes of a scene slot.
#pragma once

#include "scene/MeshStreamer.h"
#include "scene/RSceneNodeTree.h"

namespace QelEngine::WebGL {

class RSceneMeshs : public MeshStreamer {
public:
    void Initialize(const RSceneDatas::Data& sceneData, const RSceneNodeTree& nodeTree);
};

}  // namespace QelEngine::WebGL
