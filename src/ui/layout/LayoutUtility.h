// The size that a rectangle's components ask for.
#pragma once

#include "engine/Transform.h"

class LayoutUtility {
public:
    static float GetMinSize(const engine::RectTransform& rect, int axis);
    static float GetPreferredSize(const engine::RectTransform& rect,
                                  int axis);  // never less than the minimum
    static float GetFlexibleSize(const engine::RectTransform& rect, int axis);

    // A layout decides on this side, so that others leave it alone.
    static bool IsDriven(const engine::RectTransform& rect, int axis);
};
