// Loads the sky of an engine scene, which has a dome of its own.
#pragma once

#include "render/BackgroundDome.h"
#include "scene/TwoPhaseLoader.h"

namespace QelEngine::WebGL {

class SceneSkybox final : public TwoPhaseLoader {
public:
    struct Data {
        engine::Ref<BackgroundDome> backgroundDome;
        int32_t meshGuidStrId = 0, textureGuidStrId = 0, textureGuidStrIdLod = 0;
    };

    SceneSkybox() : TwoPhaseLoader("SceneSkybox", "LoadSkyboxAsset") {}

    void Initialize(const Data& skyboxData);
    bool IsInitialized() const { return isInitialized; }
    void LoadSkyboxAsset(const std::string& bundleName, bool isUseLod, Callback loadCompleteCallback);
    void UpdateLoadSkyAssets() { Update(); }
    void OnDestroy();

private:
    void Apply() override;

    bool isInitialized = false;
    engine::Ref<BackgroundDome> backgroundDome;
};

}  // namespace QelEngine::WebGL
