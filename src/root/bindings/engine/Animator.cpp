#include "engine/Animator.h"

#include "actors/AnimatorEvents.h"
#include "script/Binding.h"

using namespace engine;

// A member that takes a parameter or state by its name or its hash.
template <auto Member, class Key, class... A>
static auto By(Animator& animator, Key key, A... values) {
    return (animator.*Member)(AnimatorKey(key), values...);
}
using Name = const std::string&;

template <class Key>
static bool Play(Animator& animator, Key key, int32_t layer) {
    return animator.Play(key, layer);
}
template <class Key>
static bool PlayFrom(Animator& animator, Key key, int32_t layer, float normalizedTime) {
    return animator.Play(key, layer, normalizedTime);
}

template <AnimatorStateInfo (Animator::*Get)(int32_t)>
static std::shared_ptr<AnimatorStateInfo> State(Animator& animator, int32_t layer) {
    return std::make_shared<AnimatorStateInfo>((animator.*Get)(layer));
}

using Listener = Kestrel::AnimatorExtensions::Listener;
static void WaitEvent(const Animator& animator, Name eventName, const Listener& complete) {
    Kestrel::AnimatorExtensions::WaitEvent(animator, eventName, complete);
}

void BindAnimator(script::ClassTree& tree) {
    tree.Class<Animator>()
        .Var<&Animator::avatar>("avatar")
        .Var<&Animator::speed>("speed")
        .Var<&Animator::cullingMode>("cullingMode")
        .Property<&Animator::Controller, &Animator::SetController>("controller")
        .Get<&Animator::IsInitialized>("isInitialized")
        .Get<&Animator::LayerCount>("layerCount")
        .Fn<&Animator::LayerWeight>("GetLayerWeight")
        .Fn<&Animator::SetLayerWeight>("SetLayerWeight")
        .Fn<[](const std::string& name) { return NameHash(name); }>("StringToHash")
        .Fn<&By<&Animator::GetFloat, int32_t>, &By<&Animator::GetFloat, Name>>("GetFloat")
        .Fn<&By<&Animator::GetInteger, int32_t>, &By<&Animator::GetInteger, Name>>("GetInteger")
        .Fn<&By<&Animator::GetBool, int32_t>, &By<&Animator::GetBool, Name>>("GetBool")
        .Fn<&By<&Animator::SetFloat, int32_t, float>, &By<&Animator::SetFloat, Name, float>>("SetFloat")
        .Fn<&By<&Animator::SetInteger, int32_t, int32_t>, &By<&Animator::SetInteger, Name, int32_t>>(
            "SetInteger")
        .Fn<&By<&Animator::SetBool, int32_t, bool>, &By<&Animator::SetBool, Name, bool>>("SetBool")
        .Fn<&By<&Animator::SetTrigger, int32_t>, &By<&Animator::SetTrigger, Name>>("SetTrigger")
        .Fn<&By<&Animator::ResetTrigger, int32_t>, &By<&Animator::ResetTrigger, Name>>("ResetTrigger")
        .Fn<script::Opt<&Play<int32_t>, -1>, script::Opt<&Play<Name>, -1>, &PlayFrom<int32_t>,
            &PlayFrom<Name>>("Play")
        .Fn<&State<&Animator::CurrentState>>("GetCurrentState")
        .Fn<&State<&Animator::NextState>>("GetNextState")
        .Fn<&Animator::Rebind>("Rebind")
        .Fn<&Animator::Advance>("Advance")
        .Fn<&Kestrel::AnimatorExtensions::ListenEvent>("ListenEvent")
        .Fn<&WaitEvent>("WaitEvent");
}
void BindAnimatorStateInfo(script::ClassTree& tree) {
    tree.Class<AnimatorStateInfo>()
        .Get<&AnimatorStateInfo::shortNameHash>("shortNameHash")
        .Get<&AnimatorStateInfo::speed>("speed")
        .Get<&AnimatorStateInfo::length>("length")
        .Get<&AnimatorStateInfo::normalizedTime>("normalizedTime")
        .Get<&AnimatorStateInfo::loop>("loop");
}
void BindAvatar(script::ClassTree& tree) { tree.Class<Avatar>(); }

void BindRuntimeAnimatorController(script::ClassTree& tree) {
    tree.Class<RuntimeAnimatorController>()
        .Fn<&RuntimeAnimatorController::GetClip>("GetClip")
        .Get<&RuntimeAnimatorController::Clips>("clips");
}
void BindAnimatorController(script::ClassTree& tree) { tree.Class<AnimatorController>(); }

static void Override(AnimatorOverrideController& controller, const Ref<AnimationClip>& own,
                     const Ref<AnimationClip>& clip) {
    controller.overrides[own] = clip;
}
void BindAnimatorOverrideController(script::ClassTree& tree) {
    tree.Class<AnimatorOverrideController>().Fn<&Override>("Override");
}
