// Places and moves whatever walks the world: on the ground, through water or above it.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class MoveableObject final : public engine::Component {
    TYPED(MoveableObject, engine::Component, "MoveableObject")

    enum class AUTO_ROTATE_AXIS : int32_t { ARA_X, ARA_Y, ARA_Z };

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;
    void LateUpdate() override;

    void Reset();  // idle again, for the next user; tells nobody

    void SetPosition(engine::Vector3 position);  // on the ground there, shifted by the offsets
    void SetOffset(engine::Vector3 value);
    void SetFlyOffset(engine::Vector3 value);
    void SetRotation(engine::Quaternion rotation);
    void SetRotationOffset(engine::Vector3 degrees);  // on top of the present angles
    void SetRotationX(float x);                       // keeps the yaw only

    // The callbacks hear 1 on arrival and 0 when stopped. Speeds don't follow the engine's time scale.
    void SetMoveCallback(const Callback_int& callback) { moveCallback = callback; }
    void MoveTo(engine::Vector3 target, float speed);
    void StopMove();
    bool IsMoving() const { return moving; }
    void SetRotateCallback(const Callback_int& callback) { rotateCallback = callback; }
    void RotateTo(engine::Vector3 target, float speed);  // to face it, staying upright
    void StopRotate();
    // A turn by that many degrees a frame while it rests.
    void SetAutoRotate(bool isAuto, float speed, AUTO_ROTATE_AXIS axis);

    // Of the ground on this layer, minus infinity without any. The zero vector stands for the own position.
    float Height(int32_t layer, engine::Vector3 position) const;
    bool CheckCanClimb(float rayOffsetY, float rayDistance) const;  // is there a wall ahead?

    bool CheckWater() const { return checkWater; }
    void SetCheckWater(bool value);
    float WaterHeight() const { return waterHeight; }
    void SetWaterHeight(float value);
    bool IsInWater() const { return isInWater; }
    void SetEnterWaterCallBack(const Callback_bool& callback);  // hears the present state at once

    bool IsFly() const { return isFly; }
    void SetIsFly(bool value);

    bool OnFlyingRoad = false;                   // the fly road serves as its ground
    float flyHeight = 0;                         // in the world; raised where the ground comes too close
    float minFlyHeight = 2, maxFlyHeight = 120;  // above the ground; nothing reads the highest

private:
    float HeightByMask(int32_t layerMask, engine::Vector3 position) const;
    engine::Vector3 FixToGround(engine::Vector3 position);
    bool TestWater(float ground, float water);
    void UpdatePosition(engine::Vector3 position);
    void Reground() { UpdatePosition(Transform().Position()); }
    engine::Vector3 MoveStep();
    engine::Quaternion TurnStep();
    void SpinStep();

    bool moving = false, rotating = false;
    uint32_t placings = 0;  // by others
    bool isTurned = false;  // by others, since this frame's step began
    engine::Vector3 moveTarget;
    engine::Quaternion rotateTarget;
    float moveSpeed = 0, rotateSpeed = 0;
    Callback_int moveCallback, rotateCallback;

    engine::Vector3 offset, flyOffset;
    bool checkWater = false, isInWater = false, isFly = false;
    float waterHeight = 0;  // how deep water must be to count
    Callback_bool enterWaterCallBack;

    bool isAutoRotate = false;
    float autoRotateSpeed = 0;
    AUTO_ROTATE_AXIS autoRotateAxis = AUTO_ROTATE_AXIS::ARA_Y;
    engine::Quaternion spun, spinYaw;  // by the last step, and the yaw that it began with
};
