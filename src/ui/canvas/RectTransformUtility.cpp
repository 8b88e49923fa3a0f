#include "ui/canvas/RectTransformUtility.h"

#include <cmath>
#include <numbers>

#include "engine/Engine.h"

using engine::Vector2;
using engine::Vector3;

struct Ray {
    Vector3 origin, direction;
};

static Ray ThroughPixel(const engine::Camera& camera, Vector2 pixel) {
    const engine::Device& device = engine::Current().device;
    const float halfHeight = camera.orthographic
                                 ? camera.orthographicSize
                                 : std::tan(camera.fieldOfView * std::numbers::pi_v<float> / 360);
    const float unit = 2 * halfHeight / float(device.screenHeight);
    const Vector3 offset{(pixel.x - float(device.screenWidth) / 2) * unit,
                         (pixel.y - float(device.screenHeight) / 2) * unit, 0};
    const engine::Transform& eye = camera.Transform();
    if (camera.orthographic) return {eye.Position() + eye.Rotation() * offset, eye.Forward()};
    return {eye.Position(), eye.Rotation() * (offset + Vector3{0, 0, 1})};
}

std::optional<Vector3> RectTransformUtility::ScreenPointToWorldPoint(const engine::RectTransform& rect,
                                                                     Vector2 screenPoint,
                                                                     const engine::Ref<Canvas>& canvas) {
    if (!canvas || !canvas->WorldCamera()) return Vector3{screenPoint.x, screenPoint.y, 0};
    const Ray ray = ThroughPixel(*canvas->WorldCamera(), screenPoint);
    const Vector3 normal = rect.Forward();
    const float slope = Dot(ray.direction, normal);
    const float distance = slope == 0 ? -1 : Dot(rect.Position() - ray.origin, normal) / slope;
    if (distance < 0) return {};
    return ray.origin + ray.direction * distance;
}
