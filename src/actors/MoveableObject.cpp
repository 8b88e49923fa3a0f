/*
 * Keeps an object on the highest surface at its x and z, and moves, turns, spins or flies it frame
 * by frame. Placing goes through FixToGround, which looks up the ground, tests for water and may
 * call back; the two offsets are added to its result. Update works out the move and the turn first
 * and writes them last, giving way to whatever a callback did meanwhile, which placings and
 * isTurned record. LateUpdate renews flyOffset so that a flying object holds its height in the
 * world.
 */
#include "actors/MoveableObject.h"

#include <array>
#include <limits>

#include "actors/Ground.h"
#include "core/GameLayers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"

using engine::Quaternion;
using engine::Vector3;

// Lower than a hit can be, so the first one found in HeightByMask replaces it, and comparisons
// with it need no special case.
constexpr float NoGround = -std::numeric_limits<float>::infinity();
constexpr float AboveGround = 0.01f;

void MoveableObject::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("OnFlyingRoad", OnFlyingRoad);
}

// SetCheckWater clears its flag before it places the object again, so TestWater is passed over and
// the former user's water callback stays silent. placings keeps its count, because an Update under
// way may still compare with it.
void MoveableObject::Reset() {
    OnFlyingRoad = moving = rotating = isFly = false;
    SetCheckWater(false);
    isInWater = isAutoRotate = false;
    offset = flyOffset = {};
    moveCallback = rotateCallback = {};
    enterWaterCallBack = {};
}

// ---- the ground ---------------------------------------------------------------------------------

float MoveableObject::HeightByMask(int32_t layerMask, Vector3 position) const {
    if (engine::AreNear(position, {})) position = Transform().Position();
    // At most eight surfaces are looked at. The highest is picked by hand, so the order of the
    // hits doesn't matter.
    std::array<engine::RaycastHit, 8> hits;
    // The ray starts far above the place, so a surface of these layers over the object's head
    // counts as its ground too.
    const size_t count = engine::Current().physics.Raycast(position + Vector3{0, 10000, 0}, {0, -1, 0}, hits,
                                                           engine::Physics::Endless, layerMask);
    float best = NoGround;
    for (size_t i = 0; i < count; ++i)
        if (best < hits[i].point.y) best = hits[i].point.y + AboveGround;
    return best;
}

float MoveableObject::Height(int32_t layer, Vector3 position) const {
    return HeightByMask(actors::LayerMask({layer}), position);
}

// Water must be deeper than waterHeight: with ground at 1, water at 3 and waterHeight 1.5, the
// depth of 2 counts. Water without ground is infinitely deep and counts, ground without water
// doesn't, and with neither the difference is NaN, which compares false.
bool MoveableObject::TestWater(float ground, float water) {
    const bool result = waterHeight < water - ground;
    // Stored first: the callback may place the object, which comes here again.
    if (std::exchange(isInWater, result) != result) enterWaterCallBack(result);
    return result;
}

Vector3 MoveableObject::FixToGround(Vector3 position) {
    float ground = HeightByMask(
        actors::LayerMask({OnFlyingRoad ? GameLayers::FlyRoad() : GameLayers::Walkable()}), position);
    if (checkWater) {
        const float water = HeightByMask(actors::LayerMask({GameLayers::Water()}), position);
        if (TestWater(ground, water)) ground = water;
    }
    // Without a surface the height that was asked for stays.
    return {position.x, ground > NoGround ? ground : position.y, position.z};
}

// A place that the water's callback has set holds.
void MoveableObject::UpdatePosition(Vector3 position) {
    const uint32_t before = placings;
    const Vector3 grounded = FixToGround(position);
    if (placings == before) Transform().SetPosition(grounded + offset + flyOffset);
}
// The count tells an UpdatePosition or Update further up the call stack that its own result is
// outdated. Reground doesn't count, so an offset set by the water callback is still added by the
// placing under way.
void MoveableObject::SetPosition(Vector3 position) {
    UpdatePosition(position);
    ++placings;
}

void MoveableObject::SetOffset(Vector3 value) {
    offset = value;
    Reground();
}
void MoveableObject::SetFlyOffset(Vector3 value) {
    flyOffset = value;
    Reground();
}

void MoveableObject::SetCheckWater(bool value) {
    if (std::exchange(checkWater, value) != value) Reground();
}
void MoveableObject::SetWaterHeight(float value) {
    if (std::exchange(waterHeight, value) != value && checkWater) Reground();
}
void MoveableObject::SetEnterWaterCallBack(const Callback_bool& callback) {
    enterWaterCallBack = callback;
    callback(isInWater);
}

// The ray begins half its length behind the object: with rayDistance 2 it runs from 1 behind to 1
// ahead, rayOffsetY above the object's position.
bool MoveableObject::CheckCanClimb(float rayOffsetY, float rayDistance) const {
    const Vector3 forward = engine::Normalized(Transform().Forward());
    const Vector3 from = Transform().Position() - forward * (rayDistance * 0.5f) + Vector3{0, rayOffsetY, 0};
    const int32_t walls = actors::LayerMask({GameLayers::BigBuilding(), GameLayers::Walkable()});
    return engine::Current().physics.Raycast(from, forward, rayDistance, walls).has_value();
}

// ---- moving -------------------------------------------------------------------------------------

void MoveableObject::MoveTo(Vector3 target, float speed) {
    moveTarget = target;
    moveSpeed = speed;
    moving = true;
}
// Leaves the fly road as well, so the next placing looks for walkable ground.
void MoveableObject::StopMove() {
    moving = OnFlyingRoad = false;
    moveCallback(0);
}

