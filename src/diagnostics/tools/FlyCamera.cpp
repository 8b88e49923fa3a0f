/*
 * Steers a camera by mouse or touch, one step in each Update. While the button or a finger is
 * down, the drag since the last frame turns it first, and the held keys then move it along its new
 * direction. With neither down, the keys have no effect and only lastMouse is kept up to date.
 */
#include "diagnostics/tools/FlyCamera.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Input.h"

using namespace engine;

namespace QelEngine::Analyze {

void FlyCamera::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("mainSpeed", mainSpeed);
    v("shiftAdd", shiftAdd);
    v("maxShift", maxShift);
    v("camSens", camSens);
}

Vector2 FlyCamera::GetInputPosition() {
    const Input& input = *Current().input;
    return input.touches.empty() ? input.mouse.position : input.touches.front().position;
}

Vector3 FlyCamera::GetBaseInput() {
    const Input& input = *Current().input;
    if (input.touches.size() > 1) return {0, 0, 1};
    const auto axis = [&](char forward, char back) {
        return float(input.IsHeld(forward) - input.IsHeld(back));
    };
    return {axis('d', 'a'), 0, axis('w', 's')};
}

void FlyCamera::Turn(Vector2 drag) {
    const Vector3 angles = EulerAngles(Transform().Rotation());
    // With camSens at 0.25, a drag of 40 pixels in x turns it by 10 degrees. The roll is set to 0
    // each time.
    Transform().SetRotation(Euler({angles.x - drag.y * camSens, angles.y + drag.x * camSens, 0}));
}

Vector3 FlyCamera::Velocity(float seconds) {
    const Vector3 direction = GetBaseInput();
    if (!Current().input->IsHeld(KeyCode::LeftShift)) {
        // Without Shift the boost is halved in each frame until it is back at 1: 4, 2, 1.
        totalRun = std::clamp(totalRun * 0.5f, 1.0f, 1000.0f);
        return direction * mainSpeed;
    }
    totalRun += seconds;
    // With totalRun at 2 the speed is 500 on an axis; from 4 on, maxShift holds it at 1000.
    const Vector3 boosted = direction * (totalRun * shiftAdd);
    const auto limit = [&](float speed) { return std::clamp(speed, -maxShift, maxShift); };
    return {limit(boosted.x), limit(boosted.y), limit(boosted.z)};
}

void FlyCamera::Update() {
    const Input& input = *Current().input;
    // The first finger serves as the mouse's first button.
    const bool isTouch = !input.touches.empty();
    const bool isDown = isTouch ? input.touches.front().phase == TouchPhase::Began : input.mouse.pressed;
    // A press begins with no drag, or the camera would jump by the distance between the last
    // position and the new one.
    const Vector2 drag = isDown ? Vector2{} : GetInputPosition() - lastMouse;
    lastMouse = GetInputPosition();
    if (!isTouch && !input.mouse.held) return;

    Turn(drag);
    const float seconds = Current().time.delta;
    const Vector3 from = Transform().Position();
    Vector3 to = from + Transform().Rotation() * (Velocity(seconds) * seconds);
    if (input.IsHeld(KeyCode::Space)) to.y = from.y;
    Transform().SetPosition(to);
}

}  // namespace QelEngine::Analyze
