/*
 * Fits pictures to the screen's proportions and a ground figure to a given size and duration. The
 * two adaptive classes scale their object by Widening, one again and again if asked, the other
 * once at the start. Fazhen stretches its animation to the time it is told, through an animator if
 * it has one and otherwise through the animations below it.
 */
#include "actors/ScreenFitting.h"

#include <cfloat>
#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

using engine::Vector2;
using engine::Vector3;

// How much wider the screen is than a picture of this size on the same height.
static float Widening(Vector2 size) {
    // For a picture of 1920 by 1080 on a screen of 2400 by 1080 this is 2400 / 1920 = 1.25; a
    // narrower screen gives less than 1.
    const engine::Device& device = engine::Current().device;
    return float(device.screenWidth) / (size.x / size.y * float(device.screenHeight));
}

static float HalfTangent(float degrees) { return std::tan(degrees / 2 * 0.017453292f); }

void ScreenAdaptive::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("RawSize", RawSize);
    v("AutoUpdate", AutoUpdate);
    v("RawFieldOfView", RawFieldOfView);
}

void ScreenAdaptive::Start() {
    m_Camera = Owner().GetInParents<engine::Camera>();
    // Kept from the start, so that repeated fitting doesn't multiply its own result.
    m_OriginalScale = Transform().LocalScale();
    Fit();
}

void ScreenAdaptive::LateUpdate() {
    if (AutoUpdate) Fit();
}

void ScreenAdaptive::Fit() {
    if (!m_Camera) return;
    // The height in view grows with this tangent: from 60 to 90 degrees, k is about 1.73.
    const float k = HalfTangent(m_Camera->fieldOfView) / HalfTangent(RawFieldOfView);
    Transform().SetLocalScale({m_OriginalScale.x * k * Widening(RawSize), m_OriginalScale.y * k, 1});
}

void XuanJueBgAdaptive::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("RawImageSize", RawImageSize);
    v("RawScreenSize", RawScreenSize);
}

void XuanJueBgAdaptive::Start() {
    // One size decides whether to scale, the other by how much.
    if (!(Widening(RawImageSize) > 1)) return;
    const Vector3 scale = Transform().LocalScale();
    const float f = Widening(RawScreenSize);
    Transform().SetLocalScale({scale.x * f, scale.y, scale.z * f});
}

// ---- Fazhen -------------------------------------------------------------------------------------

void Fazhen::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("originalSize", originalSize);
    v("animator", animator);
}

// Speed and length are read before Play changes the speed, so each later Play starts from the same
// values.
void Fazhen::Awake() {
    if (!animator) return;
    const engine::AnimatorStateInfo state = animator->CurrentState(0);
    originalSpeed = state.speed;
    originalTime = state.length;
}

void Fazhen::SetSize(Vector2 size) {
    if (size == Vector2{} || originalSize == Vector2{}) return;
    const float across = size.x / originalSize.x, along = size.y / originalSize.y;
    Transform().SetLocalScale({across, along, along});
}

void Fazhen::SetRotateY(float angle) {
    Vector3 angles = engine::EulerAngles(Transform().Rotation());
    angles.y = angle;
    Transform().SetRotation(engine::Euler(angles));
}

// A state of 2 seconds told to take 4 runs at half speed, and with 1 second elapsed it starts at
// 0.25 of its length. Without an animator the elapsed time is not used.
void Fazhen::Play(float elapseTime, float totalTime) {
    if (!animator) {
        if (totalTime != 0) PlayAnimations(totalTime);
    } else if (totalTime > FLT_TRUE_MIN) {
        animator->speed = originalSpeed * (originalTime / totalTime);
        const float elapsed = elapseTime > FLT_TRUE_MIN ? elapseTime : 0;
        animator->Play(animator->CurrentState(0).shortNameHash, 0, elapsed / totalTime);
    }
}

void Fazhen::PlayAnimations(float totalTime) {
    for (const auto& animation : Owner().GetInChildren<engine::Animation>()) {
        for (const auto& state : animation->States()) {
            // The first state's speed serves for all states and later calls, so playing again
            // doesn't scale an already scaled speed.
            if (initSpeed < 0) initSpeed = state->speed;
            state->speed = state->Length() / totalTime * initSpeed;
        }
        animation->Play();
    }
}
