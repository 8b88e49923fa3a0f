#include "engine/Collider.h"

#include <algorithm>
#include <limits>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace engine {

void Collider::OnEnable() { Current().physics.colliders.push_back(this); }
void Collider::OnDisable() { std::erase(Current().physics.colliders, this); }

std::vector<RaycastHit> Collider::RaycastAll(Vector3 origin, Vector3 direction, float maxDistance,
                                             int32_t layerMask) {
    std::vector<RaycastHit> hits;
    const float length = direction.Length();
    if (length == 0) return hits;
    direction = direction * (1 / length);
    for (Collider* collider : Current().physics.colliders) {
        if (!(uint32_t(layerMask) >> (collider->Owner().layer & 31) & 1)) continue;
        RaycastHit hit;
        if (!collider->Meets(origin, direction, hit) || hit.distance > maxDistance) continue;
        hit.collider = collider;
        hit.transform = &collider->Transform();
        hit.point = origin + direction * hit.distance;
        hits.push_back(hit);
    }
    return hits;
}

void BoxCollider::Fields(FieldVisitor& v) {
    Collider::Fields(v);
    v("center", center);
    v("size", size);
}

// In the box's own space, where its sides lie along the axes; distances along the ray stay the same there.
bool BoxCollider::Meets(Vector3 origin, Vector3 direction, RaycastHit& hit) const {
    const engine::Transform& place = Transform();
    const Vector3 scale = place.WorldScale();
    if (scale.x == 0 || scale.y == 0 || scale.z == 0) return false;
    const Vector3 from = place.InverseTransformPoint(origin) - center;
    const Vector3 along = place.InverseTransformVector(direction);

    float enter = -std::numeric_limits<float>::infinity(), leave = -enter;
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        const float half = std::abs(size.*axis) / 2, start = from.*axis, step = along.*axis;
        if (step == 0) {
            if (std::abs(start) > half) return false;
            continue;
        }
        const float side = step > 0 ? -1.0f : 1.0f;  // the face that the ray comes to first
        const float in = (side * half - start) / step, out = (-side * half - start) / step;
        if (in > enter) {
            enter = in;
            Vector3 normal;
            normal.*axis = side * (scale.*axis < 0 ? -1.0f : 1.0f);
            hit.normal = place.Rotation() * normal;
        }
        leave = std::min(leave, out);
    }
    hit.distance = enter;
    return enter >= 0 && enter <= leave;
}

}  // namespace engine
