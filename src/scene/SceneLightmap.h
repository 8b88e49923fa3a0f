// The baked light of an engine scene, which replaces what the scene itself came with.
#pragma once

#include "engine/SceneEnvironment.h"
#include "scene/TwoPhaseLoader.h"

namespace QelEngine::WebGL {

class SceneLightmap final : public TwoPhaseLoader {
public:
    SceneLightmap() : TwoPhaseLoader("SceneLightmap", "LoadLightmaps") {}

    // The place of an id is its lightmap's index in the scene's environment, or in that of all where the
    // scene has none.
    void Initialize(const std::vector<int32_t>& guidStrIds, const std::vector<int32_t>& guidStrIdsLod,
                    const engine::Ref<engine::SceneEnvironment>& itsEnvironment = nullptr);
    bool IsInitialized() const { return isInitialized; }
    void LoadLightmaps(const std::string& bundleName, bool isUseLod, Callback loadCompleteCallback);
    void UpdateLoadLightmaps() { Update(); }
    void OnDestroy();

private:
    void Apply() override;

    bool isInitialized = false;
    engine::Ref<engine::SceneEnvironment> environment;
    std::string engineSceneBundleName;
};

}  // namespace QelEngine::WebGL
