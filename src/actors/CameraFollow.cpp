/*
 * Keeps the view that is wanted apart from the one that is shown. Swipe, Pinch and ChangeAngle set
 * the wanted angle and distance; LateUpdate eases oldRotation and oldDistance towards them, places
 * the rig at that distance from the focus and lifts it above the ground. Update may send swipes of
 * its own to swing behind the target. MoveToTargetImmediate copies the wanted values to the shown
 * ones, which leaves nothing to ease. StopCameraUpdate halts both frame methods.
 */
#include "actors/CameraFollow.h"

#include <algorithm>
#include <stdexcept>

#include "actors/CameraCullObjMgr.h"
#include "actors/Ground.h"
#include "core/GameLayers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"

using engine::Quaternion;
using engine::Vector3;

constexpr float AboveGround = 1.5f;
constexpr float SideSeconds = 1.5f;
constexpr Vector3 Forward{0, 0, 1};

static float FrameTime() { return engine::Current().time.delta; }

// Also with limits in the wrong order, in which case the low one counts first.
static float Within(float value, float low, float high) { return value < low ? low : std::min(value, high); }

void CameraFollow::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("Target", target);
    v("FieldOfView", fieldOfView);
    v("AudioListener", AudioListener);
    v("TargetOffset", TargetOffset);
    v("AllowRotation", AllowRotation);
    v("AllowXRotation", AllowXRotation);
    v("AllowYRotation", AllowYRotation);
    v("OriginAngle", OriginAngle);
    v("RotationSensitivity", RotationSensitivity);
    v("MinPitchAngle", MinPitchAngle);
    v("MaxPitchAngle", MaxPitchAngle);
    v("RotationSmoothing", RotationSmoothing);
    v("RotationSpeed", RotationSpeed);
    v("RotationSpeedXScale", RotationSpeedXScale);
    v("AllowZoom", AllowZoom);
    v("MaxDistance", MaxDistance);
    v("MinDistance", MinDistance);
    v("ZoomSmoothing", ZoomSmoothing);
    v("yawAngleMax", yawAngleMax);
    v("AutoRotationThreshold", AutoRotationThreshold);
    v("AutoRotation", AutoRotation);
    v("StopCameraUpdate", StopCameraUpdate);
    v("Distance", distance);
    v("freeCameraLocalPosition", freeCameraLocalPosition);
}

void CameraFollow::Start() {
    angle = OriginAngle;
    oldDistance = distance;
    UseConfiguredEasing();
    SyncRotation();
    ownCamera = RigCamera();
    attachment = Get<AttachTransform>();
    if (!focalPoint) return;
    // Minus, because Forward turned by the rotation points from the rig to the focal point: at
    // angle 0 and distance 16 the rig stands 16 behind it on z.
    Transform().SetPosition(focalPoint->Position() - oldRotation * Forward * distance);
    Transform().LookAt(focalPoint->Position());
}

void CameraFollow::OnDisable() {
    if (const auto camera = RigCamera()) camera->Transform().SetPlace(freeCameraLocalPosition);
    AutoRotation = false;
}
void CameraFollow::OnDestroy() {
    if (focalPoint) engine::Destroy(&focalPoint->Owner());
}

// ---- target and lens ----------------------------------------------------------------------------

void CameraFollow::SetTarget(const engine::Ref<engine::Transform>& value) {
    if (value && value == target) return;
    target = value;
    MoveToTarget();
}

void CameraFollow::CreateFocalPoint(const engine::Ref<engine::SceneObject>& object) {
    const auto next = object ? object : engine::SceneObject::Create("CamerafocalPoint");
    // Compared by owner, so that handing in the current focal object again doesn't destroy it.
    if (object && focalPoint && &focalPoint->Owner() != object.Get()) engine::Destroy(&focalPoint->Owner());
    focalPoint = &next->Transform();
    MoveToTarget();
}

