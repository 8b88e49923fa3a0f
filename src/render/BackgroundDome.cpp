/*
 * Draws a textured mesh as the sky while the component is enabled. Enabling it registers the dome
 * with Features, finds a mesh and makes the material; disabling it undoes the registration and
 * destroys the material. Draw uses what is there and creates nothing, so the material has to exist
 * beforehand, through OnEnable or GetMaterial.
 */
#include "render/BackgroundDome.h"

#include "engine/CommandBuffer.h"
#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

namespace QelEngine {

void BackgroundDome::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("SkyDome", SkyDome);
    v("Shader", Shader);
    v("texture", texture);
    v("preTexture", preTexture);
    v("MainTexST", MainTexST);
    v("DrawLayer", DrawLayer);
}

void BackgroundDome::OnEnable() {
    Features::Instance().SetOverrideSkybox(this);
    TryInitMesh();
    if (GetMaterial()) UpdateMaterial();  // one made earlier may show an old texture
}
void BackgroundDome::OnDisable() {
    Features::Instance().WithdrawOverrideSkybox(this);
    // The field is null before the material is destroyed, so GetMaterial makes a new one when the
    // dome is enabled again.
    engine::DestroyImmediate(std::exchange(material, nullptr));
}

bool BackgroundDome::Draw(PipelineContext&) {
    // False means nothing was drawn.
    if (!material || !mesh || !texture) return false;
    engine::Commands commands("DrawSkybox");
    commands->DrawMesh(mesh, {}, material);
    return true;
}

void BackgroundDome::ChangeMesh(const engine::Ref<engine::Mesh>& value) {
    mesh = value;
    if (mesh) mesh->SetBounds({{}, {1e9f, 1e9f, 1e9f}});  // never out of view
}
void BackgroundDome::TryInitMesh() {
    // A mesh given through ChangeMesh wins over the one on SkyDome.
    if (mesh || !SkyDome) return;
    if (auto filter = SkyDome->Get<engine::MeshFilter>(); filter && filter->SharedMesh())
        ChangeMesh(filter->SharedMesh());
}
void BackgroundDome::ChangeTexture(const engine::Ref<engine::Texture>& value) {
    texture = value;
    // Without a material this does nothing; the texture is then picked up when GetMaterial creates
    // one.
    UpdateMaterial();
}

engine::Ref<engine::Material> BackgroundDome::GetMaterial() {
    if (!material && Shader) {
        material = engine::Material::Create(Shader);
        UpdateMaterial();
    }
    return material;
}
bool BackgroundDome::UpdateMaterial() {
    if (!material) return false;
    // Copies are set here, so a change to texture or MainTexST shows after the next call.
    material->textures["_MainTex"] = texture;
    material->vectors["_MainTex_ST"] = MainTexST;
    return true;
}

void BackgroundDome::ChangeSceneAtmosphere(engine::Color, float, float, bool isChangeSky) {
    if (preTexture && isChangeSky) curTexture = preTexture;
}
void BackgroundDome::RecoverSceneAtmosphere() {
    if (curTexture) curTexture = showTexture;
}

}  // namespace QelEngine
