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
    ray.direction = engine::Difference(at(camera->farClipPlane), ray.origin);
}

std::optional<Vector2> PixelRay::On(const engine::RectTransform& rect) const {
    const engine::IntoObject into(rect.LocalToWorld());
    if (into.IsFlat()) return {};
    const engine::Ray local = into(ray);
    if (local.direction[2] == 0) return {};
    const double way = -local.origin[2] / local.direction[2];
    if (way < 0 && !isOnScreen) return {};
    return Vector2{float(local.origin[0] + local.direction[0] * way),
                   float(local.origin[1] + local.direction[1] * way)};
}
bool PixelRay::Hits(const engine::RectTransform& rect) const {
    const auto at = On(rect);
    const engine::Rect& area = rect.Rect();
    return at && at->x >= area.x && at->x < area.x + area.width && at->y >= area.y &&
           at->y < area.y + area.height;
}

engine::Ref<engine::Camera> RectTransformUtility::CameraOf(const engine::Ref<Canvas>& canvas) {
    if (!canvas) return nullptr;
    const auto root = canvas->RootCanvas();
    return root->Mode() == RenderMode::ScreenSpaceOverlay ? nullptr : root->WorldCamera();
}
std::optional<Vector3> RectTransformUtility::ScreenPointToWorldPoint(
    const engine::RectTransform& rect, Vector2 screenPoint, const engine::Ref<engine::Camera>& camera) {
    const auto at = ScreenPointToLocalPoint(rect, screenPoint, camera);
    if (!at) return {};
    return rect.TransformPoint({at->x, at->y, 0});
}
