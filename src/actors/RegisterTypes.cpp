#include "actors/RegisterTypes.h"

#include "actors/ActorAnimController.h"
#include "actors/ActorAttachEffect.h"
#include "actors/ActorAttachment.h"
#include "actors/ActorFadeout.h"
#include "actors/ActorGhost.h"
#include "actors/ActorRender.h"
#include "actors/AttachObject.h"
#include "actors/BindBones.h"
#include "actors/Bones.h"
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
    types.Add<BindBones>();
    types.Add<Bones>();
    types.Add<BonesIndex>();
    types.Add<RolePreview>();
    types.Add<showbones>();
}
