// The value types of the scene: vectors, rotations, colours, rectangles.
#pragma once

#include <cmath>
#include <cstdint>

namespace engine {

struct Vector2 {
    float x = 0, y = 0;
    bool operator==(const Vector2&) const = default;
    friend Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vector2 operator*(Vector2 a, float s) { return {a.x * s, a.y * s}; }
    friend Vector2 Scale(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;
    bool operator==(const Vector3&) const = default;
    friend Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vector3 operator*(Vector3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
    friend Vector3 Scale(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    friend float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    // Swapping the arguments flips the sign. For (1, 0, 0) and (0, 1, 0) only a.x * b.y is not
    // zero, which gives (0, 0, 1).
    friend Vector3 Cross(Vector3 a, Vector3 b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    float Length() const { return std::sqrt(x * x + y * y + z * z); }
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vector4&) const = default;
};

// The default is the rotation that changes nothing. Nothing here restores unit length, which
// turning a vector relies on.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;
    bool operator==(const Quaternion&) const = default;
    // The product turns by b first and then by a, so the order of the factors matters.
    friend Quaternion operator*(Quaternion a, Quaternion b) {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }
    // Equals q * v * q.Inverse() for a unit q, with less arithmetic. A quarter turn around z, (0,
    // 0, 0.707, 0.707), takes (1, 0, 0) to t = (0, 1.414, 0); v + t * w is (1, 1, 0), the last
    // term is (-1, 0, 0), and the sum is (0, 1, 0).
    friend Vector3 operator*(Quaternion q, Vector3 v) {
        Vector3 axis{q.x, q.y, q.z}, t = Cross(axis, v) * 2;
        return v + t * q.w + Cross(axis, t);
    }
    Quaternion Inverse() const { return {-x, -y, -z, w}; }  // of a unit rotation
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
};

}  // namespace engine
