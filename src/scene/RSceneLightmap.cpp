/*
 * Loads a scene's lightmaps through TwoPhaseLoader and puts them into the main environment.
 * Initialize has to come first, as it sets the name and the textures that LoadLightmaps works
 * with.
 */
#include "scene/RSceneLightmap.h"

#include "engine/Log.h"
#include "engine/SceneEnvironment.h"

namespace QelEngine::WebGL {

void RSceneLightmap::Initialize(RSceneDatas::Data sceneData) {
    sceneName = sceneData->sceneName;
    if (sceneData->lightmapGuidStrIds.size() > 1)
        engine::LogError("[SceneLightmap] 通知道美术处理成了一张光照贴图");
    AddTextures(sceneData->lightmapGuidStrIds, sceneData->lightmapGuidStrIdsLod);
}

void RSceneLightmap::LoadLightmaps(bool isUseLod, Callback loadCompleteCallback) {
    const bool isWithoutByIntent = sceneName == "k2_ts_xuanjue02_main";
    // Just the small phase of this one scene is skipped; its full phase still loads.
    if (isUseLod && isWithoutByIntent && !HasLod()) return Skip(true, loadCompleteCallback);
    Load(sceneName, isUseLod, std::move(loadCompleteCallback));
}

void RSceneLightmap::Apply() {
    std::vector<engine::Lightmap> lightmaps(GetTextureCount());
    for (size_t i = 0; i < lightmaps.size(); ++i) lightmaps[i].color = GetTexture(i);
    // The whole list is replaced, so a shorter one leaves no lightmap of the former scene behind.
    engine::SceneEnvironment::Main().lightmaps = std::move(lightmaps);
}

}  // namespace QelEngine::WebGL
