/*
 * Lets scripts start and cancel camera shakes and adjust the settings of a CameraShake object.
 * Shake has two forms under one name, a short one with just a callback and a long one with all the
 * shake values. The properties reach into the nested settings through the Get and Set templates.
 */
#include "actors/CameraShake.h"

#include "script/Binding.h"

using Settings = CameraShake::Settings;

// guiShakeModifier is accepted and ignored: it holds its place between decay and
// multiplyByTimeScale, so that the later arguments of a script call still line up. The other seven
// values are passed on by position, so their order in the braces matters.
static void Shake(int32_t numberOfShakes, engine::Vector3 shakeAmount, engine::Vector3 rotationAmount,
                  float distance, float speed, float decay, float /*guiShakeModifier*/,
                  bool multiplyByTimeScale, const Callback& callback) {
    CameraShake::Shake(
        {numberOfShakes, shakeAmount, rotationAmount, distance, speed, decay, multiplyByTimeScale}, callback);
}
static void ShakeByItself(const Callback& callback) { CameraShake::Shake(callback); }

// Field points to a member of Settings, so one template serves several properties:
// Get<&Settings::speed> returns a copy of shake.settings.speed.
template <auto Field>
static auto Get(const CameraShake& shake) {
    return shake.settings.*Field;
}
// T is spelled out where the property is registered, because taking the function's address offers
// no argument to deduce it from.
template <auto Field, class T>
static void Set(CameraShake& shake, T value) {
    shake.settings.*Field = value;
}

void BindCameraShake(script::ClassTree& tree) {
    using script::none;
    using script::Opt;
    // With the callback optional in both forms, ShakeByItself takes no argument or one and the
    // long Shake takes eight or nine, so the argument counts can't clash.
    tree.Class<CameraShake>()
        .Fn<Opt<&ShakeByItself, none>, Opt<&Shake, none>>("Shake")
        .Fn<Opt<&CameraShake::CancelShake, 0>>("CancelShake")
        .Property<&Get<&Settings::numberOfShakes>, &Set<&Settings::numberOfShakes, int32_t>>("numberOfShakes")
        .Property<&Get<&Settings::distance>, &Set<&Settings::distance, float>>("distance")
        .Property<&Get<&Settings::speed>, &Set<&Settings::speed, float>>("speed")
        .Property<&Get<&Settings::decay>, &Set<&Settings::decay, float>>("decay")
        .Var<&CameraShake::instance>("instance");
}
