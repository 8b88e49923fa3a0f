// Matrices and boxes of the scene's space, and what cameras and lights make of them.
#pragma once

#include <array>

#include "engine/Math.h"

namespace engine {

struct Matrix4x4 {
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};  // [row][column]

    bool operator==(const Matrix4x4&) const = default;
    Vector4 Column(int i) const { return {m[0][i], m[1][i], m[2][i], m[3][i]}; }
    Vector3 Point(Vector3 p) const;      // without the division of a projection
    Vector3 Direction(Vector3 v) const;  // places play no part
    Vector3 Project(Vector3 p) const;    // with it
    Matrix4x4 Inverse() const;           // all zero when there is none
    Matrix4x4 Transposed() const;

    static Matrix4x4 Zero();
    static Matrix4x4 Place(Vector3 position, Quaternion rotation, Vector3 scale);
    // Depth from -1 (near) to 1 (far).
    static Matrix4x4 Orthographic(float left, float right, float bottom, float top, float near, float far);
    static Matrix4x4 Perspective(float verticalDegrees, float aspect, float near, float far);
};
Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);

// Degrees, applied around z, then x, then y.
Quaternion Euler(Vector3 degrees);
Vector3 EulerAngles(Quaternion rotation);
Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0});
Vector3 Normalized(Vector3 v);  // zero stays zero

struct Bounds {
    Vector3 center, extents;  // extents: half the size

    bool operator==(const Bounds&) const = default;
    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    void Add(const Bounds& other);
    Bounds Moved(const Matrix4x4& by) const;  // the box around the moved box

    template <class V>
    void Fields(V& v) {
        v("center", center);
        v("extents", extents);
    }
};

// Left, right, bottom, top, near, far: (normal, distance), normals pointing inward.
using FrustumPlanes = std::array<Vector4, 6>;
FrustumPlanes PlanesOf(const Matrix4x4& viewProjection);

inline bool IsOutside(const Vector4& plane, const Bounds& box) {
    float reach = std::fabs(plane.x) * box.extents.x + std::fabs(plane.y) * box.extents.y +
                  std::fabs(plane.z) * box.extents.z;
    return plane.x * box.center.x + plane.y * box.center.y + plane.z * box.center.z + plane.w + reach < 0;
}
inline bool Intersects(const FrustumPlanes& planes, const Bounds& box) {
    for (const Vector4& plane : planes)
        if (IsOutside(plane, box)) return false;
    return true;
}

}  // namespace engine
