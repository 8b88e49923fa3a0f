// A point of view from which the render pipeline draws.
#pragma once

#include <optional>

#include "engine/Component.h"
#include "engine/Matrix.h"
#include "engine/Texture.h"

namespace engine {

class Material;

enum class CameraClear : int32_t { Skybox, SolidColor, Depth, Nothing };

class Camera final : public Component {
    TYPED(Camera, Component, "Engine.Camera")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    static Ref<Camera> Main();  // the first enabled one of an object tagged "MainCamera"

    int32_t PixelWidth() const { return int32_t(PixelRect().width); }
    int32_t PixelHeight() const { return int32_t(PixelRect().height); }
    Rect PixelRect() const;  // on its target
    float Aspect() const;

    Matrix4x4 WorldToCamera() const;  // the camera looks along -z there
    Matrix4x4 Projection() const;
    Matrix4x4 CullingMatrix() const { return culling ? *culling : Projection() * WorldToCamera(); }
    // Stand in place of the camera's own until they are given back.
    std::optional<Matrix4x4> view, projection, culling;

    // The projection with its near plane moved onto a plane (normal, distance) of the camera's space.
    Matrix4x4 ObliqueProjection(Vector4 plane) const;

    Vector3 WorldToScreenPoint(Vector3 world) const;  // pixels, and the distance in front of the camera
    Vector3 ScreenToWorldPoint(Vector3 screen) const;

    void Render();  // now, by itself, through the pipeline

    CameraClear clearFlags = CameraClear::Skybox;
    bool orthographic = false;
    float orthographicSize = 5;
    float fieldOfView = 60;  // vertical, degrees
    float nearClipPlane = 0.3f, farClipPlane = 1000;
    float depth = 0;  // lower is drawn first
    int32_t cullingMask = -1;
    bool rendersDepth = false;  // somebody reads a picture of its depths
    Color backgroundColor{0, 0, 0, 1};
    Rect rect{0, 0, 1, 1};             // of its target, as fractions
    Ref<RenderTexture> targetTexture;  // none: the screen
    bool isPreview = false;
};

// The sky of the camera beside it, in place of the scene's.
class Skybox final : public Component {
    TYPED(Skybox, Component, "Engine.Skybox")

    void Fields(FieldVisitor& v) override;

    Ref<Material> material;
};

}  // namespace engine
