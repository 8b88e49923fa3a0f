// An outline in the plane, to be asked whether a point lies inside.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

class PolygonCollider2D final : public Component {
    TYPED(PolygonCollider2D, Component, "Engine.PolygonCollider2D")

    void Fields(FieldVisitor& v) override;
    bool OverlapPoint(Vector2 world) const;

    Vector2 offset;
    std::vector<Vector2> points;  // around its object; the last one joins the first
};

}  // namespace engine
