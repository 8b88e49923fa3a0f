// A component that lets no ray through to the graphics of its object and below where it says so.
#pragma once

#include "engine/Camera.h"

class ICanvasRaycastFilter {
public:
    virtual ~ICanvasRaycastFilter() = default;
    virtual bool IsRaycastLocationValid(engine::Vector2 screenPoint,
                                        const engine::Ref<engine::Camera>& eventCamera) = 0;
};
