/*
 * Blends and compares places, directions and rotations. Quaternion results pass through Mix, which
 * brings them back to length 1, so callers may hand it weights that don't add up to 1. Turning a
 * vector is built on the quaternion versions: FromTo finds the whole turn and Slerp takes a part
 * of it.
 */
#include "engine/Rotations.h"

#include <algorithm>
#include <cmath>

namespace engine {

static float Within(float part) { return std::clamp(part, 0.0f, 1.0f); }

float Lerp(float from, float to, float part) { return from + (to - from) * Within(part); }
Vector3 Lerp(Vector3 from, Vector3 to, float part) { return from + (to - from) * Within(part); }
float LerpAngle(float from, float to, float part) {
    // From 350 to 10 the remainder is 20, not -340, so half way gives 360; the result isn't
    // wrapped.
    return from + std::remainder(to - from, 360.0f) * Within(part);
}

Vector3 MoveTowards(Vector3 from, Vector3 to, float farthest) {
    const Vector3 way = to - from;
    const float length = way.Length();
    return length <= farthest || length == 0 ? to : from + way * (farthest / length);
}

static float Dot(Quaternion a, Quaternion b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

static Quaternion Mix(Quaternion a, float partOfA, Quaternion b, float partOfB) {
    const Quaternion sum{a.x * partOfA + b.x * partOfB, a.y * partOfA + b.y * partOfB,
                         a.z * partOfA + b.z * partOfB, a.w * partOfA + b.w * partOfB};
    const float length = std::sqrt(Dot(sum, sum));
    if (length == 0) return {};
    return {sum.x / length, sum.y / length, sum.z / length, sum.w / length};
}

Quaternion Unit(Quaternion rotation) { return Mix(rotation, 1, {}, 0); }

Quaternion Slerp(Quaternion from, Quaternion to, float part) {
    part = Within(part);
    // A quaternion and its negative are the same rotation; flipping the sign when the cosine is
    // negative takes the shorter way.
    const float cosine = Dot(from, to), sign = cosine < 0 ? -1 : 1;
    if (std::fabs(cosine) > 0.9995f) return Mix(from, 1 - part, to, part * sign);  // too close for sines
    const float angle = std::acos(std::fabs(cosine));
    // The usual division by the sine of the angle is left to Mix.
    return Mix(from, std::sin((1 - part) * angle), to, std::sin(part * angle) * sign);
}

Vector3 Slerp(Vector3 from, Vector3 to, float part) {
    const float length = from.Length(), lastLength = to.Length();
    if (length < 1e-5f || lastLength < 1e-5f) return Lerp(from, to, part);
    const Vector3 direction = Slerp(Quaternion{}, FromTo(from, to), part) * (from * (1 / length));
    return direction * Lerp(length, lastLength, part);
}

Quaternion FromTo(Vector3 from, Vector3 to) {
    const Vector3 a = Normalized(from), b = Normalized(to);
    const float cosine = Dot(a, b);
    if (cosine < -0.999999f) {  // half a turn, around whatever stands across
        // The cross product vanishes for parallel vectors, so the y axis steps in when a lies
        // close to the x axis.
        const Vector3 axis =
            Normalized(Cross(std::fabs(a.x) < 0.9f ? Vector3{1, 0, 0} : Vector3{0, 1, 0}, a));
        return {axis.x, axis.y, axis.z, 0};
    }
    const Vector3 axis = Cross(a, b);
    // Normalizing this halves the angle: for a right angle the axis has length 1 and w is 1, so
    // both become 0.707, the sine and cosine of 45 degrees.
    return Mix({axis.x, axis.y, axis.z, 1 + cosine}, 1, {}, 0);
}

float Angle(Quaternion a, Quaternion b) {
    // Rounding can lift the product above 1, where acos gives no number.
    const float cosine = std::min(std::fabs(Dot(a, b)), 1.0f);
    return cosine > 0.999999f ? 0 : 2 * std::acos(cosine) * 57.29578f;
}

bool AreNear(Vector3 a, Vector3 b) {
    const Vector3 way = a - b;
    return Dot(way, way) < 1e-10f;
}

}  // namespace engine
