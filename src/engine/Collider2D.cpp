/*
 * Finds the pairs of boxes that have begun to overlap since the last step and tells both objects.
 * Enabled colliders stand in a shared list; Step takes their world boxes, sweeps them from left to
 * right and compares the pairs with those of the step before.
 */
#include "engine/Collider2D.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace engine {

void Collider2D::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("offset", offset);
    v("size", size);
}

void Collider2D::OnEnable() { Current().triggers.colliders.push_back(this); }
void Collider2D::OnDisable() { std::erase(Current().triggers.colliders, this); }

Rect Collider2D::WorldBox() const {
    // The offset follows the whole transform, but the size takes only the scale, without its sign:
    // size 1 at scale -2 is 2 wide.
    Vector3 centre = Transform().TransformPoint({offset.x, offset.y, 0}), scale = Transform().WorldScale();
    float width = std::abs(size.x * scale.x), height = std::abs(size.y * scale.y);
    return {centre.x - width / 2, centre.y - height / 2, width, height};
}

static void Tell(const Ref<Collider2D>& collider, const Ref<Collider2D>& other) {
    // An earlier handler of the same step may have destroyed either one.
    if (!collider || !other) return;
    // Goes over a copy, since a handler may add or remove components.
    for (Component* component : std::vector(collider->Owner().Components()))
        if (component->IsActiveAndEnabled()) Guarded([&] { component->OnTriggerEnter2D(other); });
}

void Triggers2D::Step() {
    struct Placed {
        Rect box;
        Ref<Collider2D> collider;
    };
    std::vector<Placed> placed;
    for (Collider2D* collider : colliders) placed.push_back({collider->WorldBox(), collider});
    // Sorted by left edge, the inner loop can stop at the first box that starts at or beyond the
    // right edge. For a box from 0 to 2, one at 1 is tested and one at 2 ends the search.
    std::sort(placed.begin(), placed.end(),
              [](const Placed& a, const Placed& b) { return a.box.x < b.box.x; });

    std::set<Pair> now;
    std::vector<std::pair<Ref<Collider2D>, Ref<Collider2D>>> entered;
    for (size_t i = 0; i < placed.size(); ++i)
        for (size_t j = i + 1; j < placed.size() && placed[j].box.x < placed[i].box.x + placed[i].box.width;
             ++j) {
            const auto& [a, first] = placed[i];
            const auto& [b, second] = placed[j];
            // Boxes that only touch don't overlap.
            if (a.y >= b.y + b.height || b.y >= a.y + a.height) continue;
            Pair pair = std::minmax(first.InstanceId(), second.InstanceId());
            now.insert(pair);
            if (!overlapping.contains(pair)) entered.emplace_back(first, second);
        }
    overlapping = std::move(now);
    // Handlers run after the sweep, when the pairs are stored, so they can enable or disable
    // colliders without disturbing it.
    for (const auto& [first, second] : entered) {
        Tell(first, second);
        Tell(second, first);
    }
}

}  // namespace engine
