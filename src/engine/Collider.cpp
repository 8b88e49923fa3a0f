/*
 * Enters colliders into the physics world while they are enabled and finds where a ray comes into
 * a box. The number that Add returns has to be kept for Remove.
 */
#include "engine/Collider.h"

#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace engine {

void Collider::OnEnable() { body = Current().physics.Add(*this); }
void Collider::OnDisable() { Current().physics.Remove(body); }

void BoxCollider::Fields(FieldVisitor& v) {
    Collider::Fields(v);
    v("center", center);
    v("size", size);
}

Bounds BoxCollider::LocalBounds() const {
    return {center, {std::abs(size.x) / 2, std::abs(size.y) / 2, std::abs(size.z) / 2}};
}

std::optional<RayContact> BoxCollider::Meet(const Ray& ray) const {
    const Bounds box = LocalBounds();
    const Ray::Passage passage = ray.Through(box);
    // An entry behind the ray's start, or one after its exit, is no contact.
    if (passage.enter < 0 || passage.enter > passage.leave) return std::nullopt;
    const Wide middle = Widen(box.center), half = Widen(box.extents);
    RayContact contact{passage.enter, {}};
    size_t side = 0;  // the axis on whose face the ray comes in
    double nearest = INFINITY;
    for (size_t i = 0; i < 3; ++i) {
        const double at = ray.origin[i] + ray.direction[i] * passage.enter - middle[i];
        const double gap = std::abs(std::abs(at) - half[i]);
        // An axis without movement can't be the one it enters by. For a cube of size 2 at 0 and a
        // ray from z = -5 along +z, enter is 4, z is -1 and its gap 0, so the normal is -1 on z.
        if (ray.direction[i] == 0 || gap >= nearest) continue;
        nearest = gap;
        side = i;
    }
    contact.normal[side] = ray.direction[side] > 0 ? -1 : 1;
    return contact;
}

}  // namespace engine
