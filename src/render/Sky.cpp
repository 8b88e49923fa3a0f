/*
 * Feeds a gradient skybox material from the component's fields. Each Update makes sure the
 * material exists, sets it as the environment's skybox and copies the values; gradients are baked
 * into one-pixel-wide textures when marked dirty or when the height changes. A blend adds a second
 * gradient and texture, from StartBlending through UpdateBlending to StopBlending, which makes the
 * second gradient the main one.
 */
#include "render/Sky.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"

namespace QelEngine {

Sky::Sky() {
    SkyGradient.colorKeys = {{{0.94f, 0.97f, 0.83f, 1}, 0}, {{0.35f, 0.45f, 0.62f, 1}, 1}};
    SkyGradient.alphaKeys = {{1, 0}, {1, 1}};
}

void Sky::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("SkyboxShader", SkyboxShader);
    v("SkyGradient", SkyGradient);
    v("TextureSize", TextureSize);
    v("SunColor", SunColor);
    v("SunOffset", SunOffset);
    v("MoonTex", MoonTex);
    v("MoonRotX", MoonRotX);
    v("MoonRotY", MoonRotY);
    v("MoonSize", MoonSize);
    v("MoonAlpha", MoonAlpha);
    v("SpaceTex", SpaceTex);
    v("SpaceRotX", SpaceRotX);
    v("SpaceRotY", SpaceRotY);
    v("SpaceRotZ", SpaceRotZ);
    v("SpaceAlpha", SpaceAlpha);
    v("Stretch", Stretch);
    v("Exposure", Exposure);
}

// ---- the gradient -------------------------------------------------------------------------------

void Sky::SetGradient(const engine::Gradient& gradient) {
    SkyGradient = gradient;
    // Bake skips a clean texture, so a gradient written straight into SkyGradient does not show
    // until something marks it dirty.
    _tex0.isDirty = true;
}
void Sky::StartBlending(const engine::Gradient* gradient) {
    if (!gradient) return engine::LogWarning("【渐变天空盒】Gradient为null");
    isBlending = true;
    // A copy, so the caller's gradient may go away during the blend.
    _blendGradient = *gradient;
    _blendFactor = 0;
    _tex1.isDirty = true;
}
void Sky::UpdateBlending(float factor) {
    if (!isBlending) return engine::LogWarning("【渐变天空盒】没有在blending状态");
    _blendFactor = factor;
}
void Sky::StopBlending() {
    if (!isBlending) return engine::LogWarning("【渐变天空盒】没有在blending状态");
    // The target becomes the main gradient whatever factor was reached, and is baked into the
    // first texture at the next Update.
    SetGradient(_blendGradient);
    isBlending = false;
}

// ---- the material -------------------------------------------------------------------------------

void Sky::Update() {
    if (initMaterial()) return updateMaterial();
    engine::LogWarning("【渐变天空盒】无法创建天空盒材质，天空盒已关闭");
    // Disabling stops the warning from coming back with every Update.
    SetEnabled(false);
}

void Sky::OnDisable() {
    engine::DestroyImmediate(std::exchange(_material, nullptr));
    // The next Update after enabling bakes afresh along with the new material.
    _tex0.isDirty = _tex1.isDirty = true;
}

bool Sky::initMaterial() {
    // The shader is needed just to create the material; once that exists, a missing shader does no
    // harm.
    if (!_material && !SkyboxShader) return false;
    if (!_material) _material = engine::Material::Create(SkyboxShader);
    engine::Current().graphics->environment.skybox = _material;
    return true;
}

// One pixel wide, the gradient's beginning at the bottom.
void Sky::Bake(Baked& baked, const engine::Gradient& gradient) {
    // At least 2 rows, since the loop below divides by height - 1.
    const int32_t height = std::clamp(int32_t(TextureSize), 2, 1024);
    if (!baked.texture || baked.texture->height != height) {
        baked.texture = engine::CreateAsset<engine::Texture>("Sky");
        baked.texture->height = height;
        baked.texture->format = engine::TextureFormat::RGB24;
        baked.texture->wrapMode = engine::WrapMode::Clamp;
        baked.isDirty = true;
    }
    if (!std::exchange(baked.isDirty, false)) return;
    // Clamped before scaling so that bright colours do not wrap around: 0.5 becomes 128 and 1.7
    // becomes 255.
    auto byte = [](float part) { return uint8_t(std::lround(std::clamp(part, 0.0f, 1.0f) * 255)); };
    std::vector<uint8_t>& pixels = baked.texture->pixels;  // the top row first
    pixels.clear();
    // With height 4 the gradient is read at 1, 2/3, 1/3 and 0, which gives 12 bytes in RGB24.
    for (int32_t i = height - 1; i >= 0; --i) {
        const engine::Color color = gradient.Evaluate(float(i) / float(height - 1));
        pixels.insert(pixels.end(), {byte(color.r), byte(color.g), byte(color.b)});
    }
}

void Sky::Switch(const char* on, const char* off, bool isOn) {
    // The opposite keyword goes off first, so the two are not on together.
    _material->SetKeyword(isOn ? off : on, false);
    _material->SetKeyword(isOn ? on : off, true);
}

void Sky::updateMaterial() {
    Bake(_tex0, SkyGradient);
    _material->textures["_MainTex"] = _tex0.texture;
    _material->floats["_Stretch"] = Stretch;
    _material->floats["_Exposure"] = Exposure;

    // Brightness by the usual luma weights, without alpha: a black sun counts as none even when
    // opaque.
    const bool hasSun = 0.299f * SunColor.r + 0.587f * SunColor.g + 0.114f * SunColor.b > 0;
    Switch("SUN_ON", "SUN_OFF", hasSun);
    if (hasSun) {
        _material->vectors["_SunColor"] = {SunColor.r, SunColor.g, SunColor.b, SunColor.a};
        _material->floats["_SunOffset"] = SunOffset;
    }
    UpdateMoon();
    UpdateSpace();

    _material->SetKeyword("BLEND_ON", isBlending);
    if (!isBlending) return;
    Bake(_tex1, _blendGradient);
    _material->textures["_BlendTex"] = _tex1.texture;
    _material->floats["_BlendFactor"] = _blendFactor;
}

void Sky::UpdateMoon() {
    const bool hasMoon = MoonAlpha > 0;
    Switch("MOON_ON", "MOON_OFF", hasMoon);
    if (!hasMoon) return;
    const engine::Vector3 to = engine::Euler({MoonRotX, MoonRotY, 0}) * engine::Vector3{0, 0, 1};
    _material->textures["_MoonTex"] = MoonTex;
    // The last component falls as the moon grows: size 0 gives 8, 0.5 gives 4.25 and 1 gives 0.5.
    _material->vectors["_MoonDirSize"] = {to.x, to.y, to.z, 8 - 7.5f * std::clamp(MoonSize, 0.0f, 1.0f)};
    _material->floats["_MoonAlpha"] = MoonAlpha;
}

void Sky::UpdateSpace() {
    const bool hasSpace = SpaceAlpha > 0;
    Switch("SPACE_ON", "SPACE_OFF", hasSpace);
    if (!hasSpace) return;
    _material->textures["_SpaceTex"] = SpaceTex;
    // Rotation alone, with no shift and unit scale, so directions keep their length.
    _material->matrices["_SpaceTrans"] =
        engine::Matrix4x4::Place({}, engine::Euler({SpaceRotX, SpaceRotY, SpaceRotZ}), {1, 1, 1});
    _material->floats["_SpaceAlpha"] = SpaceAlpha;
}

}  // namespace QelEngine
