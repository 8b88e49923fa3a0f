/*
 * Steps an object across and up or down as two motions, each with its own flag, which Update
 * checks every frame. The public calls set speeds, targets and flags; the private steps then
 * change the position, clear the flag at the end and tell the one listener through moveCallback. A
 * climb ends at its target height, a descent on ground or after too long without any, and landing
 * ends both motions.
 */
#include "actors/FlyMove.h"

#include <cmath>

#include "actors/Ground.h"
#include "core/GameLayers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"

using engine::Vector3;

static float FrameTime() { return engine::Current().time.delta; }

void FlyMove::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("AccelerationY", AccelerationY);
    v("AccelerationXZ", AccelerationXZ);
    v("MaxSpeedY", MaxSpeedY);
    v("MaxFallingSecs", MaxFallingSecs);
    v("Speed", Speed);
    v("Target", Target);
    v("RayDistance", RayDistance);
    v("MovingXZ", MovingXZ);
    v("MovingY", MovingY);
}

void FlyMove::MoveTo(float x, float z, float speed) {
    Speed.x = speed;
    Target.x = x;
    Target.z = z;
    MovingXZ = true;
}

// A positive speed sets the target that many direction lengths ahead: with a unit direction and
// speed 6, 6 units on. Moving is reported only from rest, so repeated calls to steer don't repeat
// it.
void FlyMove::AdjustMoveMent(float fx, float fz, float speed) {
    if (!(speed > 0)) {
        AccelerationXZ = speed;
        return;
    }
    const Vector3 from = Transform().Position();
    const bool wasMoving = MovingXZ;
    MoveTo(from.x + fx * speed, from.z + fz * speed, speed);
    if (!wasMoving) moveCallback(Moving);
}

void FlyMove::MoveY(float y, float speedy, float acceleration) {
    const bool wasMoving = MovingY;
    const Vector3 from = Transform().Position();
    if (y > 0) {
        // The ray starts 10 units up, so that ground slightly above the object is found, too. With
        // ground at 3, y of 20 and the object at 5, the target is 23 and the climb 18.
        const auto ground =
            actors::GroundBelow(from + Vector3{0, 10, 0}, 999, actors::LayerMask({GameLayers::Walkable()}));
        if (ground) {
            Speed.y = speedy;
            AccelerationY = acceleration;
            Target.y = ground->y + y;
            targetDis = Target.y - from.y;
            MovingY = true;
        }
    } else {
        AccelerationY = 0;
        Speed.y = speedy;
        MovingY = true;
    }
    if (!wasMoving) moveCallback(ChangingHeight);
}

void FlyMove::StopMove() {
    MovingXZ = false;
    moveCallback(Stopped);
}
void FlyMove::Land() {
    fallingTime = Speed.y = AccelerationY = AccelerationXZ = 0;
    MovingXZ = MovingY = false;
    moveCallback(Landed);
}
void FlyMove::Reset() {
    AccelerationY = AccelerationXZ = targetDis = 0;
    Speed = {};
    MovingXZ = MovingY = false;
    moveCallback = {};
}

void FlyMove::Update() {
    if (MovingXZ) MoveAcross();
    if (MovingY) MoveUpOrDown();
}

void FlyMove::MoveAcross() {
    const Vector3 from = Transform().Position(), to{Target.x, from.y, Target.z};
    Transform().LookAt(to);
    const float way = (to - from).Length();
    if (way < 0.1f) {
        AccelerationXZ = 0;
        // Cleared before the callback, so that a listener can call MoveTo from within it and keep
        // its new move.
        MovingXZ = false;
        moveCallback(Arrived);
        return;
    }
    Speed.x += AccelerationXZ * FrameTime();
    // The factor is this frame's share of the way left: speed 6, 0.02 seconds and 3 units to go
    // give 0.04, a step of 0.12. The check above keeps the divisor from being zero.
    Transform().SetPosition(engine::Lerp(from, to, FrameTime() * Speed.x / way));
}

void FlyMove::SetHeight(float height) {
    const Vector3 at = Transform().Position();
    Transform().SetPosition({at.x, height, at.z});
}

void FlyMove::MoveUpOrDown() {
    const float from = Transform().Position().y;
    const bool slowsDown = Speed.y > 0 && AccelerationY < 0 && Target.y - from <= targetDis / 2;
    Speed.y += AccelerationY * FrameTime();
    // Frames are coarse: the second half of a climb may use up its speed a little below the target.
    if (slowsDown && Speed.y <= 0) return Rise(Target.y);
    const float height = from + Speed.y;
    if (Speed.y > 0)
        Rise(height);
    else if (Speed.y < 0)
        Fall(height);
    else
        SetHeight(height);
}

void FlyMove::Rise(float height) {
    if (Target.y <= height) {
        AccelerationY = Speed.y = 0;
        MovingY = false;
        moveCallback(AtHeight);
        return;
    }
    const float half = targetDis / 2, from = Transform().Position().y;
    // The acceleration flips in the one step that crosses the middle. In a climb of 18 to 23, that
    // is a step from 13 to 15, past 14.
    if ((Target.y - from > half) != (Target.y - height > half)) AccelerationY = -AccelerationY;
    SetHeight(height);
}

void FlyMove::Fall(float height) {
    const Vector3 at = Transform().Position();
    const int32_t solid = actors::LayerMask({GameLayers::Walkable(), GameLayers::BigBuilding()});
    // Starting 100 above the next height, the ray still meets ground that a fast fall would pass
    // in one step.
    const auto ground = actors::GroundBelow({at.x, height + 100, at.z}, RayDistance, solid);
    fallingTime = ground ? 0 : fallingTime + FrameTime();
    const bool touchesDown = ground && at.y - ground->y < 0.5f;
    if (touchesDown) SetHeight(ground->y);
    if (touchesDown || fallingTime > MaxFallingSecs) return Land();
    SetHeight(height);
}