// The callback may begin the next move, which then sets out in the next frame.
Vector3 MoveableObject::MoveStep() {
    Vector3 position = Transform().Position();
    // The way is level. The target's height matters only on arrival, and then only where no ground
    // is found.
    const Vector3 way{moveTarget.x - position.x, 0, moveTarget.z - position.z};
    // At speed 5 and a frame of 0.02 seconds the step is 0.1, so a remaining way of 0.08 ends on
    // the target.
    const float step = engine::Current().time.unscaledDelta * moveSpeed;
    // By the step's length, since a last bit of way is too short to have a direction.
    if (Dot(way, way) <= step * step) {
        position = moveTarget;
        // Cleared before the callback, or a MoveTo from inside it would be cancelled at once.
        moving = false;
        moveCallback(1);
    } else {
        position = position + engine::Normalized(way) * step;
    }
    const Vector3 grounded = FixToGround(position);
    return grounded + offset + flyOffset;
}

// A callback may also place the object elsewhere, or the pool may have given it to its next user by then.
void MoveableObject::Update() {
    const bool moves = moving, turns = rotating;
    if (!moves && !turns) return SpinStep();
    // Cleared before the steps run, so that a SetRotation by one of their callbacks is what holds
    // back the turn below.
    isTurned = false;
    const uint32_t before = placings;
    const Vector3 position = moves ? MoveStep() : Vector3{};
    const bool stillTurns = turns && rotating;  // the arrival may have ended it
    const Quaternion rotation = stillTurns ? TurnStep() : Quaternion{};
    if (moves && placings == before) Transform().SetPosition(position);
    if (stillTurns && !isTurned) Transform().SetRotation(rotation);
}

// ---- turning ------------------------------------------------------------------------------------

void MoveableObject::SetRotation(Quaternion rotation) {
    isTurned = true;
    Transform().SetRotation(rotation);
}
void MoveableObject::SetRotationOffset(Vector3 degrees) {
    SetRotation(engine::Euler(engine::EulerAngles(Transform().Rotation()) + degrees));
}
void MoveableObject::SetRotationX(float x) {
    SetRotation(engine::Euler({x, engine::EulerAngles(Transform().Rotation()).y, 0}));
}

void MoveableObject::RotateTo(Vector3 target, float speed) {
    Vector3 way = target - Transform().Position();
    way.y = 0;
    // Without a direction the call changes nothing, and a turn already under way goes on.
    if (engine::Normalized(way) == Vector3{}) return;  // straight above or below
    rotateTarget = engine::LookRotation(way);
    rotateSpeed = speed;
    rotating = true;
}
void MoveableObject::StopRotate() {
    rotating = false;
    rotateCallback(0);
}

// Each frame covers a share of the angle that is left, so the turn slows towards its end: at speed
// 5 and 0.02 seconds the share is 0.1, and 90 degrees become 81, then 72.9. The last tiny rest is
// skipped by returning the target itself.
Quaternion MoveableObject::TurnStep() {
    const Quaternion target = rotateTarget;  // the callback may begin the next turn
    const Quaternion next =
        engine::Slerp(Transform().Rotation(), target, engine::Current().time.unscaledDelta * rotateSpeed);
    if (engine::Angle(next, target) >= 0.01f) return next;
    rotating = false;
    rotateCallback(1);
    return target;
}

void MoveableObject::SetAutoRotate(bool isAuto, float speed, AUTO_ROTATE_AXIS axis) {
    isAutoRotate = isAuto;
    autoRotateSpeed = speed;
    autoRotateAxis = axis;
}

// Adds to one of the local angles; as rotations, since angles around x turn back at the upright.
void MoveableObject::SpinStep() {
    if (!isAutoRotate || autoRotateSpeed == 0) return;
    Quaternion rotation = Transform().LocalRotation();
    switch (autoRotateAxis) {
        case AUTO_ROTATE_AXIS::ARA_X:  // around the axis that the yaw leaves, whatever the roll
            // Past the upright, the angles read back would give a yaw turned by half a circle. The
            // yaw is therefore kept until something else has turned the object.
            if (rotation != spun) spinYaw = engine::Euler({0, engine::EulerAngles(rotation).y, 0});
            rotation = spinYaw * engine::Euler({autoRotateSpeed, 0, 0}) * spinYaw.Inverse() * rotation;
            break;
        case AUTO_ROTATE_AXIS::ARA_Y:
            // Multiplied from the left, this turns around the parent's upright axis; the z case
            // multiplies from the right and so turns around the object's own axis.
            rotation = engine::Euler({0, autoRotateSpeed, 0}) * rotation;
            break;
        case AUTO_ROTATE_AXIS::ARA_Z:
            rotation = rotation * engine::Euler({0, 0, autoRotateSpeed});
            break;
    }
    spun = engine::Unit(rotation);
    Transform().SetLocalRotation(spun);
}

// ---- flying -------------------------------------------------------------------------------------

void MoveableObject::SetIsFly(bool value) {
    if (value) {
        // Ground at 10 and a minFlyHeight of 2 give 12. Without ground the result is minus
        // infinity, which LateUpdate ignores.
        flyHeight = minFlyHeight + Height(GameLayers::Walkable(), Transform().Position());
    } else {
        flyHeight = 0;
        SetFlyOffset({});
    }
    isFly = value;
}

// The offset makes up the difference between ground and flyHeight: at flyHeight 12 over ground at
// 3 it is 9. Ground at 11 raises flyHeight to 13, and it stays there when the ground falls away
// again.
void MoveableObject::LateUpdate() {
    if (!isFly || !(flyHeight > 0)) return;
    const float ground = Height(GameLayers::Walkable(), Transform().Position());
    if (ground == NoGround) return;
    flyHeight = std::max(flyHeight, ground + minFlyHeight);
    SetFlyOffset({0, flyHeight - ground, 0});
}
