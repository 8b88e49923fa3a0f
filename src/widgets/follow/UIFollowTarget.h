// Keep parts of a screen with what they belong to: name plates, health bars, markers.
#pragma once

#include "engine/Camera.h"
#include "engine/Transform.h"
#include "ui/canvas/Canvas.h"

// Holds its object where a camera of the world sees the target.
class UIFollowTarget final : public engine::Component {
    TYPED(UIFollowTarget, engine::Component, "UIFollowTarget")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override { LateUpdate(); }
    void LateUpdate() override;

    // The point on the rectangle's plane that covers the world's `position`; the origin when there is none.
    static engine::Vector3 CalculateScreenPosition(engine::Vector3 position,
                                                   const engine::Ref<engine::Camera>& camera,
                                                   const engine::Ref<Canvas>& canvas,
                                                   const engine::Ref<engine::RectTransform>& transform);

    static inline int32_t StopType = 0;  // bits of the types that stand still
    int32_t type = 0;
    engine::Ref<engine::Transform> target;
    engine::Ref<engine::Camera> gameCamera;  // none: the main one
    engine::Ref<Canvas> canvas;              // that its object hangs in
};

// Holds its object where the target is, as large as `parent`; without size while the target is inactive.
class UIAttachName final : public engine::Component {
    TYPED(UIAttachName, engine::Component, "UIAttachName")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { LateUpdate(); }
    void LateUpdate() override;

    engine::Ref<engine::Transform> target, parent;
};
