#include "engine/Physics.h"

#include "engine/Collider.h"
#include "engine/PhysicsBody.h"
#include "engine/SceneObject.h"

namespace engine {

Physics::Physics() = default;
Physics::~Physics() = default;

void Physics::Body::Sync() {
    const Matrix4x4& now = collider->Transform().LocalToWorld();
    const Bounds shape = collider->LocalBounds();
    if (now == place && shape == box) return;
    place = now;
    box = shape;
    intoObject = IntoObject(now);
    world = shape.Moved(now);
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z})  // the sums were rounded
        world.extents.*axis += 1e-5f * (1 + std::abs(world.center.*axis) + world.extents.*axis);
}

void Physics::SyncTransforms() {
    for (Body& body : bodies) body.Sync();
}

// `take(hit)` gives the distance up to which further hits are of interest.
template <class Take>
void Physics::Cast(Vector3 origin, Vector3 direction, float maxDistance, int32_t layerMask, Take take) const {
    Ray ray{Widen(origin), Widen(direction)};
    const double length = std::sqrt(Dot(ray.direction, ray.direction));
    if (!(length > 0)) return;
    for (double& part : ray.direction) part /= length;

    double end = maxDistance;
    for (const Body& body : bodies) {
        const Ray::Passage passage = ray.Through(body.world);
        if (passage.enter > passage.leave || passage.leave < 0 || passage.enter > end) continue;
        if (body.intoObject.IsFlat()) continue;
        Collider& collider = *body.collider;
        if (!(uint32_t(layerMask) >> (collider.Owner().layer & 31) & 1)) continue;
        const auto met = collider.Meet(body.intoObject(ray));
        if (!met || met->distance > end) continue;
        RaycastHit hit{.collider = &collider, .distance = float(met->distance)};
        hit.normal = body.intoObject.NormalInWorld(met->normal);
        const auto at = [&](size_t i) { return float(ray.origin[i] + ray.direction[i] * met->distance); };
        hit.point = {at(0), at(1), at(2)};
        hit.transform = &collider.Transform();
        end = take(std::move(hit), met->distance);
    }
}

std::optional<RaycastHit> Physics::Raycast(Vector3 origin, Vector3 direction, float maxDistance,
                                           int32_t layerMask) const {
    std::optional<RaycastHit> nearest;
    double distance = 0;
    Cast(origin, direction, maxDistance, layerMask, [&](RaycastHit hit, double met) {
        if (!nearest || met < distance) {
            nearest = std::move(hit);
            distance = met;
        }
        return distance;
    });
    return nearest;
}

std::vector<RaycastHit> Physics::RaycastAll(Vector3 origin, Vector3 direction, float maxDistance,
                                            int32_t layerMask) const {
    std::vector<RaycastHit> hits;
    Cast(origin, direction, maxDistance, layerMask, [&](RaycastHit hit, double) {
        hits.push_back(std::move(hit));
        return double(maxDistance);
    });
    return hits;
}

size_t Physics::Raycast(Vector3 origin, Vector3 direction, std::span<RaycastHit> hits, float maxDistance,
                        int32_t layerMask) const {
    size_t count = 0;
    Cast(origin, direction, maxDistance, layerMask, [&](RaycastHit hit, double) {
        if (count < hits.size()) hits[count++] = std::move(hit);
        return count < hits.size() ? double(maxDistance) : -1;
    });
    return count;
}

}  // namespace engine
