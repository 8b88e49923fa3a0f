#include "engine/Animation.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using namespace engine;

static void BindOnRequire(script::ClassTree& tree) {
    tree.Class<AnimationClip>().Get<&AnimationClip::length>("length");
}
void BindAnimationClip(script::ClassTree& tree) { tree.PreLoad<AnimationClip, &BindOnRequire>(); }

void BindAnimation(script::ClassTree& tree) {
    tree.Class<Animation>()
        .Var<&Animation::clip>("clip")
        .Fn<&Animation::AddClip>("AddClip")
        .Fn<&Animation::GetClip>("GetClip")
        .Fn<[](Animation& animation) { return animation.Play(); },
            [](Animation& animation, const std::string& name) { return animation.Play(name); }>("Play")
        .Get<&Animation::Playing>("playing");
}

void BindAnimator(script::ClassTree& tree) { tree.Class<Animator>().Var<&Animator::avatar>("avatar"); }
void BindAvatar(script::ClassTree& tree) { tree.Class<Avatar>(); }

static void Override(AnimatorOverrideController& controller, const Ref<AnimationClip>& own,
                     const Ref<AnimationClip>& clip) {
    controller.overrides[own] = clip;
}
void BindAnimatorOverrideController(script::ClassTree& tree) {
    tree.Class<AnimatorOverrideController>().Fn<&Override>("Override");
}
