// The light from all sides and the distance fog of a streamed scene.
#pragma once

#include "scene/RSceneData.h"

namespace QelEngine::WebGL {

class RSceneEnvironment {
public:
    void Initialize(RSceneDatas::Data sceneData);
};

}  // namespace QelEngine::WebGL
