// How a rectangle covers another one.
#pragma once

#include <algorithm>

#include "engine/Math.h"

inline bool IsFlat(const engine::Rect& rect) { return rect.width == 0 || rect.height == 0; }

// How much larger `inner` must be to cover `outer`; neither is flat.
inline float CoverScale(const engine::Rect& inner, const engine::Rect& outer, bool canShrink) {
    auto along = [=](float from, float to) { return canShrink || from < to ? to / from : 1; };
    return std::max(along(inner.width, outer.width), along(inner.height, outer.height));
}
