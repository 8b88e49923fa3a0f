/*
 * Scales an object by the distance between its target and the main camera. LateUpdate counts down
 * to the component's turn; then UpdateDistance checks whether either has moved, and UpdateScale
 * picks a size that Apply sets at once or a fade nears frame by frame. Sort follows each change of
 * scale, to keep the canvas order in step. The enabled components share totalCount, so each
 * further one makes them look less often.
 */
#include "widgets/follow/UIFollowDistance.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"
#include "ui/canvas/Canvas.h"

using engine::Vector3;

void UIFollowDistanceAnimationCurve::Fields(engine::FieldVisitor& v) {
    engine::DataAsset::Fields(v);
    v("curve", curve);
}

void UIFollowDistance::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("minDistance", minDistance);
    v("maxDistance", maxDistance);
    v("animationCurve", animationCurve);
    v("fadeTime", fadeTime);
}

void UIFollowDistance::OnEnable() {
    // Spreads the work: three enabled in a row start with 1, 2 and 3, and then each looks every
    // third frame, in a frame of its own.
    updateNumber = ++totalCount;
    lastTargetPos = lastCameraPos = {};
}
void UIFollowDistance::OnDisable() {
    --totalCount;
    timer = -1;
}

void UIFollowDistance::SetDistance(float& distance, float value) {
    if (std::exchange(distance, value) != value) UpdateScale(false);
}
void UIFollowDistance::SetTargetTransform(const engine::Ref<engine::Transform>& value) {
    targetTransform = value;
    if (!value) return;
    lastTargetPos = value->Position();
    UpdateScale(true);
}

void UIFollowDistance::LateUpdate() {
    if (--updateNumber <= 0) {
        UpdateDistance();
        updateNumber = totalCount;
    }
    if (timer <= 0) return;
    timer -= engine::Current().time.delta;
    // Starts from the present scale, not from where the fade began: with fadeTime 0.5 and frames
    // of 0.1, it goes 0.2 of the way, then 0.4 of what is left.
    Transform().SetLocalScale(
        engine::Slerp(Transform().LocalScale(), localScale, (fadeTime - timer) / fadeTime));
    Sort();
}

void UIFollowDistance::UpdateDistance() {
    const auto camera = engine::Camera::Main();
    if (!targetTransform || !camera) return Apply({1, 1, 1});
    const Vector3 target = targetTransform->Position(), eye = camera->Transform().Position();
    if (engine::AreNear(target, lastTargetPos) && engine::AreNear(eye, lastCameraPos)) return;
    lastTargetPos = target;
    lastCameraPos = eye;
    UpdateScale(false);
}

void UIFollowDistance::UpdateScale(bool imminently) {
    const auto camera = engine::Camera::Main();
    if (!targetTransform || !camera) return;
    const Vector3 way = targetTransform->Position() - camera->Transform().Position();
    const float distance = way.Length();
    if (Dot(way, camera->Transform().Forward()) < 0 || distance > maxDistance) return Apply({0, 0, 0});
    if (distance <= minDistance) return Apply({1, 1, 1});

    static const engine::AnimationCurve Default = UIFollowDistanceAnimationCurve::Falling();
    // The returns above leave minDistance < distance <= maxDistance, so the divisor is above zero.
    // Between 10 and 30, a distance of 15 gives 0.25.
    const float part = (distance - minDistance) / (maxDistance - minDistance);
    const float size =
        std::clamp((animationCurve ? animationCurve->curve : Default).Evaluate(part), 0.0f, 1.0f);
    const Vector3 scale{size, size, size};
    if (imminently || fadeTime <= 0 || Transform().LocalScale().x == 0) return Apply(scale);
    localScale = scale;
    // A running fade only gets a new goal; restarting it whenever the target moves would keep
    // putting off its end.
    if (timer <= 0) timer = fadeTime;
}

void UIFollowDistance::Apply(Vector3 scale) {
    // Ends a running fade, which would otherwise write over this scale in the next frame.
    timer = -1;
    localScale = scale;
    Transform().SetLocalScale(scale);
    Sort();
}
void UIFollowDistance::Sort() {
    const auto canvas = Get<Canvas>();
    const float size = Transform().LocalScale().x;
    if (!canvas || std::abs(size - sortedSize) < 0.001f) return;
    sortedSize = size;
    const auto around = Owner().Parent() ? Owner().Parent()->Get<Canvas>() : nullptr;
    canvas->SetOverrideSorting(true);
    // A size of 0.75 lies 750 above the surrounding canvas.
    canvas->SetSortingOrder((around ? around->SortingOrder() : 0) + base::TruncToInt(size * 1000));
}
