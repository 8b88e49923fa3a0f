/*
 * Exposes movement, rotation, climbing and water checks of a moveable object to scripts.
 * Positions, rotations and targets can be given in two ways under one name: as the value the
 * member function takes, or as loose x, y and z numbers that the small wrappers here pack together
 * first.
 */
#include "actors/MoveableObject.h"

#include "script/Binding.h"

using Axis = MoveableObject::AUTO_ROTATE_AXIS;

static void SetPosition(MoveableObject& object, float x, float y, float z) { object.SetPosition({x, y, z}); }
static void SetRotation(MoveableObject& object, float x, float y, float z) {
    // The three numbers are Euler angles and are converted before the call. RotateTo below has no
    // such step and hands its three numbers on as they are.
    object.SetRotation(engine::Euler({x, y, z}));
}
static void RotateTo(MoveableObject& object, float x, float y, float z, float speed) {
    object.RotateTo({x, y, z}, speed);
}
// A script call MoveTo(1, 2, 3, 5) arrives here and becomes object.MoveTo({1, 2, 3}, 5), so the
// speed comes last.
static void MoveTo(MoveableObject& object, float x, float y, float z, float speed) {
    object.MoveTo({x, y, z}, speed);
}

void BindMoveableObject(script::ClassTree& tree) {
    // The overloaded names list the member first and the wrapper for loose numbers second.
    // SetAutoRotate uses 0 and ARA_Y for its last two parameters when they are omitted, and Height
    // uses none for its last.
    tree.Class<MoveableObject>()
        .Fn<&MoveableObject::Reset>("Reset")
        .Fn<&MoveableObject::SetMoveCallback>("SetMoveCallback")
        .Fn<&MoveableObject::SetOffset>("SetOffset")
        .Fn<&MoveableObject::SetPosition, &SetPosition>("SetPosition")
        .Fn<&MoveableObject::SetRotation, &SetRotation>("SetRotation")
        .Fn<&MoveableObject::RotateTo, &RotateTo>("RotateTo")
        .Fn<&MoveableObject::StopRotate>("StopRotate")
        .Fn<&MoveableObject::MoveTo, &MoveTo>("MoveTo")
        .Fn<&MoveableObject::StopMove>("StopMove")
        .Fn<script::Opt<&MoveableObject::Height, script::none>>("Height")
        .Fn<&MoveableObject::SetEnterWaterCallBack>("SetEnterWaterCallBack")
        .Fn<script::Opt<&MoveableObject::SetAutoRotate, 0, Axis::ARA_Y>>("SetAutoRotate")
        .Fn<&MoveableObject::CheckCanClimb>("CheckCanClimb")
        .Var<&MoveableObject::OnFlyingRoad>("OnFlyingRoad")
        .Get<&MoveableObject::IsMoving>("IsMoving")
        .Property<&MoveableObject::IsFly, &MoveableObject::SetIsFly>("IsFly")
        .Property<&MoveableObject::CheckWater, &MoveableObject::SetCheckWater>("CheckWater")
        .Property<&MoveableObject::WaterHeight, &MoveableObject::SetWaterHeight>("WaterHeight");
}
