// The upright box around a rectangle that stands somewhere else, perhaps turned.
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/Matrix.h"

// Takes all four corners through the matrix and keeps the extremes, since after a turn any of them
// may lie outermost. A 2 by 2 square turned by 45 degrees gives about 2.83 by 2.83. Depth is
// dropped.
inline engine::Rect BoxAround(const engine::Rect& rect, const engine::Matrix4x4& place) {
    engine::Vector2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    for (const float x : {rect.x, rect.x + rect.width})
        for (const float y : {rect.y, rect.y + rect.height}) {
            const engine::Vector3 corner = place.Point({x, y, 0});
            low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
        }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}
