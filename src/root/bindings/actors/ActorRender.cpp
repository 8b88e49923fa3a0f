/*
 * Opens an actor's rendering and its animation control to scripts, through one registration
 * function per class. ActorRender covers quality and LOD switches, material overrides, timed
 * effects and ghosts, while ActorAnimController covers clip loading and the animator.
 * SetIsMainRole and SetAnimatorIsAlwaysAnimate exist on both under the same names, and here they
 * are separate calls on separate objects.
 */
#include "actors/ActorRender.h"

#include "actors/ActorAnimController.h"
#include "script/Binding.h"

void BindActorRender(script::ClassTree& tree) {
    // SetIsDisableAllAttachEffects falls back to -1 and SetDyeingColor to none when a script
    // leaves out the last argument. The member pointers are checked by the compiler, so renaming a
    // method in ActorRender breaks the build here, but the quoted names are plain text: changing
    // one still compiles and only fails in the scripts that call it.
    tree.Class<ActorRender>()
        .Fn<&ActorRender::Clear>("Clear")
        .Fn<&ActorRender::Init>("Init")
        .Fn<&ActorRender::SetIgnorePlaneTest>("SetIgnorePlaneTest")
        .Fn<&ActorRender::GetRenderList>("GetRenderList")
        .Fn<&ActorRender::GetRenderers>("GetRenderers")
        .Fn<&ActorRender::GetSkinnedMeshRenderers>("GetSkinnedMeshRenderers")
        .Fn<&ActorRender::SetUseLOD>("SetUseLOD")
        .Fn<&ActorRender::SetUseMeshLODLevel>("SetUseMeshLODLevel")
        .Fn<&ActorRender::SetIsUseLODCulling>("SetIsUseLODCulling")
        .Fn<&ActorRender::SetUseMaterialLODLevel>("SetUseMaterialLODLevel")
        .Fn<&ActorRender::SetAnimatorIsAlwaysAnimate>("SetAnimatorIsAlwaysAnimate")
        .Fn<&ActorRender::SetMaterialQuality>("SetMaterialQuality")
        .Fn<&ActorRender::SetRenderOverrideMaterial>("SetRenderOverrideMaterial")
        .Fn<&ActorRender::GetMaterialsByQuality>("GetMaterialsByQuality")
        .Fn<&ActorRender::SetIsMainRole>("SetIsMainRole")
        .Fn<&ActorRender::PreActiveAnimationClip>("PreActiveAnimationClip")
        .Fn<&ActorRender::SetRenderQueue>("SetRenderQueue")
        .Fn<&ActorRender::SetPostEffect>("SetPostEffect")
        .Fn<&ActorRender::SetIsHdTexture>("SetIsHdTexture")
        .Fn<&ActorRender::SetIsGray>("SetIsGray")
        .Fn<&ActorRender::SetIsMultiColor>("SetIsMultiColor")
        .Fn<&ActorRender::SetIsCastShadow>("SetIsCastShadow")
        .Fn<script::Opt<&ActorRender::SetIsDisableAllAttachEffects, -1>>("SetIsDisableAllAttachEffects")
        .Fn<&ActorRender::StopAllRenderEffects>("StopAllRenderEffects")
        .Fn<&ActorRender::PlayDissolveEffect>("PlayDissolveEffect")
        .Fn<&ActorRender::PlayFadeEffect>("PlayFadeEffect")
        .Fn<&ActorRender::PlayBlinkEffect>("PlayBlinkEffect")
        .Fn<script::Opt<&ActorRender::SetDyeingColor, script::none>>("SetDyeingColor")
        .Fn<&ActorRender::SetForceRendererOff>("SetForceRendererOff")
        .Fn<&ActorRender::TryCreateGhost>("TryCreateGhost")
        .Fn<&ActorRender::ClearGhost>("ClearGhost")
        .Fn<&ActorRender::SetRenderingValue>("SetRenderingValue")
        .Fn<&ActorRender::DebugLog>("DebugLog");
}

void BindActorAnimController(script::ClassTree& tree) {
    using Controller = ActorAnimController;
    // The two properties pair a getter with a setter, so a plain assignment in a script runs
    // controller code: writing animator calls SetAnimator, and reading setting calls GetSetting.
    // Their script names start in lower case, unlike the functions above them.
    tree.Class<Controller>()
        .Fn<&Controller::Clear>("Clear")
        .Fn<&Controller::SetLoadPriority>("SetLoadPriority")
        .Fn<&Controller::SetIsMainRole>("SetIsMainRole")
        .Fn<&Controller::SetAnimatorIsAlwaysAnimate>("SetAnimatorIsAlwaysAnimate")
        .Fn<&Controller::IsActiveClipsAllLoaded>("IsActiveClipsAllLoaded")
        .Fn<&Controller::PreActiveClip>("PreActiveClip")
        .Fn<&Controller::GetAnimationClipLength>("GetAnimationClipLength")
        .Property<&Controller::Animator, &Controller::SetAnimator>("animator")
        .Property<&Controller::GetSetting, &Controller::SetSetting>("setting");
}
