#include "engine/Physics.h"

#include <algorithm>

#include "engine/Collider.h"
#include "engine/SceneObject.h"

namespace engine {

std::vector<RaycastHit> Physics::RaycastAll(Vector3 origin, Vector3 direction, float maxDistance,
                                            int32_t layerMask) const {
    std::vector<RaycastHit> hits;
    const float length = direction.Length();
    if (length == 0) return hits;
    direction = direction * (1 / length);

    for (Collider* collider : colliders) {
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

std::optional<RaycastHit> Physics::Raycast(Vector3 origin, Vector3 direction, float maxDistance,
                                           int32_t layerMask) const {
    const auto hits = RaycastAll(origin, direction, maxDistance, layerMask);
    const auto nearest =
        std::min_element(hits.begin(), hits.end(),
                         [](const RaycastHit& a, const RaycastHit& b) { return a.distance < b.distance; });
    return nearest == hits.end() ? std::nullopt : std::optional(*nearest);
}

}  // namespace engine
