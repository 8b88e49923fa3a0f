/*
 * Draws a lens flare as a row of textured quads along the line from a light through the middle of
 * the screen. LensFareCom registers one QELLensFlare as a feature of the main camera. Each pass
 * projects the light to the screen, tests whether it can be seen, moves the fade by a step and
 * rebuilds the mesh from the asset's sprites. Execute must set screenHalfSize and sourceCoordinate
 * first, because the test and the drawing read them from the members.
 */
#include "render/LensFlare.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/ColorSpace.h"

namespace QelEngine {

using engine::Vector2;
using engine::Vector3;

// How far away a directional light is placed, against the direction it shines in, so that it can
// be projected and tested like a light with a position.
static constexpr float Far = 10000;

void LensFlareAsset::SpriteData::Fields(engine::FieldVisitor& v) {
    v("useLightColor", useLightColor);
    v("useRotation", useRotation);
    v("index", index);
    v("block", block);
    v("scale", scale);
    v("offset", offset);
    v("color", color);
}
void LensFlareAsset::Fields(engine::FieldVisitor& v) {
    v("flareSprite", flareSprite);
    v("fadeWithScale", fadeWithScale);
    v("fadeWithAlpha", fadeWithAlpha);
    v("spriteBlocks", spriteBlocks);
    v("flareTexModel", flareTexModel);
}
void FlareLightData::Fields(engine::FieldVisitor& v) {
    v("asset", asset);
    v("color", color);
    v("Brightness", Brightness);
    v("directional", directional);
    v("ignoreLayers", ignoreLayers);
}

// One mesh for the object's whole life: DrawMesh refills it on each pass, and the destructor
// destroys it.
QELLensFlare::QELLensFlare() : mesh(engine::CreateAsset<engine::Mesh>("Lens Flare")) {}
QELLensFlare::~QELLensFlare() { engine::DestroyImmediate(mesh); }

// Keeps a copy of the data, so later edits to the caller's struct have no effect until this is
// called again; the asset in it is shared. The fade restarts at zero, so a new light fades in.
void QELLensFlare::SetLightData(const engine::Ref<engine::Transform>& light, const FlareLightData& data) {
    lightTransform = light;
    lightData = data;
    fadeoutScale = 0;
    sourceCoordinate = {};
}

void QELLensFlare::Execute(PassEvent, PipelineContext& context) {
    if (!lightData.asset || !lightTransform) return;
    const engine::Camera& camera = *context.camera;
    const engine::Rect pixels = camera.PixelRect();
    // The viewport's offset counts too: one that starts at 100 and is 800 wide has its middle at
    // 500.
    screenHalfSize = {pixels.x + float(camera.PixelWidth() / 2), pixels.y + float(camera.PixelHeight() / 2)};
    Vector3 at = lightTransform->Position();
    if (lightData.directional) at = at - lightTransform->Forward() * Far;
    sourceCoordinate = camera.WorldToScreenPoint(at);
    Fade(CheckIn(camera));
    DrawMesh(context);
}

// Takes a tenth of a second from nothing to full. With frames of 0.02 s a step is 0.2, so five
// frames do it. Each call takes a whole frame's step, so a second call in the same frame would
// double the speed.
void QELLensFlare::Fade(bool isVisible) {
    constexpr float FadeTime = 0.1f;
    const float step = engine::Current().time.delta / FadeTime;
    fadeoutScale = std::clamp(fadeoutScale + (isVisible ? step : -step), 0.0f, 1.0f);
}

// The tests run from cheap to costly, and the ray is cast only for a light that passes the others.
bool QELLensFlare::CheckIn(const engine::Camera& camera) const {
    const engine::Rect pixels = camera.PixelRect();
    const Vector3 p = sourceCoordinate, eye = camera.Transform().Position();
    if (p.x < pixels.x || p.y < pixels.y || p.x > pixels.x + pixels.width || p.y > pixels.y + pixels.height)
        return false;
    // A point behind the eye can still project inside the rectangle, so the depth along the view
    // is tested as well.
    if (Dot(lightTransform->Position() - eye, camera.Transform().Forward()) < 0.25f) return false;
    const Vector3 to = lightData.directional ? lightTransform->Forward() * -Far : lightTransform->Position();
    const auto hit = engine::Current().physics.Raycast(eye, to - eye, INFINITY, lightData.ignoreLayers);
    // The ray has no end, so it may hit something beyond the light. With the light at 20, a wall
    // at 5 hides it and a wall at 30 does not.
    return !hit || (hit->point - eye).Length() >= (to - eye).Length();
}

// ---- the sprites --------------------------------------------------------------------------------

void QELLensFlare::DrawMesh(PipelineContext& context) {
    static const int32_t baseMap = engine::Shader::PropertyToID("_BaseMap");
    // A fully faded flare costs no mesh work; only the test for its return goes on.
    if (fadeoutScale <= 0) return;
    const engine::Camera& camera = *context.camera;
    // The vertices are stored relative to this point just ahead of the camera, and the matrix in
    // DrawMesh adds it again. Both must use the same origin.
    const Vector3 origin = camera.Transform().Position() + camera.Transform().Forward() * 0.1f;
    // From the middle toward the light, against the screen's upward direction.
    const Vector2 way{sourceCoordinate.x - screenHalfSize.x, sourceCoordinate.y - screenHalfSize.y};
    const float length = std::hypot(way.x, way.y);
    // A light exactly in the middle has no direction, and dividing by its length would give NaN.
    // The clamp keeps rounding from pushing the value outside what acos accepts.
    const float up = length < 1e-15f ? 0 : std::acos(std::clamp(way.y / length, -1.0f, 1.0f));
    // acos can't tell left from right, so the sign comes from x. The added 45 degrees point at a
    // square's corner instead of its side: a light straight above gives 0 + 45, which leaves a
    // square sprite upright.
    const float angle = (way.x <= 0 ? up : -up) + std::numbers::pi_v<float> / 4;

    // All four lists are cleared together, as AddSprite numbers its triangles by the count of
    // vertices so far.
    mesh->vertices.clear();
    mesh->uv.clear();
    mesh->colors.clear();
    mesh->triangles.clear();
    for (const auto& sprite : lightData.asset->spriteBlocks) AddSprite(camera, sprite, angle, origin);
    mesh->Upload();

    const auto& material = context.resources->featureMaterials.lensFlare;
    if (!material || mesh->vertices.empty()) return;
    // The texture goes in with this one draw, so the shared material stays unchanged.
    engine::MaterialPropertyBlock properties;
    properties.textures[baseMap] = lightData.asset->flareSprite;
    engine::Commands commands("LensFlare");
    commands->DrawMesh(mesh, engine::Matrix4x4::Place(origin, {}, {1, 1, 1}), material, 0, 0, &properties);
}

void QELLensFlare::AddSprite(const engine::Camera& camera, const LensFlareAsset::SpriteData& sprite,
                             float angle, Vector3 origin) {
    const LensFlareAsset& asset = *lightData.asset;
    // Fades between half and full size, not from nothing: a fade of 0.5 gives 0.75.
    const float fade = asset.fadeWithScale ? 0.5f + 0.5f * fadeoutScale : 1;
    // Without a texture the size is 0 and the quad shrinks to a point.
    const float atlasWidth = asset.flareSprite ? float(asset.flareSprite->width) : 0;
    const float atlasHeight = asset.flareSprite ? float(asset.flareSprite->height) : 0;
    // Half the size in pixels: a quarter of a 512 wide atlas at scale 1 gives 64.
    const float hw = sprite.block.width * atlasWidth * 0.5f * sprite.scale * fade;
    const float hh = sprite.block.height * atlasHeight * 0.5f * sprite.scale * fade;
    // With the light at 700 and the middle at 500, offset 0 gives 700, -1 gives 500 and -2 gives
    // 300.
    const float cx = sourceCoordinate.x + (sourceCoordinate.x - screenHalfSize.x) * sprite.offset;
    const float cy = sourceCoordinate.y + (sourceCoordinate.y - screenHalfSize.y) * sprite.offset;
    Vector2 corners[4] = {{-hw, hh}, {-hw, -hh}, {hw, hh}, {hw, -hh}};
    if (sprite.useRotation) {
        // The turned corners lie at one radius, a quarter turn apart. For a square sprite at 45
        // degrees, s and c both equal the half size, and the result is the unturned corners.
        const float r = std::hypot(hw, hh), s = r * std::sin(angle), c = r * std::cos(angle);
        const Vector2 turned[4] = {{-s, c}, {-c, -s}, {c, s}, {s, -c}};
        std::copy(turned, turned + 4, corners);
    }
    const int32_t first = int32_t(mesh->vertices.size());
    // Placed at the light's own depth, then made relative to the origin.
    for (Vector2 corner : corners)
        mesh->vertices.push_back(
            camera.ScreenToWorldPoint({cx + corner.x, cy + corner.y, sourceCoordinate.z}) - origin);
    const engine::Rect b = sprite.block;
    // In the same order as the corners above; reordering one list alone would twist the picture.
    const Vector2 uv[4] = {
        {b.x, b.y}, {b.x + b.width, b.y}, {b.x, b.y + b.height}, {b.x + b.width, b.y + b.height}};
    mesh->uv.insert(mesh->uv.end(), uv, uv + 4);
    // Two triangles that share the diagonal from 0 to 3 and wind the same way, so culling treats
    // them alike.
    for (int32_t i : {0, 3, 1, 0, 2, 3}) mesh->triangles.push_back(first + i);

    const engine::Color light = sprite.useLightColor ? lightData.color : engine::Color{};
    // Brightness is applied before the conversion to linear, so it acts along the gamma curve.
    // Alpha doesn't pass through here.
    auto channel = [&](float l, float s) { return GammaToLinear(l * lightData.Brightness * s); };
    // Sprites grow fainter away from the light: offset 0 keeps the full alpha, -0.5 two thirds and
    // -1 one third.
    const float alpha =
        sprite.color.a * (asset.fadeWithAlpha ? fadeoutScale : 1) * (1.5f - std::fabs(sprite.offset)) / 1.5f;
    const engine::Color color{channel(light.r, sprite.color.r), channel(light.g, sprite.color.g),
                              channel(light.b, sprite.color.b), alpha};
    mesh->colors.insert(mesh->colors.end(), 4, color);
}

// ---- the component ------------------------------------------------------------------------------

void LensFareCom::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("lightData", lightData);
}
void LensFareCom::OnEnable() {
    // Made on the first enabling and then reused, so the component's lightData is read only that
    // once.
    if (!flare) {
        flare = std::make_shared<QELLensFlare>();
        flare->SetLightData(&Transform(), lightData);
    }
    Features::Instance().AddFeature(flare, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingTransparents,
                                    std::string("LensFare"), true);
}
// The flare itself is kept, and its fade goes on from where it stood when the component is enabled
// again.
void LensFareCom::OnDisable() { Features::Instance().RemoveFeature(flare); }

}  // namespace QelEngine
