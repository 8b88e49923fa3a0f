// The light from all sides and the distance fog of a streamed scene.
#pragma once

#include "scene/RSceneData.h"

namespace QelEngine::WebGL {

class RSceneEnvironment {
public:
    void Initialize(RSceneDatas::Data sceneData);
    void Release() {}  // they last until the next scene brings its own
};

}  // namespace QelEngine::WebGL
