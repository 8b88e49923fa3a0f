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
#include "actors/CameraSnapshot.h"
#include "actors/EffectControl.h"
#include "actors/FootprintMesh.h"
#include "actors/Motions.h"
#include "actors/Projectile.h"
#include "actors/ScreenFitting.h"
#include "actors/TemplateParts.h"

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
    types.Add<AnimEffectDebuger>();
    types.Add<AnimatorBoneOptimizer>();
    types.Add<AttachObject>();
    types.Add<AttachTransform>();
    types.Add<BindBones>();
    types.Add<Bones>();
    types.Add<BonesIndex>();
    types.Add<RolePreview>();
    types.Add<showbones>();
    types.Add<CameraCullObj>();
    types.Add<CGAttachCamera>();
    types.Add<CGCameraFog>();
    types.Add<CGController>();
    types.Add<CGNext>();
    types.Add<CameraForward>();
    types.Add<CameraSnapshot>();
    types.Add<CurveMove>();
    types.Add<DelayAnimator>();
    types.Add<Fazhen>();
    types.Add<FollowTarget>();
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
    types.Add<ProjectileMulitiply>();
    types.Add<ProjectileSingle>();
    types.Add<RotateThis>();
    types.Add<ScreenAdaptive>();
    types.Add<SelfRotate>();
    types.Add<UICameraSnapshotK2>();
    types.Add<XuanJueBgAdaptive>();
    types.Add<qyv::Billboard>();
}
