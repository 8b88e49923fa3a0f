/*
 * Puts separately loaded lightmap textures into an environment's lightmap slots. Initialize
 * registers the texture ids and remembers the environment, and LoadLightmaps works only after
 * that; otherwise it answers false at once. Apply writes the textures that are there into the
 * slots of the same index. OnDestroy closes the gate again before it releases.
 */
#include "scene/SceneLightmap.h"

#include "base/Format.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/Graphics.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

void SceneLightmap::Initialize(const std::vector<int32_t>& guidStrIds,
                               const std::vector<int32_t>& guidStrIdsLod,
                               const engine::Ref<engine::SceneEnvironment>& itsEnvironment) {
    if (!SystemInfos::s_isAssetBundle) return;
    if (guidStrIds.size() > 1) engine::LogError("[SceneLightmap] 通知道美术处理成了一张光照贴图");
    isInitialized = true;
    environment = itsEnvironment;
    AddTextures(guidStrIds, guidStrIdsLod);
}

void SceneLightmap::LoadLightmaps(const std::string& bundleName, bool isUseLod,
                                  Callback loadCompleteCallback) {
    if (isInitialized) {
        engineSceneBundleName = bundleName;
        Load(bundleName, isUseLod, std::move(loadCompleteCallback));
    } else if (loadCompleteCallback) {
        loadCompleteCallback(false);
    }
}

void SceneLightmap::Apply() {
    auto& lightmaps = (environment ? environment->Live() : engine::Current().graphics->environment).lightmaps;
    // A place without a texture keeps the light it has. Slots are never added: with two slots, a
    // texture at index 2 is only logged, while those at 0 and 1 are still set.
    for (size_t i = 0; i < GetTextureCount(); ++i) {
        if (!GetTexture(i)) continue;
        if (i < lightmaps.size())
            lightmaps[i].color = GetTexture(i);
        else
            engine::LogError(
                base::Format("[SceneLightmap] ApplyLightmaps失败，请重新提取场景光照贴图数据, {0}",
                             engineSceneBundleName));
    }
}

void SceneLightmap::OnDestroy() {
    isInitialized = false;
    Release();
}

}  // namespace QelEngine::WebGL
