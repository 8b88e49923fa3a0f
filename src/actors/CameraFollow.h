// The world's main camera: circles the followed object as the player swipes and pinches, above the ground.
#pragma once

#include "actors/AttachTransform.h"
#include "engine/AudioListener.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "script/CallbackTypes.h"

// Sits on a rig that carries the camera. It looks at a focal point, an object of its own that goes with the
// target. Angles are (pitch, yaw) in degrees.
class CameraFollow final : public engine::Component {
    TYPED(CameraFollow, engine::Component, "CameraFollow")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { CreateFocalPoint(nullptr); }
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;
    void CallByName(std::string_view method, int32_t argument) override;

    static engine::Ref<CameraFollow> Bind(engine::SceneObject& object) {
        return object.GetOrAdd<CameraFollow>();
    }

    const engine::Ref<engine::Transform>& Target() const { return target; }
    void SetTarget(const engine::Ref<engine::Transform>& value);
    // Given an object, the focal point so far goes; with none it stays where it is.
    void CreateFocalPoint(const engine::Ref<engine::SceneObject>& object);

    float Distance() const { return distance; }
    void SetDistance(float value);
    void SetDistanceChangeCallback(const Callback& callback) { distanceChanged = callback; }
    float FieldOfView() const { return fieldOfView; }
    void SetFieldOfView(float value);
    std::shared_ptr<engine::Tween> DOFieldOfView(float endValue, float duration);
    void SyncFieldOfView();
    void OnAttachCameraSignal();  // hands the camera over to a cut-scene, or takes it back

    void Swipe(float x, float y);
    void SwipeManual(float x, float y);  // answered faster
    void Pinch(float delta);
    void ChangeAngle(engine::Vector2 newAngle);
    void ClampRotationAndDistance();

    // Without easing, each more than the one before.
    void MoveToTarget();
    void SyncRotation();
    void MoveToTargetImmediate();
    void SyncImmediate();
    void SyncImmediateTransform();

    engine::Ref<engine::AudioListener> AudioListener;  // taken along to the target
    engine::Vector3 TargetOffset;
    bool AllowRotation = false, AllowXRotation = false, AllowYRotation = false;
    engine::Vector2 OriginAngle{36, 10};
    engine::Vector2 RotationSensitivity{5, 5};
    float MinPitchAngle = 15, MaxPitchAngle = 55;
    // The rotation takes as long as this angle would at this speed, or longer.
    float RotationSmoothing = 45, RotationSpeed = 90;
    float RotationSpeedXScale = 1;  // on the pitch
    bool AllowZoom = true;
    float MaxDistance = 16, MinDistance = 1;
    float ZoomSmoothing = 10;
    float yawAngleMax = 360;  // a full circle is free, 0 allows no yaw
    // Behind a target that walks away. The threshold is the cosine between the view and the target's own.
    bool AutoRotation = false;
    float AutoRotationThreshold = 0.85f;
    bool StopCameraUpdate = false;
    engine::Vector3 freeCameraLocalPosition{0, 0, -3};  // the camera's, once the rig is disabled

private:
    struct Easing {
        float smoothing = 45, speed = 90;
    };

    engine::Ref<engine::Camera> RigCamera() const;
    engine::Quaternion WantedRotation() const { return engine::Euler({angle.x, angle.y, 0}); }
    void UseConfiguredEasing() { easing = {RotationSmoothing, RotationSpeed}; }
    void ForgetSide();
    void UpdateCamera();
    void EaseRotation(float seconds);

    engine::Ref<engine::Transform> target, focalPoint;
    engine::Ref<engine::Camera> ownCamera;  // both as of its start
    engine::Ref<AttachTransform> attachment;
    float distance = 16, fieldOfView = 45;
    Callback distanceChanged;

    engine::Vector2 angle;
    engine::Quaternion oldRotation;
    float oldDistance = 0;
    Easing easing;

    int32_t lastNor = 0;    // the side to which it last turned by itself; 0: it didn't
    float lateCorrect = 0;  // seconds for which the other side has been asked for
};
