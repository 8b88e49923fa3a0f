// The fog in a streamed scene's valleys, for the main camera alone.
#pragma once

#include <memory>

#include "scene/RSceneData.h"

namespace QelEngine::WebGL {

class RSceneHeightFog {
public:
    void Initialize(RSceneDatas::Data sceneData);
    void Release();

private:
    class Feature;
    std::shared_ptr<Feature> feature;  // null for a scene without
};

}  // namespace QelEngine::WebGL
