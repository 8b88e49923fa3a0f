/*
 * Sorts a mesh's triangles into a tree of bounding boxes, once, in the constructor, and then
 * answers ray queries from it. Build reorders the triangles in place so that each node covers one
 * unbroken run of them, and appends the nodes depth first to a single array. Meet walks that array
 * with a stack of its own, skips boxes that the ray misses or enters no nearer than the best hit
 * so far, and hands the triangles of leaves to Meets, which updates that hit.
 */
#include "engine/TriangleTree.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

constexpr size_t LeafSize = 4;

static bool IsSomewhere(Vector3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

// Slightly too large, as halves and sums are rounded.
Bounds TriangleTree::Triangle::Box() const {
    Bounds around{a, {}};
    around.Add({b, {}});
    around.Add({c, {}});
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z})
        around.extents.*axis += 1e-6f * (std::abs(around.center.*axis) + around.extents.*axis);
    return around;
}

TriangleTree::TriangleTree(std::span<const Vector3> vertices, std::span<const int32_t> corners) {
    // Adding 2 to i, rather than subtracting from the size, keeps an empty list from wrapping
    // round. Leftover corners are ignored: 7 corners give at most 2 triangles.
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const auto three = corners.subspan(i, 3);
        if (!std::ranges::all_of(three, [&](int32_t corner) {
                return corner >= 0 && size_t(corner) < vertices.size() &&
                       IsSomewhere(vertices[size_t(corner)]);
            }))
            continue;
        triangles.push_back(
            {vertices[size_t(three[0])], vertices[size_t(three[1])], vertices[size_t(three[2])]});
    }
    if (triangles.empty()) return;
    // Only runs of 5 or more are split, so no half is smaller than 2 and the nodes never outnumber
    // the triangles.
    nodes.reserve(triangles.size());
    Build(0, triangles.size());
    box = nodes.front().box;
}

void TriangleTree::Build(size_t first, size_t count) {
    const auto begin = triangles.begin() + ptrdiff_t(first), end = begin + ptrdiff_t(count);
    Bounds around = begin->Box();
    for (auto one = begin; one != end; ++one) around.Add(one->Box());
    // An index, not a reference, as the recursion below appends to the same array.
    const size_t at = nodes.size();
    nodes.push_back({around, uint32_t(first), uint32_t(count)});
    if (count <= LeafSize) return;

    float Vector3::*axis = &Vector3::x;
    for (float Vector3::*other : {&Vector3::y, &Vector3::z})
        if (around.extents.*other > around.extents.*axis) axis = other;
    const auto middle = begin + ptrdiff_t(count / 2);
    // The sum of the corners orders like their mean. Only the split matters, so neither half is
    // fully sorted.
    std::nth_element(begin, middle, end, [axis](const Triangle& l, const Triangle& r) {
        return l.a.*axis + l.b.*axis + l.c.*axis < r.a.*axis + r.b.*axis + r.c.*axis;
    });
    Build(first, count / 2);
    // The whole first half is stored by now, so the second half's root comes next. With 10
    // triangles the root is 0, the first half takes 1 to 3 and this becomes 4.
    nodes[at].first = uint32_t(nodes.size());
    nodes[at].count = 0;
    Build(first + count / 2, count - count / 2);
}

// The margin keeps a ray from slipping through between two triangles.
bool TriangleTree::Meets(const Triangle& triangle, const Ray& ray, RayContact& nearest) {
    constexpr double Margin = 1e-9;
    const Wide a = Widen(triangle.a), toB = Difference(Widen(triangle.b), a),
               toC = Difference(Widen(triangle.c), a);
    const Wide across = Cross(ray.direction, toC);
    const double volume = Dot(toB, across);
    // Zero for a ray parallel to the triangle's plane and for a triangle without area; dividing by
    // it would be meaningless.
    if (volume == 0) return false;
    const Wide start = Difference(ray.origin, a);
    const double u = Dot(start, across) / volume;
    if (u < -Margin || u > 1 + Margin) return false;
    const Wide up = Cross(start, toB);
    const double v = Dot(ray.direction, up) / volume;
    if (v < -Margin || u + v > 1 + Margin) return false;
    const double distance = Dot(toC, up) / volume;
    // Measured in lengths of ray.direction. Of two equal hits, the one tested first stays.
    if (distance < 0 || distance >= nearest.distance) return false;
    nearest = {distance, Cross(toB, toC)};
    // The normal is turned against the ray, whichever side was hit, and isn't of unit length.
    if (Dot(nearest.normal, ray.direction) > 0)
        for (double& part : nearest.normal) part = -part;
    return true;
}

std::optional<RayContact> TriangleTree::Meet(const Ray& ray) const {
    RayContact nearest{std::numeric_limits<double>::infinity(), {}};
    std::array<uint32_t, 64> waiting;  // halving 2^32 triangles goes no deeper
    size_t count = 0;
    if (!nodes.empty()) waiting[count++] = 0;
    while (count > 0) {
        const uint32_t at = waiting[--count];
        const Node& node = nodes[at];
        const Ray::Passage passage = ray.Through(node.box);
        if (passage.enter > passage.leave || passage.leave < 0 || passage.enter >= nearest.distance) continue;
        if (node.count == 0) {
            // Pushed first, so that the half right after this node is popped first.
            waiting[count++] = node.first;
            waiting[count++] = at + 1;
        }
        for (uint32_t i = 0; i < node.count; ++i) Meets(triangles[node.first + i], ray, nearest);
    }
    if (std::isinf(nearest.distance)) return std::nullopt;
    return nearest;
}

}  // namespace engine
