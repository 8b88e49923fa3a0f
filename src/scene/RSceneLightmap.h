// The baked light of a streamed scene, which takes the place of the one before.
#pragma once

#include "scene/RSceneData.h"
#include "scene/TwoPhaseLoader.h"

namespace QelEngine::WebGL {

class RSceneLightmap final : public TwoPhaseLoader {
public:
    RSceneLightmap() : TwoPhaseLoader("SceneLightmap", "LoadLightmaps") {}

    void Initialize(RSceneDatas::Data sceneData);
    void LoadLightmaps(bool isUseLod, Callback loadCompleteCallback);

private:
    void Apply() override;

    std::string sceneName;
};

}  // namespace QelEngine::WebGL
