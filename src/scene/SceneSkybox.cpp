/*
 * Fills the two-phase loader with one texture and one mesh, and hands the dome whatever has
 * arrived.
 */
#include "scene/SceneSkybox.h"

#include "core/SystemInfos.h"

namespace QelEngine::WebGL {

void SceneSkybox::Initialize(const Data& skyboxData) {
    if (!SystemInfos::s_isAssetBundle || !skyboxData.backgroundDome) return;
    isInitialized = true;
    backgroundDome = skyboxData.backgroundDome;
    // Just one texture, so Apply can rely on index 0.
    AddTextures({skyboxData.textureGuidStrId}, {skyboxData.textureGuidStrIdLod});
    mesh = Slot<MeshPools>(skyboxData.meshGuidStrId);
}

void SceneSkybox::LoadSkyboxAsset(const std::string& bundleName, bool isUseLod,
                                  Callback loadCompleteCallback) {
    if (isInitialized)
        Load(bundleName, isUseLod, std::move(loadCompleteCallback));
    else if (loadCompleteCallback)
        loadCompleteCallback(false);
}

void SceneSkybox::Apply() {
    if (!backgroundDome) return;
    // Each is tested by itself, as a phase may end with either missing; the dome then keeps what
    // it has.
    if (mesh.Get()) backgroundDome->ChangeMesh(mesh.Get());
    if (GetTexture(0)) backgroundDome->ChangeTexture(GetTexture(0));
}

void SceneSkybox::OnDestroy() {
    isInitialized = false;
    Release();
}

}  // namespace QelEngine::WebGL
