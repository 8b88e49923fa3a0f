// A point of view from which the render pipeline draws.
#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

class Camera final : public Component {
    TYPED(Camera, Component, "Engine.Camera")

    void Fields(FieldVisitor& v) override;

    bool orthographic = false;
    float orthographicSize = 5;
    float fieldOfView = 60;  // vertical, degrees
    float nearClipPlane = 0.3f, farClipPlane = 1000;
    float depth = 0;  // lower is drawn first
    int32_t cullingMask = -1;
    Color backgroundColor{0, 0, 0, 1};
};

}  // namespace engine
