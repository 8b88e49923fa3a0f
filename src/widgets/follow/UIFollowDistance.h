// Makes a part of a screen smaller the farther its target is, and puts the larger ones above the others.
#pragma once

#include "engine/AnimationCurve.h"
#include "engine/Asset.h"
#include "engine/Transform.h"

class UIFollowDistanceAnimationCurve final : public engine::DataAsset {
    TYPED(UIFollowDistanceAnimationCurve, engine::DataAsset, "UIFollowDistanceAnimationCurve")

    void Fields(engine::FieldVisitor& v) override;

    // The size, from the least to the greatest distance.
    engine::AnimationCurve curve = Falling();
    static engine::AnimationCurve Falling() { return engine::AnimationCurve({{0, 1}, {1, 0}}); }
};

class UIFollowDistance final : public engine::Component {
    TYPED(UIFollowDistance, engine::Component, "UIFollowDistance")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void LateUpdate() override;
    void OnDisable() override;

    float MinDistance() const { return minDistance; }  // up to it in full size
    void SetMinDistance(float value) { SetDistance(minDistance, value); }
    float MaxDistance() const { return maxDistance; }  // hidden beyond it
    void SetMaxDistance(float value) { SetDistance(maxDistance, value); }
    const engine::Ref<engine::Transform>& TargetTransform() const { return targetTransform; }
    void SetTargetTransform(const engine::Ref<engine::Transform>& value);

private:
    void SetDistance(float& distance, float value);
    void UpdateDistance();
    void UpdateScale(bool imminently);
    void Apply(engine::Vector3 scale);
    void Sort();

    engine::Ref<engine::Transform> targetTransform;
    float minDistance = 0, maxDistance = 0;
    engine::Ref<UIFollowDistanceAnimationCurve> animationCurve;  // none: one as it is made
    float fadeTime = 0.5f;                                       // from one size to another

    engine::Vector3 lastTargetPos, lastCameraPos;  // for which it has its size
    engine::Vector3 localScale;                    // that it is to have
    float timer = -1;                              // what is left of a fade
    float sortedSize = -1;                         // for which its canvas has its order
    int32_t updateNumber = 0;                      // frames until it looks at the distance again
    static inline int32_t totalCount = 0;          // all enabled ones take turns
};
