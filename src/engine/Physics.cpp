/*
 * Keeps a record of each enabled collider and casts rays against these records. Sync takes over a
 * collider's matrix and box and moves it in the grid; until the next one, casts work with the old
 * values. A cast narrows down in steps: the grid names candidates, FindNear tests their world
 * boxes, and Cast asks the remaining colliders themselves. The public casts differ only in the
 * function they hand to Cast, which stores a hit and returns how far to look on. Candidates live
 * in shared members, so that function must not start another cast on the same Physics.
 */
#include "engine/Physics.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Collider.h"
#include "engine/SceneObject.h"

namespace engine {

// What is kept of an enabled collider.
struct Physics::Body {
    Collider* collider;
    // Comes from a counter that only grows, so it ranks colliders whatever their slot numbers are.
    uint64_t order;  // of their enabling
    Bounds world{};  // around it
    IntoObject intoObject{};
    // No transform has an all-zero matrix, so the first Sync can't take the body for unchanged.
    Matrix4x4 place = Matrix4x4::Zero();  // these as they were taken over
    Bounds box{};
};
struct Physics::Near {
    uint64_t order;
    double enter;  // where the ray comes into its box
    const Body* body;
};

Physics::Physics() = default;
Physics::~Physics() = default;

// ---- colliders ----------------------------------------------------------------------------------

int32_t Physics::Add(Collider& collider) {
    const int32_t number = bodies.Add({&collider, ++added});
    Body& body = *bodies.Get(number);
    // Goes in with its empty box first, because Sync moves an entry that the grid must already
    // have.
    grid.Add(number, body.world);
    Sync(number, body);
    return number;
}
void Physics::Remove(int32_t body) {
    // The grid needs the box it was last given, so this comes before the body goes.
    grid.Remove(body, bodies.Get(body)->world);
    bodies.Remove(body);
}

void Physics::Sync(int32_t number, Body& body) {
    const Matrix4x4& now = body.collider->Transform().LocalToWorld();
    const Bounds shape = body.collider->LocalBounds();
    if (now == body.place && shape == body.box) return;
    body.place = now;
    body.box = shape;
    body.intoObject = IntoObject(now);
    Bounds world = shape.Moved(now);
    // Widens the box so that a ray touching the shape can't miss it by a rounding error. With
    // center 100 and extent 1 on an axis, the extent grows by 1e-5 * 102, about 0.001.
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z})  // the sums were rounded
        world.extents.*axis += 1e-5f * (1 + std::abs(world.center.*axis) + world.extents.*axis);
    // The exchange stores the new box and hands the grid the old one, which keeps the two in step.
    grid.Move(number, std::exchange(body.world, world), world);
}

void Physics::SyncTransforms() {
    for (int32_t i = 0; i < bodies.Size(); ++i)
        if (Body* body = bodies.Get(i)) Sync(i, *body);
}

// ---- rays ---------------------------------------------------------------------------------------

void Physics::FindNear(const Ray& ray, double end) const {
    passed.clear();
    found.clear();
    grid.Collect(ray, end, passed);
    for (int32_t number : passed) {
        const Body& body = *bodies.Get(number);
        const Ray::Passage passage = ray.Through(body.world);
        // The line must cross the box, not wholly behind the origin, and reach it before `end`. A
        // negative `enter` passes: the ray then begins inside.
        if (passage.enter <= passage.leave && passage.leave >= 0 && passage.enter <= end)
            found.push_back({body.order, passage.enter, &body});
    }
    if (found.size() < 2) return;
    // A body the grid named twice has two entries of equal order. Sorting brings them together for
    // removal, and also makes hits come in the order of enabling.
    std::ranges::sort(found, {}, &Near::order);
    const auto again = std::ranges::unique(found, {}, &Near::order);
    found.erase(again.begin(), again.end());
}

// `take(hit)` gives the distance up to which further hits are of interest.
template <class Take>
void Physics::Cast(Vector3 origin, Vector3 direction, float maxDistance, int32_t layerMask, Take take) const {
    Ray ray{Widen(origin), Widen(direction)};
    const double length = std::sqrt(Dot(ray.direction, ray.direction));
    // Written this way round to turn away NaN as well as a zero direction, before the division.
    if (!(length > 0)) return;
    for (double& part : ray.direction) part /= length;

    double end = maxDistance;
    FindNear(ray, end);
    for (const auto& [order, enter, body] : found) {
        // `end` may have shrunk since FindNear, so boxes that begin beyond the best hit are
        // skipped without a look at their shape.
        if (enter > end || body->intoObject.IsFlat()) continue;
        Collider& collider = *body->collider;
        // The layer is read from the owner now, so a change of layer needs no sync. Layer 5 passes
        // a mask of 32, since 32 >> 5 is 1.
        if (!(uint32_t(layerMask) >> (collider.Owner().layer & 31) & 1)) continue;
        const auto met = collider.Meet(body->intoObject(ray));
        if (!met || met->distance > end) continue;
        RaycastHit hit{.collider = &collider, .distance = float(met->distance)};
        hit.normal = body->intoObject.NormalInWorld(met->normal);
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
        // Of two hits at equal distance the collider enabled first wins. The limit returned is the
        // unrounded double, not the float in the hit.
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
        // The limit never shrinks, so hits come in the order of enabling, not by distance.
        return double(maxDistance);
    });
    return hits;
}

size_t Physics::Raycast(Vector3 origin, Vector3 direction, std::span<RaycastHit> hits, float maxDistance,
                        int32_t layerMask) const {
    size_t count = 0;
    Cast(origin, direction, maxDistance, layerMask, [&](RaycastHit hit, double) {
        if (count < hits.size()) hits[count++] = std::move(hit);
        // Once the span is full, a limit of -1 turns further hits away. With an empty span the
        // first hit is dropped and the count stays 0.
        return count < hits.size() ? double(maxDistance) : -1;
    });
    return count;
}

}  // namespace engine
