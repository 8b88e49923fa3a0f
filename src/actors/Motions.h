// Small components that spin, move and turn the object they sit on.
#pragma once

#include "engine/AnimationCurve.h"
#include "engine/Animator.h"
#include "engine/Camera.h"
#include "script/CallbackTypes.h"

class SelfRotate final : public engine::Component {
    TYPED(SelfRotate, engine::Component, "SelfRotate")

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

    float x = 0, y = 0, z = 0;  // degrees a second, around its own axes
};

class RotateThis final : public engine::Component {
    TYPED(RotateThis, engine::Component, "RotateThis")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override { rotationVec = {rotationSpeedX, rotationSpeedY, rotationSpeedZ}; }
    void Update() override;

    float rotationSpeedX = 90, rotationSpeedY = 0, rotationSpeedZ = 0;  // as of its start

private:
    engine::Vector3 rotationVec;
};

// Along a curve for each axis, with a fourth for the size.
class CurveMove final : public engine::Component {
    TYPED(CurveMove, engine::Component, "CurveMove")

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

    void Move(engine::Vector3 distance, float time, const Callback& moveEnd);
    // Always in the positive directions, as far as the target is away on each axis.
    void MoveTo(engine::Vector3 targetLocalPosition, float time, const Callback& moveEnd);
    bool IsMoveing() const { return totalTime > 0; }
    void StopMove() { totalTime = 0; }

    engine::AnimationCurve elasticX = Linear(), elasticY = Linear(), elasticZ = Linear(), scale = Linear();

private:
    static engine::AnimationCurve Linear() { return engine::AnimationCurve({{0, 0, 1, 1}, {1, 1, 1, 1}}); }

    engine::Vector3 startPos, distanceUnit;
    float elapseTime = 0, totalTime = 0;
    Callback moveEndCallback;
};

// Lets the animator beside it begin later.
class DelayAnimator final : public engine::Component {
    TYPED(DelayAnimator, engine::Component, "DelayAnimator")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void Update() override;

    float delayTime = 5;

private:
    double startTime = 0;
    bool needDelay = true;
    engine::Ref<engine::Animator> ani;
};

// Hops to a target.
class FollowTarget final : public engine::Component {
    TYPED(FollowTarget, engine::Component, "FollowTarget")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { time = 0; }
    void Update() override;
    void OnDisable() override { complete = {}; }

    void Follow(const engine::Ref<engine::Transform>& newTarget, const Callback& newComplete);

    engine::AnimationCurve speedCurve, jumpCurve;  // over the seconds since it set out
    float speed = 1, jumpHeight = 1;

private:
    engine::Ref<engine::Transform> target;
    Callback complete;  // in every frame in which it is there
    engine::Vector3 normalPosition;
    float time = 0;
};

class CameraForward final : public engine::Component {
    TYPED(CameraForward, engine::Component, "CameraForward")

    void Fields(engine::FieldVisitor& v) override;
    void LateUpdate() override;

    engine::Vector3 offset;
    engine::Ref<engine::Transform> Focus;
    float SlerpSpeed = 0.5f;
};

// Keeps its object upright, at a yaw that hardly follows the parent's turns.
class LockRotation final : public engine::Component {
    TYPED(LockRotation, engine::Component, "LockRotation")

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

    void SetParentTransform(const engine::Ref<engine::Transform>& value) { parentTransform = value; }
    void SetOffY(float value) { offY = value; }

private:
    engine::Ref<engine::Transform> parentTransform;
    float offY = 0;  // degrees
};

namespace Kestrel {

class FollowConstraint final : public engine::Component {
    TYPED(FollowConstraint, engine::Component, "Kestrel.FollowConstraint")

    void Fields(engine::FieldVisitor& v) override;
    void LateUpdate() override;

    engine::Ref<engine::Transform> target;
    engine::Vector3 offset, rotation;  // in the target's space; degrees
};

class LookAtConstraint final : public engine::Component {
    TYPED(LookAtConstraint, engine::Component, "Kestrel.LookAtConstraint")

    void Fields(engine::FieldVisitor& v) override;
    void LateUpdate() override;

    engine::Ref<engine::Transform> target;
};

// For a camera, which then renders its depth, too.
class LookTarget final : public engine::Component {
    TYPED(LookTarget, engine::Component, "Kestrel.LookTarget")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void LateUpdate() override;

    engine::Ref<engine::Transform> target;
};

}  // namespace Kestrel

namespace qyv {

// Turns its object to the camera that draws it.
class Billboard final : public engine::Component {
    TYPED(Billboard, engine::Component, "qyv.Billboard")

    enum class Axis : int32_t { up, billboard };  // upright, or square to the view

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;
    void OnWillRenderObject() override;

    engine::Vector3 GetAxis(Axis refAxis, const engine::Ref<engine::Camera>& camera) const;

    Axis axis = Axis::up;
    engine::Ref<engine::Camera> cam;  // none: the main camera
};

}  // namespace qyv
