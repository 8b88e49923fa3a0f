/*
 * Registers four small helpers that steer an object by a target or a camera, one function per
 * class. LookTarget and Billboard live in namespaces, and the using line inside each function
 * keeps the short name local to it.
 */
#include "actors/Motions.h"

#include "engine/SceneObject.h"
#include "script/Binding.h"

void BindFollowTarget(script::ClassTree& tree) {
    tree.Class<FollowTarget>().Fn<&FollowTarget::Follow>("Follow");
}

void BindCameraForward(script::ClassTree& tree) {
    tree.Class<CameraForward>().Var<&CameraForward::offset>("offset").Var<&CameraForward::Focus>("Focus");
}

void BindLookTarget(script::ClassTree& tree) {
    using Kestrel::LookTarget;
    tree.Class<LookTarget>().Fn<&LookTarget::Start>("Start").Var<&LookTarget::target>("target");
}

void BindBillboard(script::ClassTree& tree) {
    using qyv::Billboard;
    tree.Class<Billboard>()
        .Fn<&Billboard::GetAxis>("GetAxis")
        .Var<&Billboard::axis>("axis")
        .Var<&Billboard::cam>("cam");
}
