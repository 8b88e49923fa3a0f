/*
 * Moves screen elements along with world objects, anew in each LateUpdate. UIFollowTarget projects
 * the target to a screen point and that point back onto the plane of its own rectangle, while
 * UIAttachName takes over position and scale directly, without a camera.
 */
#include "widgets/follow/UIFollowTarget.h"

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"
#include "ui/canvas/RectTransformUtility.h"

using engine::Ref;
using engine::Vector3;

void UIFollowTarget::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("followType", type);
}

static std::optional<Vector3> Cover(Vector3 position, engine::Camera& camera, const Ref<Canvas>& canvas,
                                    const engine::RectTransform& rect) {
    const Vector3 onScreen = camera.WorldToScreenPoint(position);
    return RectTransformUtility::ScreenPointToWorldPoint(rect, {onScreen.x, onScreen.y}, canvas);
}
Vector3 UIFollowTarget::CalculateScreenPosition(Vector3 position, const Ref<engine::Camera>& camera,
                                                const Ref<Canvas>& canvas,
                                                const Ref<engine::RectTransform>& transform) {
    return Cover(position, *camera, canvas, *transform).value_or(Vector3{});
}

void UIFollowTarget::LateUpdate() {
    if (!gameCamera) gameCamera = engine::Camera::Main();
    engine::RectTransform* rect = Transform().AsRect();
    // The type is a bit mask, not a running number: with StopType 6, types 2 and 4 stand still and
    // type 1 goes on.
    if (!target || !canvas || !gameCamera || !rect || (type & StopType) > 0) return;
    // When no point is found, the element stays where it was.
    if (const auto place = Cover(target->Position(), *gameCamera, canvas, *rect)) rect->SetPosition(*place);
}

void UIAttachName::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("target", target);
    v("parent", parent);
}
void UIAttachName::LateUpdate() {
    if (target) {
        // Has to return here, or the parent's scale below would make it visible again.
        if (!target->Owner().IsActive()) return Transform().SetLocalScale({0, 0, 0});
        Transform().SetPosition(target->Position());
    }
    if (parent) Transform().SetLocalScale(parent->LocalScale());
}
