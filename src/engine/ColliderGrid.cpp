/*
 * Sorts colliders into squares on the x-z plane and gathers candidates for a ray from the squares
 * that it passes. Height is ignored here, so the caller still has to test each candidate. Boxes
 * that are too large or too far out go into one wide list, which every ray gets. Add, Remove and
 * Move derive the squares from the box alone, so a body must be removed with a box that yields the
 * squares it was added to.
 */
#include "engine/ColliderGrid.h"

#include <algorithm>
#include <cmath>

namespace engine {

static constexpr double Side = 16;           // of a square, in metres
static constexpr int32_t MostSquares = 64;   // of one collider
static constexpr double Farthest = 1 << 24;  // metres; all beyond counts as wide
static constexpr double Margin = 1e-6;       // for rays along a border

// Rounds down rather than towards zero: -0.5 belongs to square -1, not to 0.
static int32_t SquareAt(double place) { return int32_t(std::floor(place / Side)); }
// The inner casts keep a negative z from spilling its sign bits into the half that holds x.
static uint64_t KeyOf(int32_t x, int32_t z) { return uint64_t(uint32_t(x)) << 32 | uint32_t(z); }

// ---- boxes --------------------------------------------------------------------------------------

std::optional<ColliderGrid::Squares> ColliderGrid::SquaresOf(const Bounds& box) {
    const Vector3 low = box.Min(), high = box.Max();
    // Written as a negation so that a coordinate that is no number counts as wide too. The limit
    // keeps square numbers within about 2^20 either way, so the casts and the count can't
    // overflow.
    for (float place : {low.x, low.z, high.x, high.z})
        if (!(std::abs(place) < Farthest)) return std::nullopt;
    const Squares squares{SquareAt(low.x), SquareAt(high.x), SquareAt(low.z), SquareAt(high.z)};
    const int64_t count = int64_t(squares.right - squares.left + 1) * int64_t(squares.far - squares.near + 1);
    // A box from 0 to 100 on both axes takes 7 × 7 = 49 squares and fits; one from 0 to 200 takes
    // 13 × 13 = 169 and is wide.
    if (count > MostSquares) return std::nullopt;
    return squares;
}

template <class F>
void ColliderGrid::ForEach(const std::optional<Squares>& squares, F change) {
    if (!squares) return change(wide);
    // The lookup creates a square that isn't there yet; one that becomes empty stays in the map.
    for (int32_t x = squares->left; x <= squares->right; ++x)
        for (int32_t z = squares->near; z <= squares->far; ++z) change(squareDic[KeyOf(x, z)]);
}

void ColliderGrid::Add(int32_t body, const Bounds& box) {
    const auto squares = SquaresOf(box);
    ForEach(squares, [body](Bodies& bodies) { bodies.push_back(body); });
    if (!squares) return;
    // right below left marks that nothing has been added yet. The area only grows: Remove leaves
    // it alone, and wide boxes don't count towards it.
    const bool isFirst = used.right < used.left;
    used = isFirst ? *squares
                   : Squares{std::min(used.left, squares->left), std::max(used.right, squares->right),
                             std::min(used.near, squares->near), std::max(used.far, squares->far)};
}

void ColliderGrid::Remove(int32_t body, const Bounds& box) {
    // The last body fills the gap, so the order in a square isn't kept. The body must be listed in
    // each of these squares, because the search result is used directly.
    ForEach(SquaresOf(box), [body](Bodies& bodies) {
        *std::ranges::find(bodies, body) = bodies.back();
        bodies.pop_back();
    });
}

void ColliderGrid::Move(int32_t body, const Bounds& from, const Bounds& to) {
    // Most small moves end here. Two wide boxes compare equal as well, since both have no squares.
    if (SquaresOf(from) == SquaresOf(to)) return;
    Remove(body, from);
    Add(body, to);
}

// ---- rays ---------------------------------------------------------------------------------------

namespace {

struct Range {
    double from, until;

    // Keeps what lies between two places on an axis.
    void Clip(double origin, double direction, double low, double high) {
        if (direction == 0) {
            // `from` starts at 0 and only rises, so -1 makes the range empty for good.
            if (origin < low || origin > high) until = -1;
            return;
        }
        const double a = (low - origin) / direction, b = (high - origin) / direction;
        // With a negative direction the high border comes first, hence the min and max.
        from = std::max(from, std::min(a, b));
        until = std::min(until, std::max(a, b));
    }
    bool IsEmpty() const { return !(from <= until); }
    // The squares that are passed on an axis.
    std::pair<int32_t, int32_t> Passed(double origin, double direction) const {
        // Without movement on this axis `until` plays no part, so it may be infinite for a
        // vertical ray. On a border the margin yields the squares on both sides.
        if (direction == 0) return {SquareAt(origin - Margin), SquareAt(origin + Margin)};
        const double a = origin + direction * from, b = origin + direction * until;
        return {SquareAt(std::min(a, b) - Margin), SquareAt(std::max(a, b) + Margin)};
    }
};

}  // namespace

void ColliderGrid::CollectAll(std::vector<int32_t>& found) const {
    for (const auto& [key, bodies] : squareDic) found.insert(found.end(), bodies.begin(), bodies.end());
}

void ColliderGrid::Collect(const Ray& ray, double end, std::vector<int32_t>& found) const {
    // Wide bodies come first, as they count even when the ray misses the used area.
    found.insert(found.end(), wide.begin(), wide.end());
    const auto [x, y, z] = ray.origin;
    const auto [alongX, alongY, alongZ] = ray.direction;
    Range over{0, end};
    // Clipping to the used area also bounds the loops below for a very long or endless ray.
    over.Clip(x, alongX, used.left * Side - Margin, (used.right + 1) * Side + Margin);
    over.Clip(z, alongZ, used.near * Side - Margin, (used.far + 1) * Side + Margin);
    if (over.IsEmpty()) return;

    const auto [left, right] = over.Passed(x, alongX);
    const auto [near, far] = over.Passed(z, alongZ);
    // A straight line passes about as many squares as it crosses columns and rows together. If
    // that is more than the map holds, as with 150 against 40, going through the whole map is
    // cheaper.
    if (size_t(right - left) + size_t(far - near) > squareDic.size()) return CollectAll(found);
    for (int32_t column = left; column <= right; ++column) {
        // Cuts the ray to one column, then takes the rows it passes there. From x = 8, z = 8 along
        // (1, 0.5), column 1 lasts from distance 8 to 24, where z goes from 12 to 20: rows 0 and
        // 1.
        Range within = over;
        within.Clip(x, alongX, column * Side - Margin, (column + 1) * Side + Margin);
        if (within.IsEmpty()) continue;
        const auto [first, last] = within.Passed(z, alongZ);
        for (int32_t row = first; row <= last; ++row) {
            const auto bodies = squareDic.find(KeyOf(column, row));
            if (bodies != squareDic.end())
                found.insert(found.end(), bodies->second.begin(), bodies->second.end());
        }
    }
}

}  // namespace engine
