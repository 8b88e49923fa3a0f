// Boxes in the plane that notice when another one enters them.
#pragma once

#include <set>
#include <utility>
#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

class Collider2D final : public Component {
    TYPED(Collider2D, Component, "Engine.BoxCollider2D")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    Rect WorldBox() const;  // its axes stay those of the world

    Vector2 offset, size{1, 1};
};

class Triggers2D {
public:
    // After each fixed step: OnTriggerEnter2D comes to both objects of every pair that began to overlap.
    void Step();

private:
    friend class Collider2D;
    using Pair = std::pair<int32_t, int32_t>;  // instance ids, the lower first

    std::vector<Collider2D*> colliders;  // the enabled ones
    std::set<Pair> overlapping;
};

}  // namespace engine
