/*
 * Builds and combines matrices, turns rotations into angles and back, and derives boxes and
 * frustum planes. Matrices act on column vectors: in a * b the right factor works first, and a
 * translation sits in the last column. Place, Euler, EulerAngles and LookRotation depend on this
 * layout, so they have to change together. The projections look along negative z, and PlanesOf
 * expects their depth range of -1 to 1.
 */
#include "engine/Matrix.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace engine {

static constexpr float Degree = std::numbers::pi_v<float> / 180;

Matrix4x4 Matrix4x4::Zero() {
    Matrix4x4 zero;
    // A new matrix is the identity, so only its diagonal needs clearing.
    for (int i = 0; i < 4; ++i) zero.m[i][i] = 0;
    return zero;
}

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) {
    Matrix4x4 product;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            product.m[row][column] = a.m[row][0] * b.m[0][column] + a.m[row][1] * b.m[1][column] +
                                     a.m[row][2] * b.m[2][column] + a.m[row][3] * b.m[3][column];
    return product;
}

Vector3 Matrix4x4::Direction(Vector3 v) const {
    return {m[0][0] * v.x + m[0][1] * v.y + m[0][2] * v.z, m[1][0] * v.x + m[1][1] * v.y + m[1][2] * v.z,
            m[2][0] * v.x + m[2][1] * v.y + m[2][2] * v.z};
}
Vector3 Matrix4x4::Point(Vector3 p) const { return Direction(p) + Vector3{m[0][3], m[1][3], m[2][3]}; }
Vector3 Matrix4x4::Project(Vector3 p) const {
    float w = m[3][0] * p.x + m[3][1] * p.y + m[3][2] * p.z + m[3][3];
    // A w of 0 has no finite image and yields the origin. Perspective makes w = -z, so a point at
    // z = -5 is divided by 5.
    return w == 0 ? Vector3{} : Point(p) * (1 / w);
}

Matrix4x4 Matrix4x4::Transposed() const {
    Matrix4x4 turned;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) turned.m[column][row] = m[row][column];
    return turned;
}

Matrix4x4 Matrix4x4::Inverse() const {
    // Gauss-Jordan elimination: the left half starts as this matrix, the right half as the
    // identity. The row steps that turn the left half into the identity turn the right half into
    // the inverse.
    double left[4][8];
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            left[row][column] = m[row][column];
            left[row][column + 4] = row == column;
        }
    for (int at = 0; at < 4; ++at) {
        // Taking the largest entry as pivot limits rounding errors and copes with a zero on the
        // diagonal of an invertible matrix, such as one that swaps x and y.
        int best = at;
        for (int row = at + 1; row < 4; ++row)
            if (std::fabs(left[row][at]) > std::fabs(left[best][at])) best = row;
        // No usable pivot is left, as with a scale of 0 on one axis. Only an exact zero counts, so
        // a nearly singular matrix gives very large values.
        if (left[best][at] == 0) return Zero();
        if (best != at) std::swap(left[best], left[at]);
        double by = 1 / left[at][at];
        for (double& value : left[at]) value *= by;
        for (int row = 0; row < 4; ++row) {
            if (row == at) continue;
            // Copied first, because the loop sets left[row][at] to 0 on its way while later
            // columns still need the factor.
            double factor = left[row][at];
            for (int column = 0; column < 8; ++column) left[row][column] -= factor * left[at][column];
        }
    }
    Matrix4x4 inverse;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) inverse.m[row][column] = float(left[row][column + 4]);
    return inverse;
}

Matrix4x4 Matrix4x4::Place(Vector3 position, Quaternion rotation, Vector3 scale) {
    // The columns are the scaled and turned axes, so a point is scaled, then turned, then moved.
    // With scale 2, no rotation and position 5 along x, x = 1 becomes 1 * 2 + 5 = 7.
    Vector3 x = rotation * Vector3{scale.x, 0, 0}, y = rotation * Vector3{0, scale.y, 0},
            z = rotation * Vector3{0, 0, scale.z};
    return {{{x.x, y.x, z.x, position.x},
             {x.y, y.y, z.y, position.y},
             {x.z, y.z, z.z, position.z},
             {0, 0, 0, 1}}};
}

Matrix4x4 Matrix4x4::Orthographic(float left, float right, float bottom, float top, float near, float far) {
    // Opposite borders must differ, or this divides by zero. With near 1 and far 3, z = -1 gives 1
    // - 2 = -1 and z = -3 gives 3 - 2 = 1.
    return {{{2 / (right - left), 0, 0, -(right + left) / (right - left)},
             {0, 2 / (top - bottom), 0, -(top + bottom) / (top - bottom)},
             {0, 0, -2 / (far - near), -(far + near) / (far - near)},
             {0, 0, 0, 1}}};
}

Matrix4x4 Matrix4x4::Perspective(float verticalDegrees, float aspect, float near, float far) {
    // The last row makes w = -z. With near 1 and far 3 the depth entries are -2 and -3: z = -1
    // gives (2 - 3) / 1 = -1, and z = -3 gives (6 - 3) / 3 = 1. With near at 0 every depth would
    // come out as 1.
    float up = 1 / std::tan(verticalDegrees * Degree / 2);
    return {{{up / aspect, 0, 0, 0},
             {0, up, 0, 0},
             {0, 0, -(far + near) / (far - near), -2 * far * near / (far - near)},
             {0, 0, -1, 0}}};
}

