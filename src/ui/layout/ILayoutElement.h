// What the components of a rectangle say about its size, and what lays rectangles out. An axis is 0 for
// widths or 1 for heights.
#pragma once

#include "engine/Math.h"

// Negative: says nothing about it.
struct LayoutSize {
    float min = -1, preferred = -1, flexible = -1;  // flexible: its share of what is left over
};

class ILayoutElement {
public:
    virtual ~ILayoutElement() = default;
    virtual void CalculateLayoutInput(int /*axis*/) {}  // once a rebuild, after those of all children
    virtual LayoutSize GetLayoutSize(int axis) = 0;
    virtual int32_t LayoutPriority() const { return 0; }  // the highest that says something counts
};

// Sizes or places rectangles: its own, or, a layout group, those of its children.
class ILayoutController {
public:
    virtual ~ILayoutController() = default;
    virtual void SetLayout(int axis) = 0;
    virtual bool IsGroup() const { return false; }
};

inline float Along(engine::Vector2 v, int axis) { return axis ? v.y : v.x; }
inline engine::Vector2 WithAlong(engine::Vector2 v, int axis, float value) {
    (axis ? v.y : v.x) = value;
    return v;
}
