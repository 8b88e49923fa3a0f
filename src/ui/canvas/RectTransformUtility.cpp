/*
 * Turns a screen point into a ray and finds where it meets the plane of a rectangle, in the
 * rectangle's own space or in the world. The constructor chooses the ray by whether there is a
 * camera, and both plane tests reject what lies behind its start only if there is one.
 */
#include "ui/canvas/RectTransformUtility.h"

using engine::Vector2;
using engine::Vector3;

PixelRay::PixelRay(Vector2 screenPoint, const engine::Ref<engine::Camera>& camera) : isOnScreen(!camera) {
    if (isOnScreen) {
        ray = {{screenPoint.x, screenPoint.y, 0}, {0, 0, 1}};
        return;
    }
    const auto at = [&](float depth) {
        return engine::Widen(camera->ScreenToWorldPoint({screenPoint.x, screenPoint.y, depth}));
    };
    ray.origin = at(camera->nearClipPlane);
    // Not normalized: a way of 0 is the near plane and 1 the far one.
    ray.direction = engine::Difference(at(camera->farClipPlane), ray.origin);
}

std::optional<Vector2> PixelRay::On(const engine::RectTransform& rect) const {
    const engine::IntoObject into(rect.LocalToWorld());
    if (into.IsFlat()) return {};
    const engine::Ray local = into(ray);
    // The ray runs along the plane and never crosses it at one point.
    if (local.direction[2] == 0) return {};
    const double way = -local.origin[2] / local.direction[2];
    // Without a camera the ray's start at depth 0 is no eye, so rectangles on either side of it
    // count.
    if (way < 0 && !isOnScreen) return {};
    return Vector2{float(local.origin[0] + local.direction[0] * way),
                   float(local.origin[1] + local.direction[1] * way)};
}
std::optional<Vector3> PixelRay::OnPlaneOf(const engine::Transform& place) const {
    const engine::Wide normal = engine::Widen(place.Forward());
    const double speed = engine::Dot(ray.direction, normal);
    if (speed == 0) return {};
    const double way =
        engine::Dot(engine::Difference(engine::Widen(place.Position()), ray.origin), normal) / speed;
    if (way < 0 && !isOnScreen) return {};
    const auto along = [&](int axis) { return float(ray.origin[axis] + ray.direction[axis] * way); };
    return Vector3{along(0), along(1), along(2)};
}
bool PixelRay::Hits(const engine::RectTransform& rect) const {
    const auto at = On(rect);
    const engine::Rect& area = rect.Rect();
    // The far edges are left out, so of two rectangles that share an edge only one is hit.
    return at && at->x >= area.x && at->x < area.x + area.width && at->y >= area.y &&
           at->y < area.y + area.height;
}

engine::Ref<engine::Camera> RectTransformUtility::CameraOf(const engine::Ref<Canvas>& canvas) {
    if (!canvas) return nullptr;
    // The root's mode and camera decide, even if a nested canvas has others set.
    const auto root = canvas->RootCanvas();
    return root->Mode() == RenderMode::ScreenSpaceOverlay ? nullptr : root->WorldCamera();
}
