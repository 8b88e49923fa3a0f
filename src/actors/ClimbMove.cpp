/*
 * Moves a character up a wall by a ray cast each frame, and once the ray finds none, over to the
 * ground beyond. Climb starts it, MoveUp hands over to EndClimb, and Jump runs in the following
 * frames until it lands. Listeners hear each change of state.
 */
#include "actors/ClimbMove.h"

#include "actors/Ground.h"
#include "core/GameLayers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"

using engine::Vector3;

static float FrameTime() { return engine::Current().time.delta; }

void ClimbMove::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("Speed", Speed);
    v("Size", Size);
    v("RayDistance", RayDistance);
    v("RayOffsetY", RayOffsetY);
    v("JumpDistance", JumpDistance);
    v("JumpSpeed", JumpSpeed);
}

void ClimbMove::Climb(float speed) {
    Speed = speed;
    // Called during a climb, it changes the speed without telling the listener again.
    if (!std::exchange(moving, true)) moveCallback(Climbing);
}

void ClimbMove::Update() {
    if (jumping) Jump();
    if (moving) MoveUp();
}

void ClimbMove::Jump() {
    const Vector3 from = Transform().Position();
    const float way = (jumpTarget - from).Length();
    if (way < 0.1f) {
        jumping = false;
        moveCallback(JumpLanded);
        return;
    }
    // The fraction makes the step JumpSpeed units a second: 0.02 s at speed 2 with 4 units left
    // gives 0.01, or 0.04 units. The return above keeps `way` from being zero here.
    Transform().SetPosition(engine::Lerp(from, jumpTarget, FrameTime() * JumpSpeed / way));
}

void ClimbMove::MoveUp() {
    Vector3 forward = Transform().Forward();
    forward.y = 0;
    forward = engine::Normalized(forward);
    const Vector3 from = Transform().Position();
    const int32_t solid = actors::LayerMask({GameLayers::BigBuilding(), GameLayers::Walkable()});
    const auto wall =
        engine::Current().physics.Raycast(from + Vector3{0, RayOffsetY, 0}, forward, RayDistance, solid);
    if (!wall) return EndClimb(forward, solid);
    const Vector3 beside = wall->point - forward * Size;
    // The wall sets x and z, the climb just the height.
    Transform().SetPosition({beside.x, from.y + Speed * FrameTime(), beside.z});
    Transform().SetForward({-wall->normal.x, 0, -wall->normal.z});
}

void ClimbMove::EndClimb(Vector3 forward, int32_t solid) {
    moving = false;
    Speed = 0;
    moveCallback(AtTop);
    const Vector3 beyond = Transform().Position() + forward * JumpDistance;
    const auto ground = actors::GroundBelow(beyond + Vector3{0, 100, 0}, 9999, solid);
    // Without ground there is no jump, and AtTop is the last state told.
    if (!ground) return;
    jumpTarget = *ground;
    jumping = true;
    moveCallback(Jumping);
}
