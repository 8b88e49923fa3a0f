/*
 * Meets rays with boxes and carries rays into an object's space and normals back out. IntoObject
 * inverts the matrix once, when it is built; its call operator then uses the rows for each ray.
 * IsFlat has to be asked first, since a flat space leaves the rows at zero.
 */
#include "engine/Ray.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

Ray::Passage Ray::Through(const Bounds& box) const {
    constexpr double Far = std::numeric_limits<double>::infinity();
    const Wide low = Widen(box.Min()), high = Widen(box.Max());
    Passage passage{-Far, Far};
    for (size_t i = 0; i < 3; ++i) {
        // A ray along the sides would divide by zero, so this axis only asks whether the origin
        // lies between them.
        if (direction[i] == 0) {
            if (origin[i] < low[i] || origin[i] > high[i]) return {Far, -Far};
            continue;
        }
        const double a = (low[i] - origin[i]) / direction[i], b = (high[i] - origin[i]) / direction[i];
        passage.enter = std::max(passage.enter, std::min(a, b));
        passage.leave = std::min(passage.leave, std::max(a, b));
    }
    return passage;
}

IntoObject::IntoObject(const Matrix4x4& place) {
    const auto column = [&](size_t i) { return Wide{place.m[0][i], place.m[1][i], place.m[2][i]}; };
    const Wide x = column(0), y = column(1), z = column(2);
    const double volume = Dot(x, Cross(y, z));
    isFlat = volume == 0 || !std::isfinite(volume);
    if (isFlat) return;
    // The inverse's rows: cross products of the columns, divided by the determinant.
    rows = {Cross(y, z), Cross(z, x), Cross(x, y)};
    for (Wide& row : rows)
        for (double& part : row) part /= volume;
    from = column(3);
}

Ray IntoObject::operator()(const Ray& world) const {
    const Wide start = Difference(world.origin, from);
    Ray local;
    for (size_t i = 0; i < 3; ++i) {
        local.origin[i] = Dot(rows[i], start);
        local.direction[i] = Dot(rows[i], world.direction);
    }
    return local;
}

Vector3 IntoObject::NormalInWorld(const Wide& local) const {
    Wide sum{};
    // Rows and columns change places here, which keeps normals upright on unevenly scaled
    // surfaces.
    for (size_t i = 0; i < 3; ++i)
        for (size_t j = 0; j < 3; ++j) sum[i] += rows[j][i] * local[j];
    const double length = std::sqrt(Dot(sum, sum));
    return {float(sum[0] / length), float(sum[1] / length), float(sum[2] / length)};
}

}  // namespace engine
