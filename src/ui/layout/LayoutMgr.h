// Collects what changed in the layout, so that each object is laid out anew once a canvas pass at most.
#pragma once

#include "engine/Component.h"
#include "engine/Transform.h"

// A graphic, a layout group, a fitter: whose change may move others.
class ILayoutMarker {
public:
    virtual ~ILayoutMarker() = default;
    virtual engine::Component& AsComponent() = 0;

    int32_t registerFlag = 0;  // a bit for each set in which it waits
};

class LayoutMgr {
public:
    static void SetDirty(ILayoutMarker& marker);
    // The batch: tells what was resized, and lays out what changed. Once a canvas pass, and at once for who
    // needs the sizes that what was changed just now will have.
    static void Layout();

    static inline bool isRebuildingGraphics = false;  // what they change then would never end
    static inline bool isTellingSizes = false;        // that the layout has set itself
};
