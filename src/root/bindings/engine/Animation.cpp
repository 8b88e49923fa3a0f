#include "engine/Animation.h"

#include "script/Binding.h"

using namespace engine;

static void BindClipOnRequire(script::ClassTree& tree) {
    tree.Class<AnimationClip>().Get<&AnimationClip::length>("length").Get<&AnimationClip::loop>("isLooping");
}
void BindAnimationClip(script::ClassTree& tree) { tree.PreLoad<AnimationClip, &BindClipOnRequire>(); }

static void BindStateOnRequire(script::ClassTree& tree) {
    tree.Class<AnimationState>()
        .Get<&AnimationState::name>("name")
        .Get<&AnimationState::clip>("clip")
        .Get<&AnimationState::Length>("length")
        .Var<&AnimationState::speed>("speed");
}
void BindAnimationState(script::ClassTree& tree) { tree.PreLoad<AnimationState, &BindStateOnRequire>(); }

void BindAnimation(script::ClassTree& tree) {
    tree.Class<Animation>()
        .Var<&Animation::clip>("clip")
        .Var<&Animation::playAutomatically>("playAutomatically")
        .Fn<&Animation::AddClip>("AddClip")
        .Fn<&Animation::GetClip>("GetClip")
        .Fn<&Animation::GetState>("GetState")
        .Fn<[](Animation& animation) { return animation.Play(); },
            [](Animation& animation, const std::string& name) { return animation.Play(name); }>("Play")
        .Fn<&Animation::Stop>("Stop")
        .Get<&Animation::Playing>("playing");
}
