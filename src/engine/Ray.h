// Rays, in 64 bits: a probe begins thousands of units above the ground that it is to find to the millimetre.
#pragma once

#include <array>

#include "engine/Matrix.h"

namespace engine {

using Wide = std::array<double, 3>;

inline Wide Widen(Vector3 v) { return {v.x, v.y, v.z}; }
inline double Dot(const Wide& a, const Wide& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
inline Wide Cross(const Wide& a, const Wide& b) {
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}
inline Wide Difference(const Wide& a, const Wide& b) { return {a[0] - b[0], a[1] - b[1], a[2] - b[2]}; }

// In the space of a scaled object the direction is not of length 1, so that distances stay those of the
// world.
struct Ray {
    Wide origin, direction;

    // Where it passes between the box's sides; `leave` is below `enter` when it doesn't.
    struct Passage {
        double enter, leave;
    };
    Passage Through(const Bounds& box) const;
};

struct RayContact {
    double distance;
    Wide normal;  // against the ray, of any length
};

// The way from the world into an object's space.
class IntoObject {
public:
    IntoObject() = default;
    explicit IntoObject(const Matrix4x4& place);

    bool IsFlat() const { return isFlat; }  // nothing can be said of such a space
    Ray operator()(const Ray& world) const;
    Vector3 NormalInWorld(const Wide& local) const;

private:
    std::array<Wide, 3> rows{};
    Wide from{};
    bool isFlat = true;
};

}  // namespace engine
