// Tells which square of the world the scene's minimap shows, and turns places in it into places on the map.
#pragma once

#include "engine/Camera.h"
#include "engine/Component.h"
#include "engine/Texture.h"

namespace Kestrel {

// What a camera that looks down sees, as a picture turned by a yaw in degrees. The middle of the map is (0,
// 0).
struct MinimapSquare {
    static MinimapSquare Of(const engine::Camera& camera, int32_t textureWidth, int32_t textureHeight);

    engine::Vector2 WorldToUV(engine::Vector3 position, float yaw) const;
    engine::Vector3 UVToWorld(engine::Vector2 uv, float yaw) const;  // at the height 0

    engine::Vector2 cameraOrigin;  // x and z of the low corner
    float cameraOrthSize = 0;      // half a side
    float cameraOrthRadio = 0;     // the picture's height by its width
};

// The given yaw of a map; for 0 the camera's own, from 0 up to 360.
float MinimapYaw(float snapEulerAnglesY, const engine::Camera& camera);

// Its camera serves as a measure only and never draws.
class MinimapCamera final : public engine::Component {
    TYPED(MinimapCamera, engine::Component, "Kestrel.MinimapCamera")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnDestroy() override {
        if (instance == this) instance = nullptr;
    }

    // The last that woke or was given a map to show.
    static const engine::Ref<MinimapCamera>& Instance() { return instance; }
    void Show(int32_t textureWidth, int32_t textureHeight, float yaw);

    void Refresh();  // after the camera or the picture's size has changed
    engine::Vector2 TransformWorldToUV(engine::Vector3 position) const;
    engine::Vector3 TransformUVToWorld(engine::Vector2 uv) const;

    engine::Ref<engine::Texture> mapTexture;  // kept for the scripts
    int32_t mapTextureWidth = 512, mapTextureHeight = 512;
    float snapEulerAnglesY = 0;  // 0: Refresh takes the camera's

private:
    static inline engine::Ref<MinimapCamera> instance;

    engine::Ref<engine::Camera> mapCamera;
    MinimapSquare square;
};

}  // namespace Kestrel
