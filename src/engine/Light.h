// A source of light.
#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

enum class LightType : int32_t { Spot, Directional, Point };
enum class LightShadows : int32_t { None, Hard, Soft };
enum class LightBaking : int32_t { Realtime, Mixed, Subtractive, Baked };  // Subtractive: mixed that way

class Light final : public Component {
    TYPED(Light, Component, "Engine.Light")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    LightType type = LightType::Point;
    Color color;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30;
    LightShadows shadows = LightShadows::None;
    float shadowStrength = 1;
    float shadowNearPlane = 0.2f;
    LightBaking baking = LightBaking::Realtime;
    int32_t cullingMask = -1;        // the object layers that it lights
    int32_t renderingLayerMask = 1;  // whose shadows it casts
};

}  // namespace engine
