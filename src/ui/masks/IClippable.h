// Something that the nearest rectangle mask above cuts off: graphics, and what draws in the UI beside them.
#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

class RectMask2D;

class IClippable {
public:
    virtual ~IClippable() = default;
    virtual engine::Component& AsComponent() = 0;

    // In the root canvas's space. Not valid: nothing is cut off any more.
    virtual void SetClipRect(const engine::Rect& clipRect, bool validRect) = 0;
    // Whether it stands wholly outside the mask.
    virtual void SetClippedAway(bool /*isClippedAway*/) {}

    // Looks for its mask anew. Whoever implements it has this done, by RectMask2DMgr::SetDirty, when it is
    // enabled or hangs elsewhere, and leaves the mask when it is disabled.
    void RecalculateClipping();
    void LeaveMask();

    int32_t registerFlag = 0;  // a bit for each set in which it waits

protected:
    virtual engine::Ref<RectMask2D> FindMask();  // null: it isn't cut off

private:
    engine::Ref<RectMask2D> mask;
};
