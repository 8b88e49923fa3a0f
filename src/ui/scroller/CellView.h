// A cell of the recycling scroller: shows now one entry of its list, now another.
#pragma once

#include "engine/SceneObject.h"

namespace ListScroller::UI {

class CellView : public engine::Component {
    TYPED(CellView, engine::Component, "ListScroller.UI.CellView")

    virtual void RefreshCellView() {}  // its entry has changed

    int32_t dataIndex = -1, cellIndex = -1;

private:
    friend class RecyclingScroller;
    engine::Ref<engine::SceneObject> original;  // that it was cloned from
};

}  // namespace ListScroller::UI
