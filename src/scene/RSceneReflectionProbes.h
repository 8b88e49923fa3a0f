// What shiny things in a streamed scene reflect.
#pragma once

#include "assets/ReflectionProbeTextures.h"
#include "scene/RSceneNodeTree.h"

namespace QelEngine::WebGL {

class RSceneReflectionProbes {
public:
    void Initialize(RSceneDatas::Data sceneData, const RSceneNodeTree& nodeTree);
    void Update() { textures.Update(); }
    void Release() { textures.Release(); }

private:
    ReflectionProbeTextures textures;
};

}  // namespace QelEngine::WebGL
