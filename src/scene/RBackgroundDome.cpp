/*
 * Draws a sky mesh with a private copy of a shared material, which receives the scene's texture
 * scale and offset. Mesh and texture arrive separately and in either order; until both are there
 * along with the material, Draw returns false and issues no command.
 */
#include "scene/RBackgroundDome.h"

#include <utility>

#include "assets/AssetLoadPools.h"

namespace QelEngine::WebGL {

void RBackgroundDome::Initialize(const RSceneData& sceneData) {
    mainTextureST = sceneData.Float4(sceneData.skyboxMainTextureSTId);
    CreateMaterial();
}

void RBackgroundDome::CreateMaterial() {
    const auto shared = engine::Cast<engine::Material>(
        AssetLoadPools::TryGetAsset("misc/material", "skybox.mat", engine::Material::Info));
    if (!shared) return;
    material = engine::CreateAsset<engine::Material>(shared->Name());
    material->CopyFrom(*shared);
    material->keep = true;
    material->vectors["_MainTex_ST"] = mainTextureST;
    // The shared material is given back after its name and contents have been copied, as nothing
    // here uses it later.
    for (int references = 2; references > 0; --references) AssetLoadPools::ReleaseInObj(shared);
}

void RBackgroundDome::Release() {
    engine::DestroyImmediate(std::exchange(material, nullptr));
    mesh = nullptr;
    texture = nullptr;
}

void RBackgroundDome::ChangeMesh(const engine::Ref<engine::Mesh>& value) {
    mesh = value;
    if (mesh) mesh->SetBounds({{}, {1e9f, 1e9f, 1e9f}});  // never out of view
}
void RBackgroundDome::ChangeTexture(const engine::Ref<engine::Texture>& value) {
    texture = value;
    // The new material starts without this dome's texture, so creation has to precede the
    // assignment below.
    if (!material) CreateMaterial();  // its archive may have been missing
    if (material) material->textures["_MainTex"] = texture;
}

bool RBackgroundDome::Draw(PipelineContext&) {
    if (!material || !mesh || !texture) return false;
    engine::Commands commands("DrawSkybox");
    commands->DrawMesh(mesh, {}, material);
    return true;
}

}  // namespace QelEngine::WebGL
