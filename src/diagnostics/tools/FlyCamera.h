// Flies a camera freely through the scene: dragging turns it, keys or a second finger move it.
#pragma once

#include "engine/SceneObject.h"

namespace QelEngine::Analyze {

class FlyCamera final : public engine::Component {
    TYPED(FlyCamera, engine::Component, "QelEngine.Analyze.FlyCamera")

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

    static engine::Vector2 GetInputPosition();  // of the first finger, or else the mouse
    static engine::Vector3 GetBaseInput();      // the way that is asked for, in the camera's own space

    float mainSpeed = 100;  // a second
    float shiftAdd = 250;   // boost
    float maxShift = 1000;  // limit of a boosted speed, on each axis
    float camSens = 0.25f;  // degrees for each pixel
    engine::Vector2 lastMouse{255, 255};
    float totalRun = 1;  // grows with the boost

private:
    void Turn(engine::Vector2 drag);
    engine::Vector3 Velocity(float seconds);
};

}  // namespace QelEngine::Analyze
