#include "engine/Physics.h"

#include "engine/Collider.h"
#include "engine/SceneObject.h"

namespace engine {

std::optional<RaycastHit> Physics::Raycast(Vector3 origin, Vector3 direction, float maxDistance,
                                           int32_t layerMask) const {
    const float length = direction.Length();
    if (length == 0) return std::nullopt;
    direction = direction * (1 / length);

    std::optional<RaycastHit> nearest;
    for (Collider* collider : colliders) {
        if (!(uint32_t(layerMask) >> (collider->Owner().layer & 31) & 1)) continue;
        RaycastHit hit;
        if (!collider->Meets(origin, direction, hit) || hit.distance > maxDistance) continue;
        if (nearest && nearest->distance <= hit.distance) continue;
        hit.collider = collider;
        hit.transform = &collider->Transform();
        hit.point = origin + direction * hit.distance;
        nearest = hit;
    }
    return nearest;
}

}  // namespace engine
