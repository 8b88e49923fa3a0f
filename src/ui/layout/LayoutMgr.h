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
    static void Layout();  // the batch

    static inline bool isRebuildingGraphics = false;  // what they change then would never end
};
