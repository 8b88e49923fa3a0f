/*
 * Holds independent components that change their own object's transform, or the animator beside
 * it, a little in each frame. Those that run for a time or towards a target keep their progress in
 * fields, which a call such as Move or Follow starts afresh. Those that follow or look at
 * something work from its current position or rotation, and most do nothing while it is unset.
 */
#include "actors/Motions.h"

#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"
#include "engine/Rotations.h"

using engine::Normalized;
using engine::Vector3;

static float FrameTime() { return engine::Current().time.delta; }

void SelfRotate::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("x", x);
    v("y", y);
    v("z", z);
}

// Reads the fields in every frame, so that a change works at once, unlike in RotateThis.
void SelfRotate::Update() { Transform().Rotate(Vector3{x, y, z} * FrameTime()); }

void RotateThis::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("rotationSpeedX", rotationSpeedX);
    v("rotationSpeedY", rotationSpeedY);
    v("rotationSpeedZ", rotationSpeedZ);
}

void RotateThis::Update() { Transform().Rotate(rotationVec * FrameTime()); }

// ---- CurveMove ----------------------------------------------------------------------------------

void CurveMove::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("elasticX", elasticX);
    v("elasticY", elasticY);
    v("elasticZ", elasticZ);
    v("scale", scale);
}

// A positive total time is what marks a move as running, so with a time of 0 nothing moves and
// moveEnd isn't called. A new move replaces a running one together with its callback.
void CurveMove::Move(Vector3 distance, float time, const Callback& moveEnd) {
    startPos = Transform().Place();
    distanceUnit = distance;
    totalTime = time;
    elapseTime = 0;
    moveEndCallback = moveEnd;
}

void CurveMove::MoveTo(Vector3 targetLocalPosition, float time, const Callback& moveEnd) {
    const Vector3 way = targetLocalPosition - Transform().Place();
    Move({std::fabs(way.x), std::fabs(way.y), std::fabs(way.z)}, time, moveEnd);
}

void CurveMove::Update() {
    if (!IsMoveing()) return;
    elapseTime += FrameTime();
    const float t = elapseTime / totalTime;
    Transform().SetPlace(
        startPos + Scale(distanceUnit, {elasticX.Evaluate(t), elasticY.Evaluate(t), elasticZ.Evaluate(t)}));
    // Sets the size outright rather than scaling what was there; the default curve makes the
    // object grow from nothing to 1.
    Transform().SetLocalScale(Vector3{1, 1, 1} * scale.Evaluate(t));
    if (elapseTime < totalTime) return;
    // Cleared before the callback, because clearing afterwards would cancel a move that it begins.
    elapseTime = totalTime = 0;
    moveEndCallback();  // may begin the next move
}

// ---- DelayAnimator ------------------------------------------------------------------------------

void DelayAnimator::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("delayTime", delayTime);
}

void DelayAnimator::Start() {
    ani = Get<engine::Animator>();
    if (ani) ani->SetEnabled(false);
}

void DelayAnimator::Update() {
    if (!needDelay || !ani) return;
    // Each update counts as one fixed step, however long the frame took: at 0.02, a delay of 5
    // lasts 250 updates.
    startTime += engine::Current().time.fixedDelta;
    if (startTime < delayTime - 1e-6) return;  // a sum of steps may be a little short
    needDelay = false;
    ani->SetEnabled(true);
}

// ---- what follows and looks ---------------------------------------------------------------------

void FollowTarget::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("speedCurve", speedCurve);
    v("speed", speed);
    v("jumpCurve", jumpCurve);
    v("jumpHeight", jumpHeight);
}

void FollowTarget::Follow(const engine::Ref<engine::Transform>& newTarget, const Callback& newComplete) {
    target = newTarget;
    complete = newComplete;
    time = 0;
    normalPosition = Transform().Position();
}

// The path without the hop is kept in normalPosition, so that jump heights don't add up from frame
// to frame. Once the target is no further than one step, the object is put right on it; at speed
// 4, a curve value of 1 and 0.02 seconds, that is 0.08 units.
void FollowTarget::Update() {
    if (!target) return;
    time += FrameTime();
    const Vector3 toTarget = target->Position() - Transform().Position();
    const Vector3 step = Normalized(toTarget) * (speed * speedCurve.Evaluate(time) * FrameTime());
    if (Dot(toTarget, toTarget) > Dot(step, step)) {
        normalPosition = normalPosition + step;
        Transform().SetPosition(normalPosition + Vector3{0, jumpHeight * jumpCurve.Evaluate(time), 0});
        return;
    }
    Transform().SetPosition(target->Position());
    complete();
}

void CameraForward::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("offset", offset);
    v("_focus", Focus);
    v("SlerpSpeed", SlerpSpeed);
}

void CameraForward::LateUpdate() {
    if (!Focus) return;
    const Vector3 direction = Normalized(Focus->Position() + offset - Transform().Position());
    // Covers a share of the remaining turn, so it slows down as it closes in: at the default speed
    // and 0.02 seconds, a hundredth per frame.
    Transform().SetForward(engine::Slerp(Transform().Forward(), direction, FrameTime() * SlerpSpeed));
}

void LockRotation::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("parentTransform", parentTransform);
    v("offY", offY);
}

// The quaternion's component, between -1 and 1, counts as degrees.
void LockRotation::Update() {
    // A component of 1 turns an offY of 90 into a yaw of 89.
    if (parentTransform) Transform().SetRotation(engine::Euler({0, offY - parentTransform->Rotation().y, 0}));
}

namespace Kestrel {

void FollowConstraint::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("target", target);
    v("offset", offset);
    v("rotation", rotation);
}

void FollowConstraint::LateUpdate() {
    if (!target) return;
    Transform().SetRotation(target->Rotation() * engine::Euler(rotation));
    // Turning the offset with the target keeps its side: {0, 0, -5} stays 5 units behind it,
    // whichever way it faces.
    Transform().SetPosition(target->Position() + target->Rotation() * offset);
}

void LookAtConstraint::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("target", target);
}

void LookAtConstraint::LateUpdate() {
    if (target) Transform().LookAt(target->Position());
}

void LookTarget::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("target", target);
}

void LookTarget::Start() {
    if (const auto camera = Get<engine::Camera>()) camera->rendersDepth = true;
}

void LookTarget::LateUpdate() {
    if (target) Transform().LookAt(target->Position());
}

}  // namespace Kestrel

namespace qyv {

void Billboard::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("axis", axis);
    v("cam", cam);
}

// Goes by the camera's direction, not its place, so billboards with the same axis setting stand
// parallel. For a view along {0, -0.6, 0.8}, up gives {0, 0, -1} and billboard {0, 0.6, -0.8}.
Vector3 Billboard::GetAxis(Axis refAxis, const engine::Ref<engine::Camera>& camera) const {
    if (!camera) return {1, 1, 1};
    Vector3 forward = camera->Transform().Forward();
    if (refAxis == Axis::up) forward.y = 0;
    return Normalized(forward * -1);
}

void Billboard::OnWillRenderObject() {
    engine::Graphics& graphics = *engine::Current().graphics;
    // The camera is taken now, while it is the one rendering, but the turn happens later, so both
    // references are checked again then. This overrides the direction that Update chose.
    graphics.BeforeItDraws([self = engine::Ref<Billboard>(this), camera = graphics.RenderingCamera()] {
        if (self && camera) self->Transform().SetForward(self->GetAxis(self->axis, camera));
    });
}

void Billboard::Update() { Transform().SetForward(GetAxis(axis, cam ? cam : engine::Camera::Main())); }

}  // namespace qyv