Quaternion Euler(Vector3 degrees) {
    auto around = [](float angle, Vector3 axis) {
        float half = angle * Degree / 2, s = std::sin(half);
        return Quaternion{axis.x * s, axis.y * s, axis.z * s, std::cos(half)};
    };
    return around(degrees.y, {0, 1, 0}) * around(degrees.x, {1, 0, 0}) * around(degrees.z, {0, 0, 1});
}

Vector3 EulerAngles(Quaternion q) {
    Matrix4x4 r = Matrix4x4::Place({}, q, {1, 1, 1});
    // In the order y * x * z, m[1][2] is -sin(x). Rounding can push it just past 1, where asin
    // would return NaN, hence the clamp.
    float x = std::asin(std::clamp(-r.m[1][2], -1.0f, 1.0f)), y, z;
    if (std::fabs(r.m[1][2]) < 0.999999f) {
        y = std::atan2(r.m[0][2], r.m[2][2]);
        z = std::atan2(r.m[1][0], r.m[1][1]);
    } else {  // straight up or down: one turn serves for both
        // cos(x) is almost 0 here, so the entries used above hold little but rounding error. With
        // z taken as 0 the first column is (cos y, 0, -sin y).
        y = std::atan2(-r.m[2][0], r.m[0][0]);
        z = 0;
    }
    auto turn = [](float radians) {
        float angle = radians / Degree;
        // Brings negative angles into the range up to 360: -90 comes back as 270.
        return angle < 0 ? angle + 360 : angle;
    };
    return {turn(x), turn(y), turn(z)};
}

Vector3 Normalized(Vector3 v) {
    float length = v.Length();
    return length > 1e-5f ? v * (1 / length) : Vector3{};
}

Quaternion LookRotation(Vector3 forward, Vector3 up) {
    Vector3 z = Normalized(forward);
    if (z == Vector3{}) return {};
    Vector3 x = Normalized(Cross(up, z));
    // up is zero or parallel to forward, so another axis stands in: y, unless forward itself is
    // close to it, then x.
    if (x == Vector3{}) x = Normalized(Cross(std::fabs(z.y) < 0.9f ? Vector3{0, 1, 0} : Vector3{1, 0, 0}, z));
    Vector3 y = Cross(z, x);
    // x, y and z are the columns of the rotation matrix. Each branch divides by s, four times one
    // component of the result, and picks a component that is not near zero. A half turn around y
    // has trace -1, where the first formula would divide by 0; the y branch gets s = 4 and y = 1.
    float trace = x.x + y.y + z.z;
    Quaternion q;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        q = {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    } else if (x.x > y.y && x.x > z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        q = {s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    } else if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        q = {(y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s};
    } else {
        float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
        q = {(z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s};
    }
    return q;
}

void Bounds::Add(const Bounds& other) {
    auto least = [](Vector3 a, Vector3 b) {
        return Vector3{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
    };
    auto most = [](Vector3 a, Vector3 b) {
        return Vector3{std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
    };
    // Both corners are needed before center changes, since Min and Max read it. Spans 0 to 2 and 3
    // to 5 become center 2.5, extents 2.5.
    Vector3 low = least(Min(), other.Min()), high = most(Max(), other.Max());
    center = (low + high) * 0.5f;
    extents = (high - low) * 0.5f;
}

Bounds Bounds::Moved(const Matrix4x4& by) const {
    // Absolute values give the farthest corner along an axis without moving all eight. A box with
    // extents 1 turned 45 degrees around z reaches 0.707 + 0.707 = 1.414 in x and y.
    auto reach = [&](int row) {
        return std::fabs(by.m[row][0]) * extents.x + std::fabs(by.m[row][1]) * extents.y +
               std::fabs(by.m[row][2]) * extents.z;
    };
    return {by.Point(center), {reach(0), reach(1), reach(2)}};
}

FrustumPlanes PlanesOf(const Matrix4x4& vp) {
    FrustumPlanes planes;
    for (int i = 0; i < 6; ++i) {
        // A point is inside where x, y and z lie between -w and w. Even i takes w + row >= 0 and
        // odd i takes w - row >= 0, so i = 0 is left and i = 1 is right.
        const float sign = i % 2 ? -1 : 1;
        const float* row = vp.m[i / 2];
        const float* last = vp.m[3];
        Vector4 p{last[0] + sign * row[0], last[1] + sign * row[1], last[2] + sign * row[2],
                  last[3] + sign * row[3]};
        float length = Vector3{p.x, p.y, p.z}.Length();
        // Unit normals make w a real distance. A zero normal leaves an all-zero plane, which
        // IsOutside never reports as excluding a box.
        float by = length > 0 ? 1 / length : 0;
        planes[size_t(i)] = {p.x * by, p.y * by, p.z * by, p.w * by};
    }
    return planes;
}

}  // namespace engine
