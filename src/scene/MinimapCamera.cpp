/*
 * Measures a square of the world from a camera and converts between world positions and picture
 * coordinates, with pure arithmetic in the square and a component that keeps the square and a yaw.
 * Awake has to come first, because Refresh reads the camera that it stores. Refresh rebuilds both
 * values from that camera and the texture size, and the two transforms then use the stored results
 * without looking at the camera again.
 */
#include "scene/MinimapCamera.h"

#include <cmath>

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

namespace Kestrel {

using engine::Vector2;
using engine::Vector3;

// ---- the square ---------------------------------------------------------------------------------

MinimapSquare MinimapSquare::Of(const engine::Camera& camera, int32_t textureWidth, int32_t textureHeight) {
    // A camera at x 100, z 200 with size 50 gives the low corner (50, 150) and a side of 100. The
    // casts matter: 512 / 1024 in integers would be 0, not 0.5.
    const float size = camera.orthographicSize;
    const Vector3 middle = camera.Transform().Position();
    return {{middle.x - size, middle.z - size}, size, float(textureHeight) / float(textureWidth)};
}

static Vector3 Turn(float yaw, Vector3 v) { return engine::Euler({0, yaw, 0}) * v; }

Vector2 MinimapSquare::WorldToUV(Vector3 position, float yaw) const {
    const float side = 2 * cameraOrthSize;
    // Half is subtracted before the turn so that the square rotates about its middle, not its
    // corner. In a square from x 50 with side 100, x 150 becomes 0.5; at yaw 0 and a ratio of 0.5,
    // u is 0.25.
    const Vector3 uv = Turn(
        -yaw, {(position.x - cameraOrigin.x) / side - 0.5f, 0, (position.z - cameraOrigin.y) / side - 0.5f});
    return {uv.x * cameraOrthRadio, uv.z};
}

Vector3 MinimapSquare::UVToWorld(Vector2 uv, float yaw) const {
    const float side = 2 * cameraOrthSize;
    // The steps of WorldToUV are undone in reverse order: ratio, turn, then shift and scale.
    const Vector3 part = Turn(yaw, {uv.x / cameraOrthRadio, 0, uv.y});
    return {cameraOrigin.x + side * (part.x + 0.5f), 0, cameraOrigin.y + side * (part.z + 0.5f)};
}

float MinimapYaw(float snapEulerAnglesY, const engine::Camera& camera) {
    if (snapEulerAnglesY != 0) return snapEulerAnglesY;
    return std::fmod(engine::EulerAngles(camera.Transform().Rotation()).y, 360.0f);  // 360 by rounding
}

// ---- the component ------------------------------------------------------------------------------

void MinimapCamera::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("mapTexture", mapTexture);
    v("mapTextureWidth", mapTextureWidth);
    v("mapTextureHeight", mapTextureHeight);
    v("snapEulerAnglesY", snapEulerAnglesY);
}

void MinimapCamera::Awake() {
    instance = this;
    mapCamera = Get<engine::Camera>();
    mapCamera->SetEnabled(false);
    Refresh();
}

void MinimapCamera::Show(int32_t textureWidth, int32_t textureHeight, float yaw) {
    instance = this;
    mapTextureWidth = textureWidth;
    mapTextureHeight = textureHeight;
    snapEulerAnglesY = yaw;
    Refresh();
}

void MinimapCamera::Refresh() {
    square = MinimapSquare::Of(*mapCamera, mapTextureWidth, mapTextureHeight);
    // The result replaces its own input, so a nonzero yaw found here is kept by later calls until
    // the field is set again.
    snapEulerAnglesY = MinimapYaw(snapEulerAnglesY, *mapCamera);
}

Vector2 MinimapCamera::TransformWorldToUV(Vector3 position) const {
    return square.WorldToUV(position, snapEulerAnglesY);
}
Vector3 MinimapCamera::TransformUVToWorld(Vector2 uv) const { return square.UVToWorld(uv, snapEulerAnglesY); }

}  // namespace Kestrel
