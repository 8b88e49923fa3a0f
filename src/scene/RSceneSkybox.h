// Loads the sky of a streamed scene.
#pragma once

#include <memory>

#include "scene/RBackgroundDome.h"
#include "scene/RSceneData.h"
#include "scene/TwoPhaseLoader.h"

namespace QelEngine::WebGL {

class RSceneSkybox final : public TwoPhaseLoader {
public:
    RSceneSkybox() : TwoPhaseLoader("SceneSkybox", "LoadSkyboxAsset") {}

    void Initialize(RSceneDatas::Data sceneData);
    void LoadSkyboxAsset(bool isUseLod, Callback loadCompleteCallback);
    void Release();

private:
    void Apply() override;
    void OnLoadFail(const std::string& abName, const std::string& assetName) override;

    // Kept from Initialize for the load call and the error texts.
    std::string sceneName;
    // Shared, because Features is handed the same pointer as the override. It outlives Release, so
    // a later Initialize can fill it again.
    std::shared_ptr<RBackgroundDome> backgroundDome = std::make_shared<RBackgroundDome>();
};

}  // namespace QelEngine::WebGL
