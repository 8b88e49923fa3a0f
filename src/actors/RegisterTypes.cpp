#include "actors/RegisterTypes.h"

#include "actors/ActorAnimController.h"
#include "actors/ActorAttachEffect.h"
#include "actors/ActorAttachment.h"
#include "actors/ActorFadeout.h"
#include "actors/ActorGhost.h"
#include "actors/ActorRender.h"
#include "actors/AttachObject.h"
#include "actors/AttachTransform.h"
#include "actors/BindBones.h"
#include "actors/Bones.h"
#include "actors/CameraCullObjMgr.h"
#include "actors/CameraFollow.h"
#include "actors/CameraShake.h"
#include "actors/ClickManager.h"
#include "actors/ClickableObject.h"
#include "actors/ClimbMove.h"
#include "actors/FlyMove.h"
#include "actors/FootprintMesh.h"
#include "actors/LightningMove.h"
#include "actors/Motions.h"
#include "actors/MoveableObject.h"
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
    types.Add<CameraFollow>();
    types.Add<CameraForward>();
    types.Add<CameraShake>();
    types.Add<ClickManager>();
    types.Add<Clickable>();
    types.Add<ClickableObject>();
    types.Add<ClimbMove>();
    types.Add<CurveMove>();
    types.Add<DelayAnimator>();
    types.Add<Fazhen>();
    types.Add<FlyMove>();
    types.Add<FollowTarget>();
    types.Add<Kestrel::FollowConstraint>();
    types.Add<Kestrel::Footprint>();
    types.Add<Kestrel::FootprintMesh>();
    types.Add<Kestrel::LookAtConstraint>();
    types.Add<Kestrel::LookTarget>();
    types.Add<LightningMove>();
    types.Add<LockRotation>();
    types.Add<MoveableObject>();
    types.Add<RotateThis>();
    types.Add<ScreenAdaptive>();
    types.Add<SelfRotate>();
    types.Add<XuanJueBgAdaptive>();
    types.Add<qyv::Billboard>();
}
