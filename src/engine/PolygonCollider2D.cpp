#include "engine/PolygonCollider2D.h"

#include "engine/FieldVisitor.h"
#include "engine/Transform.h"

namespace engine {

void PolygonCollider2D::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("offset", offset);
    v("points", points);
}

// Inside when a line from there to the right crosses the outline an odd number of times.
bool PolygonCollider2D::OverlapPoint(Vector2 world) const {
    std::vector<Vector3> corners;
    for (Vector2 point : points)
        corners.push_back(Transform().TransformPoint({point.x + offset.x, point.y + offset.y, 0}));
    bool isInside = false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector3 a = corners[i], b = corners[(i + 1) % corners.size()];
        if ((a.y > world.y) == (b.y > world.y)) continue;
        isInside ^= world.x < a.x + (world.y - a.y) / (b.y - a.y) * (b.x - a.x);
    }
    return isInside;
}

}  // namespace engine
