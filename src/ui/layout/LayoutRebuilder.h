// Lays rectangles out: a change is carried up to the outermost layout that it may reach, which is then
// computed anew with all below it.
#pragma once

#include "engine/Transform.h"

class LayoutRebuilder {
public:
    static void MarkLayoutForRebuild(engine::RectTransform& rect);         // with the next canvas pass
    static void ForceRebuildLayoutImmediate(engine::RectTransform& rect);  // at once, itself and below
    static bool RebuildMarked();                                           // false when there was none
};
