// A textured dome that takes the place of the engine's sky.
#pragma once

#include "engine/Component.h"
#include "render/Features.h"

namespace QelEngine {

class BackgroundDome final : public engine::Component, public ISkybox {
    TYPED(BackgroundDome, engine::Component, "QelEngine.BackgroundDome")

    void Fields(engine::FieldVisitor& v) override;
    // Keeps the texture the dome started with, since ChangeTexture overwrites the other field.
    void Awake() override { showTexture = texture; }
    void OnEnable() override;
    void OnDisable() override;

    bool Draw(PipelineContext& context) override;
    void ChangeMesh(const engine::Ref<engine::Mesh>& value);
    void ChangeTexture(const engine::Ref<engine::Texture>& value);
    // Creates the material on first use; the result is null while there is neither a material nor
    // a Shader.
    engine::Ref<engine::Material> GetMaterial();
    // Returns false when there is no material to write to.
    bool UpdateMaterial();
    void ChangeSceneAtmosphere(engine::Color fogColor, float fogStart, float fogEnd, bool isChangeSky);
    void RecoverSceneAtmosphere();

    engine::Ref<engine::SceneObject> SkyDome;  // has the mesh while no other was given
    engine::Ref<engine::Shader> Shader;
    engine::Ref<engine::Texture> texture, preTexture;
    // Scale in x and y, offset in z and w; 1, 1, 0, 0 shows the texture unchanged.
    engine::Vector4 MainTexST{1, 1, 0, 0};
    int32_t DrawLayer = 0;

private:
    void TryInitMesh();

    engine::Ref<engine::Texture> showTexture, curTexture;
    // Stays set when the dome is disabled, unlike the material.
    engine::Ref<engine::Mesh> mesh;
    engine::Ref<engine::Material> material;  // its own
};

}  // namespace QelEngine
