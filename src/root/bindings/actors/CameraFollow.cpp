/*
 * Opens the follow camera to scripts, both its actions and its tuning values. Values such as
 * RotationSpeed and MaxDistance are bound straight to fields, so writing one only stores it.
 * Target, Distance and FieldOfView go through a getter and a setter instead, so assigning one of
 * them runs CameraFollow code.
 */
#include "actors/CameraFollow.h"

#include "script/Binding.h"

void BindCameraFollow(script::ClassTree& tree) {
    // CreateFocalPoint gets none for its last argument when a script omits it. yawAngleMax keeps
    // its lower-case first letter, unlike the other fields here, and scripts must spell it that
    // way. If a field ever needs to react to a change, binding it with Property under the same
    // name leaves the scripts as they are.
    tree.Class<CameraFollow>()
        .Fn<&CameraFollow::Bind>("Bind")
        .Fn<&CameraFollow::SetDistanceChangeCallback>("SetDistanceChangeCallback")
        .Fn<&CameraFollow::DOFieldOfView>("DOFieldOfView")
        .Fn<&CameraFollow::SwipeManual>("SwipeManual")
        .Fn<&CameraFollow::Pinch>("Pinch")
        .Fn<&CameraFollow::SyncImmediate>("SyncImmediate")
        .Fn<&CameraFollow::SyncImmediateTransform>("SyncImmediateTransform")
        .Fn<&CameraFollow::SyncRotation>("SyncRotation")
        .Fn<script::Opt<&CameraFollow::CreateFocalPoint, script::none>>("CreateFocalPoint")
        .Fn<&CameraFollow::MoveToTarget>("MoveToTarget")
        .Fn<&CameraFollow::MoveToTargetImmediate>("MoveToTargetImmediate")
        .Fn<&CameraFollow::ChangeAngle>("ChangeAngle")
        .Var<&CameraFollow::TargetOffset>("TargetOffset")
        .Var<&CameraFollow::AllowRotation>("AllowRotation")
        .Var<&CameraFollow::AllowXRotation>("AllowXRotation")
        .Var<&CameraFollow::AllowYRotation>("AllowYRotation")
        .Var<&CameraFollow::OriginAngle>("OriginAngle")
        .Var<&CameraFollow::RotationSpeed>("RotationSpeed")
        .Var<&CameraFollow::MaxDistance>("MaxDistance")
        .Var<&CameraFollow::ZoomSmoothing>("ZoomSmoothing")
        .Var<&CameraFollow::yawAngleMax>("yawAngleMax")
        .Var<&CameraFollow::AutoRotationThreshold>("AutoRotationThreshold")
        .Property<&CameraFollow::Target, &CameraFollow::SetTarget>("Target")
        .Var<&CameraFollow::StopCameraUpdate>("StopCameraUpdate")
        .Property<&CameraFollow::Distance, &CameraFollow::SetDistance>("Distance")
        .Property<&CameraFollow::FieldOfView, &CameraFollow::SetFieldOfView>("FieldOfView")
        .Var<&CameraFollow::AutoRotation>("AutoRotation")
        .Var<&CameraFollow::RotationSpeedXScale>("RotationSpeedXScale");
}
