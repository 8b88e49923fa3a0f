/*
 * Adds the classes of the included headers to the registry that the caller passes in, with one
 * call for each class. The function keeps no state of its own, and its calls don't use each
 * other's results. The entries are sorted by their qualified names without regard to case, which
 * makes a missing class easy to spot.
 */
#include "actors/RegisterTypes.h"

#include "actors/ActorAnimController.h"
#include "actors/ActorAttachEffect.h"
#include "actors/ActorAttachment.h"
#include "actors/ActorFadeout.h"
#include "actors/ActorGhost.h"
#include "actors/ActorRender.h"
#include "actors/AnimatorEvents.h"
#include "actors/AttachObject.h"
#include "actors/AttachTransform.h"
#include "actors/BindBones.h"
#include "actors/Bones.h"
#include "actors/CGController.h"
#include "actors/CameraCullObjMgr.h"
#include "actors/CameraFollow.h"
#include "actors/CameraShake.h"
#include "actors/CameraSnapshot.h"
#include "actors/ClickManager.h"
#include "actors/ClickableObject.h"
#include "actors/ClimbMove.h"
#include "actors/EffectControl.h"
#include "actors/FlyMove.h"
#include "actors/FootprintMesh.h"
#include "actors/LightningMove.h"
#include "actors/Motions.h"
#include "actors/MoveableObject.h"
#include "actors/Projectile.h"
#include "actors/ScreenFitting.h"
#include "actors/TemplateParts.h"
#include "actors/Trelvin.h"

// A new class needs its header above and its line here. Headers and entries don't match one to
// one, since a header may declare several classes.
void actors::RegisterTypes(engine::Types& types) {
    types.Add<ActorAnimController>();
    types.Add<ActorAnimStateMachineBehaviour>();
    types.Add<ActorAttachEffect>();
    types.Add<ActorAttachment>();
    types.Add<ActorFadeout>();
    types.Add<ActorGhost>();
    types.Add<ActorRender>();
    types.Add<ActorTimelineEvent>();
    types.Add<ActorTriggers>();
    types.Add<AnimatorBoneOptimizer>();
    types.Add<AnimEffectDebuger>();
    types.Add<AttachObject>();
    types.Add<AttachTransform>();
    types.Add<BindBones>();
    types.Add<Bones>();
    types.Add<BonesIndex>();
    types.Add<CameraCullObj>();
    types.Add<CameraFollow>();
    types.Add<CameraForward>();
    // The only entry that passes a number; the others take the default of Add.
    types.Add<CameraShake>(1);  // shakes what the others have placed
    types.Add<CameraSnapshot>();
    types.Add<CGAttachCamera>();
    types.Add<CGCameraFog>();
    types.Add<CGController>();
    types.Add<CGNext>();
    types.Add<Clickable>();
    types.Add<ClickableObject>();
    types.Add<ClickManager>();
    types.Add<ClimbMove>();
    types.Add<CurveMove>();
    types.Add<DelayAnimator>();
    types.Add<Fazhen>();
    types.Add<FlyMove>();
    types.Add<FollowTarget>();
    // Sorted under the namespace, so these classes stand together and not among the unqualified
    // names.
    types.Add<Kestrel::AnimatorEventDispatcher>();
    types.Add<Kestrel::AnimatorParameterGroup>();
    types.Add<Kestrel::AnimatorResetBehaviour>();
    types.Add<Kestrel::AnimatorStateBehaviour>();
    types.Add<Kestrel::AnimatorTimelineBehaviour>();
    types.Add<Kestrel::EffectControl>();
    types.Add<Kestrel::FollowConstraint>();
    types.Add<Kestrel::Footprint>();
    types.Add<Kestrel::FootprintMesh>();
    types.Add<Kestrel::LookAtConstraint>();
    types.Add<Kestrel::LookTarget>();
    types.Add<Kestrel::PreserveAnimatorOnDisable>();
    types.Add<LightningMove>();
    types.Add<LockRotation>();
    types.Add<MoveableObject>();
    // Only the two concrete projectiles are listed. Their base Projectile is abstract, so no
    // object can be just that, and Kestrel::ProjectileObject is no component but a part of
    // ProjectileMulitiply's list.
    types.Add<ProjectileMulitiply>();
    types.Add<ProjectileSingle>();
    types.Add<qyv::Billboard>();
    types.Add<RolePreview>();
    types.Add<RotateThis>();
    types.Add<ScreenAdaptive>();
    types.Add<SelfRotate>();
    types.Add<showbones>();
    types.Add<Trelvin>();
    types.Add<TrelvinCollider>();
    types.Add<UICameraSnapshotK2>();
    types.Add<XuanJueBgAdaptive>();
}
