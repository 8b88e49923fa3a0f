// Which colliders stand where: squares over the ground, each with the boxes that reach into it, so that a ray
// looks at few of them.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/Ray.h"

namespace engine {

class ColliderGrid {
public:
    void Add(int32_t body, const Bounds& box);
    void Remove(int32_t body, const Bounds& box);  // the box that it stands here with
    void Move(int32_t body, const Bounds& from, const Bounds& to);

    // Adds those that the ray may meet up to this distance, some of them several times.
    void Collect(const Ray& ray, double end, std::vector<int32_t>& bodies) const;

private:
    struct Squares {
        int32_t left, right, near, far;  // each included
        bool operator==(const Squares&) const = default;
    };
    using Bodies = std::vector<int32_t>;

    static std::optional<Squares> SquaresOf(const Bounds& box);  // none for a wide one
    template <class F>
    void ForEach(const std::optional<Squares>& squares, F change);  // `change(bodies)`
    void CollectAll(std::vector<int32_t>& bodies) const;

    std::unordered_map<uint64_t, Bodies> squareDic;
    Bodies wide;                 // reach into too many squares
    Squares used{0, -1, 0, -1};  // around all that ever held something
};

}  // namespace engine
