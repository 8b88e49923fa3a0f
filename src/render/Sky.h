// A sky of a colour gradient with sun, moon and stars, as the scene's skybox material.
#pragma once

#include "engine/Component.h"
#include "engine/Gradient.h"
#include "engine/Material.h"

namespace QelEngine {

class Sky final : public engine::Component {
    TYPED(Sky, engine::Component, "QelEngine.Sky")

    enum class EnumTextureSize : int32_t {
        Size32 = 32,
        Size64 = 64,
        Size128 = 128,
        Size256 = 256,
        Size512 = 512,
        Size1024 = 1024
    };

    Sky();
    void Fields(engine::FieldVisitor& v) override;
    void Update() override;
    void OnDisable() override;

    void SetGradient(const engine::Gradient& gradient);
    // From one gradient to another; the caller moves the factor from 0 to 1.
    void StartBlending(const engine::Gradient* gradient);
    void UpdateBlending(float factor);
    void StopBlending();

    engine::Ref<engine::Shader> SkyboxShader;
    engine::Gradient SkyGradient;  // from the bottom up
    EnumTextureSize TextureSize = EnumTextureSize::Size32;
    engine::Color SunColor{0.51f, 0.32f, 0.03f, 1};  // black: no sun
    float SunOffset = 0;
    engine::Ref<engine::Texture> MoonTex;
    float MoonRotX = 45, MoonRotY = 0;
    float MoonSize = 0.8f, MoonAlpha = 0;
    engine::Ref<engine::Texture> SpaceTex;
    float SpaceRotX = 0, SpaceRotY = 0, SpaceRotZ = 0;
    float SpaceAlpha = 0;
    float Stretch = 16, Exposure = 1;

private:
    struct Baked {
        engine::Ref<engine::Texture> texture;
        bool isDirty = true;
    };
    bool initMaterial();
    void updateMaterial();
    void Bake(Baked& baked, const engine::Gradient& gradient);
    void Switch(const char* on, const char* off, bool isOn);
    void UpdateMoon();
    void UpdateSpace();

    bool isBlending = false;
    float _blendFactor = 0;
    engine::Gradient _blendGradient;
    engine::Ref<engine::Material> _material;
    Baked _tex0, _tex1;
};

}  // namespace QelEngine
