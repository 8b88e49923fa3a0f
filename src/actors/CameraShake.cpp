/*
 * Shakes a transform along a sine wave that weakens from one shake to the next. The static calls
 * act on a single instance; LateUpdate advances the phase and has Displace offset the transform,
 * and End puts it back and calls the callback. Displace takes the present place as the rest place,
 * so PutBack has to run before it, or the offsets would add up.
 */
#include "actors/CameraShake.h"

#include <cmath>
#include <numbers>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

void CameraShake::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("numberOfShakes", settings.numberOfShakes);
    v("shakeAmount", settings.shakeAmount);
    v("rotationAmount", settings.rotationAmount);
    v("distance", settings.distance);
    v("speed", settings.speed);
    v("decay", settings.decay);
    v("multiplyByTimeScale", settings.multiplyByTimeScale);
}

void CameraShake::OnDestroy() {
    if (instance.Get() == this) instance = nullptr;
}

void CameraShake::Shake(const Callback& callback) {
    Shake(instance ? instance->settings : Settings(), callback);
}
void CameraShake::Shake(const Settings& settings, const Callback& callback) {
    // Nothing will shake, so a caller who waits for the end is told at once.
    if (!instance || !instance->IsActiveAndEnabled()) return callback();
    CameraShake& shake = *instance;
    shake.current = settings;
    shake.shaking = true;
    shake.phase = shake.fadeTime = 0;
    std::exchange(shake.done, callback)();  // of the one that it replaces
}
void CameraShake::CancelShake(float time) {
    if (!instance || !instance->shaking) return;
    if (!(time > 0)) return instance->End();
    instance->fadeTime = instance->fadeLeft = time;
}

void CameraShake::End() {
    PutBack();
    shaking = false;
    // Last, as the callback may start the next shake.
    std::exchange(done, {})();
}

// Unless somebody else has placed it meanwhile.
void CameraShake::PutBack() {
    if (!std::exchange(displaced, false)) return;
    if (Transform().Place() == shakenPlace) Transform().SetPlace(restPlace);
    if (Transform().LocalRotation() == shakenRotation) Transform().SetLocalRotation(restRotation);
}

void CameraShake::Displace(float amount) {
    restPlace = Transform().Place();
    restRotation = Transform().LocalRotation();
    Transform().SetPlace(restPlace + current.shakeAmount * (current.distance * amount));
    Transform().SetLocalRotation(restRotation * engine::Euler(current.rotationAmount * amount));
    // Read back instead of reusing the sums, since PutBack tests for equality.
    shakenPlace = Transform().Place();
    shakenRotation = Transform().LocalRotation();
    displaced = true;
}

void CameraShake::LateUpdate() {
    if (!shaking) return;
    const engine::Time& time = engine::Current().time;
    const float seconds = current.multiplyByTimeScale ? time.delta : time.unscaledDelta;
    phase += current.speed * seconds;
    fadeLeft -= seconds;
    // Full circles so far. With numberOfShakes 2 and speed 10 it ends at 4 pi, after about 1.26
    // seconds; a decay of 0.2 leaves the second shake 0.8 of the strength.
    const float shakes = std::floor(phase / (2 * std::numbers::pi_v<float>));
    if (!(current.speed > 0) || shakes >= float(current.numberOfShakes) || (fadeTime > 0 && fadeLeft <= 0))
        return End();
    const float fade = fadeTime > 0 ? fadeLeft / fadeTime : 1;
    Displace(std::sin(phase) * std::pow(1 - current.decay, shakes) * fade);
}