engine::Ref<engine::Camera> CameraFollow::RigCamera() const {
    const auto cameras = Owner().GetInChildren<engine::Camera>(!Owner().IsActive());
    return cameras.empty() ? nullptr : cameras.front();
}
void CameraFollow::SyncFieldOfView() {
    if (const auto camera = RigCamera()) camera->fieldOfView = fieldOfView;
}
void CameraFollow::SetFieldOfView(float value) {
    if (std::exchange(fieldOfView, value) != value) SyncFieldOfView();
}
std::shared_ptr<engine::Tween> CameraFollow::DOFieldOfView(float endValue, float duration) {
    return engine::Current().tweens.To(fieldOfView, endValue, duration,
                                       [self = engine::Ref<CameraFollow>(this)](float value) {
                                           // The tween can outlast the rig.
                                           if (!self) return;
                                           self->fieldOfView = value;
                                           self->SyncFieldOfView();
                                       });
}

void CameraFollow::CallByName(std::string_view method, int32_t) {
    if (method == "OnAttachCameraSignal") OnAttachCameraSignal();
}
void CameraFollow::OnAttachCameraSignal() {
    StopCameraUpdate = !StopCameraUpdate;
    if (!StopCameraUpdate || !attachment) return;
    attachment->SetEnabled(true);
    attachment->target = ownCamera ? &ownCamera->Transform() : nullptr;
}

// ---- what the player asks for -------------------------------------------------------------------

void CameraFollow::SetDistance(float value) {
    distance = value;
    distanceChanged();
}

void CameraFollow::Pinch(float delta) {
    if (!AllowZoom) return;
    // distanceChanged runs twice, first with the raw distance, then with the limited one: from 2
    // with a delta of 50, Distance() gives 0.5 and then the default minimum of 1.
    SetDistance(distance - 0.03f * delta);
    SetDistance(Within(distance, MinDistance, MaxDistance));
}

void CameraFollow::Swipe(float x, float y) {
    if (!AllowRotation) return;
    UseConfiguredEasing();
    if (AllowXRotation) {
        // At the default sensitivity a y of 10 lowers the pitch by 5 degrees. At the lowest pitch
        // the same swipe takes 0.6 off the distance instead. Swiping back first moves out to
        // MaxDistance, and only then does the pitch rise.
        const bool isLowest = angle.x - MinPitchAngle <= 0.1f;
        const bool hasWay =
            (y > 0 && distance - MinDistance > 0.01f) || (y < 0 && MaxDistance - distance > 0.01f);
        if (isLowest && hasWay && AllowZoom)  // down there it goes near and far instead
            Pinch(2 * y);
        else
            angle.x = Within(angle.x - 0.1f * RotationSensitivity.x * y, MinPitchAngle, MaxPitchAngle);
    }
    if (AllowYRotation && yawAngleMax != 0) {
        angle.y += 0.1f * RotationSensitivity.y * x;
        // A yawAngleMax of 120 allows -60 to 60.
        if (yawAngleMax < 360) angle.y = Within(angle.y, -yawAngleMax / 2, yawAngleMax / 2);
    }
}
void CameraFollow::SwipeManual(float x, float y) {
    Swipe(x, y);
    // Has to follow Swipe, which sets the configured easing. The shortest span in EaseRotation
    // falls from 45 / 90 = 0.5 seconds to 180 / 1800 = 0.1, until the next Swipe or ChangeAngle.
    easing = {180, 1800};
}

void CameraFollow::ChangeAngle(engine::Vector2 newAngle) {
    OriginAngle = angle = newAngle;
    UseConfiguredEasing();
    ForgetSide();
}
void CameraFollow::ClampRotationAndDistance() {
    SetDistance(Within(distance, MinDistance, MaxDistance));
    angle.x = Within(angle.x, MinPitchAngle, MaxPitchAngle);
}

// ---- at once ------------------------------------------------------------------------------------

void CameraFollow::MoveToTarget() {
    if (target && focalPoint) focalPoint->SetPosition(target->Position() + target->Rotation() * TargetOffset);
}
void CameraFollow::SyncRotation() { oldRotation = WantedRotation(); }
// Doesn't move the rig itself; UpdateCamera does that from the values set here. Limits in the
// wrong order throw, by then with the focal point and the rotation already changed.
void CameraFollow::MoveToTargetImmediate() {
    MoveToTarget();
    SyncRotation();
    if (MinDistance > MaxDistance)
        throw std::invalid_argument("CameraFollow: MinDistance is greater than MaxDistance");
    oldDistance = Within(distance, MinDistance, MaxDistance);
}
void CameraFollow::SyncImmediate() {
    if (!target) return;
    MoveToTarget();
    ForgetSide();
}
void CameraFollow::SyncImmediateTransform() {
    ForgetSide();
    MoveToTargetImmediate();
    UpdateCamera();
}

