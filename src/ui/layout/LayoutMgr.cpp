/*
 * Takes the components marked dirty, turns them into roots for LayoutRebuilder and has those
 * rebuilt. Layout repeats this for at most three rounds, telling the new sizes after each, because
 * hearing them can mark more.
 */
#include "ui/layout/LayoutMgr.h"

#include "engine/Engine.h"
#include "ui/DirtySet.h"
#include "ui/layout/LayoutGroup.h"
#include "ui/layout/LayoutRebuilder.h"

static DirtySet<ILayoutMarker, 64> dirtyMarkers;

void LayoutMgr::SetDirty(ILayoutMarker& marker) {
    if (!isRebuildingGraphics) dirtyMarkers.Add(marker);
}

static bool LayOut() {
    LayoutGroup::CheckChildren();
    std::unordered_set<engine::SceneObject*> markLayoutForRebuildCache;
    dirtyMarkers.Take([&](ILayoutMarker& marker) {
        engine::Component& component = marker.AsComponent();
        engine::RectTransform* rect = component.Transform().AsRect();
        // Several markers on one object climb to the same root, so one of them is enough.
        if (rect && markLayoutForRebuildCache.insert(&component.Owner()).second)
            LayoutRebuilder::MarkLayoutForRebuild(*rect);
    });
    return LayoutRebuilder::RebuildMarked();
}

// What was resized may hold layouts of its own. One that never comes to rest goes on in the next pass.
void LayoutMgr::Layout() {
    static bool isRunning = false;
    // A call from within a running layout returns at once; its marks wait for a later round or
    // pass.
    if (isRebuildingGraphics || std::exchange(isRunning, true)) return;
    engine::Current().TellRects();
    for (int i = 0; i < 3 && LayOut(); ++i) {
        isTellingSizes = true;
        engine::Current().TellRects();
        isTellingSizes = false;
    }
    isRunning = false;
}
