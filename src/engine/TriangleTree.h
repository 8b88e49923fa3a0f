// The triangles of a mesh, sorted into boxes so that a ray looks at few of them.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/Ray.h"

namespace engine {

class TriangleTree {
public:
    // Leaves out triangles with corners that aren't there or lie nowhere.
    TriangleTree(std::span<const Vector3> vertices, std::span<const int32_t> triangles);

    const Bounds& Box() const { return box; }

    // The first triangle that the ray meets, from whichever side.
    std::optional<RayContact> Meet(const Ray& ray) const;

private:
    struct Triangle {
        Vector3 a, b, c;
        Bounds Box() const;
    };
    // Of a leaf: `count` triangles from `first` on. Else the first half follows at once, the second at
    // `first`.
    struct Node {
        Bounds box;
        uint32_t first = 0, count = 0;
    };
    void Build(size_t first, size_t count);
    static bool Meets(const Triangle& triangle, const Ray& ray, RayContact& nearest);

    Bounds box;
    std::vector<Triangle> triangles;
    std::vector<Node> nodes;
};

}  // namespace engine