// ---- every frame --------------------------------------------------------------------------------

void CameraFollow::ForgetSide() {
    lastNor = 0;
    lateCorrect = 0;
}

// Swings behind a target that walks away. A change of side has to last, or the camera would sway.
void CameraFollow::Update() {
    if (StopCameraUpdate) return;
    CameraCullObjMgr::Instance()->UpdateCull();
    if (!target) return;
    if (!AutoRotation) return ForgetSide();
    if (!AllowYRotation) return;
    const Vector3 way = target->Position() - Transform().Position(), forward = target->Forward();
    // Near enough behind it: the default 0.85 is the cosine of about 32 degrees.
    if (Dot(engine::Normalized(way), forward) >= AutoRotationThreshold) return;

    // The sign tells the side. Looking along +z at a target that faces +x gives -1, so side is 1
    // and the yaw grows towards +x.
    const int32_t side = way.x * forward.z - way.z * forward.x < 0 ? 1 : -1;
    if (lastNor != 0 && side != lastNor) {
        // Only frames that ask for the other side count; a turn to the old side sets the count
        // back to 0.
        lateCorrect += FrameTime();
        if (lateCorrect < SideSeconds) return;
    }
    lastNor = side;
    lateCorrect = 0;
    // With a sensitivity of 5 this makes 0.1 * 5 * 50 = 25 degrees per second.
    Swipe(float(side) * FrameTime() * 50, 0);
}

void CameraFollow::LateUpdate() { UpdateCamera(); }

void CameraFollow::EaseRotation(float seconds) {
    const Quaternion wanted = WantedRotation();
    // Beyond the smoothing angle the speed is constant: 90 degrees away at speed 90 the span is 1
    // second, so a frame of 0.02 turns 1.8 degrees. Within 45 degrees the span stays at 0.5, each
    // such frame turns 4% of the rest, and the movement dies out softly.
    const float span = std::max(engine::Angle(wanted, oldRotation), easing.smoothing) / easing.speed;
    const float part = span > 0 ? seconds / span : 1;
    const Vector3 to = engine::EulerAngles(wanted);
    Vector3 angles = engine::EulerAngles(oldRotation);
    angles.x = engine::LerpAngle(angles.x, to.x, part * RotationSpeedXScale);
    angles.y = engine::LerpAngle(angles.y, to.y, part);
    oldRotation = engine::Euler(angles);
}

void CameraFollow::UpdateCamera() {
    if (StopCameraUpdate || !target) return;
    if (!focalPoint) CreateFocalPoint(nullptr);  // a change of scene has taken it, but not the rig
    const Vector3 focus = target->Position() + TargetOffset;
    focalPoint->SetPosition(focus);
    EaseRotation(FrameTime());
    // At ZoomSmoothing 10 a frame of 0.02 covers a tenth of the rest: from 10 towards 16 it moves
    // 0.6. The limits are applied here because SetDistance doesn't apply them.
    oldDistance +=
        ZoomSmoothing * FrameTime() * (Within(distance, MinDistance, MaxDistance) - oldDistance) * 0.5f;

    Vector3 place = focus - oldRotation * Forward * oldDistance;
    const int32_t solid = actors::LayerMask({GameLayers::Walkable(), GameLayers::Water()});
    // Searches from 1000 down to -1000. Ground at 4 lifts a rig at 5 to 5.5. LookAt comes
    // afterwards, so the view still centres on the focus.
    if (const auto ground = actors::GroundBelow({place.x, 1000, place.z}, 2000, solid))
        place.y = std::max(place.y, ground->y + AboveGround);
    Transform().SetPosition(place);
    Transform().LookAt(focus);
    if (AudioListener) AudioListener->Transform().SetPosition(target->Position());
}
