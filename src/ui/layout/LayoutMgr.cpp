#include "ui/layout/LayoutMgr.h"

#include "engine/SceneObject.h"

static constexpr int32_t Waits = 64;
static std::vector<engine::Ref<ILayoutMarker>> dirtyMarkers;

void LayoutMgr::SetDirty(ILayoutMarker& marker) {
    if (isRebuildingGraphics || marker.registerFlag & Waits) return;
    marker.registerFlag |= Waits;
    dirtyMarkers.emplace_back(marker.AsComponent().self, &marker);
}

void LayoutMgr::Layout() {
    for (const auto& marker : std::exchange(dirtyMarkers, {}))
        if (marker) marker->registerFlag &= ~Waits;
}
