// Climbs the wall ahead and jumps to the ground beyond its top.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class ClimbMove final : public engine::Component {
    TYPED(ClimbMove, engine::Component, "ClimbMove")

    enum State : int32_t { Climbing = 1, AtTop, Jumping, JumpLanded };  // as listeners hear it

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

    void SetStateChangeCallBack(const Callback_int& callback) { moveCallback = callback; }
    void Climb(float speed);

    float Speed = 0;                         // up the wall, in units a second
    float Size = 1;                          // how far it keeps from the wall
    float RayDistance = 10, RayOffsetY = 0;  // how far it looks for a wall, and how high
    float JumpDistance = 2, JumpSpeed = 2;   // how far beyond the top it looks for ground; units a second

private:
    void MoveUp();
    void EndClimb(engine::Vector3 forward, int32_t solid);
    void Jump();

    bool moving = false, jumping = false;
    engine::Vector3 jumpTarget;
    Callback_int moveCallback;
};
