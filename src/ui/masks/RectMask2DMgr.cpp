/*
 * Runs the clipping pass in a fixed order: changed masks queue the clippables below them, these
 * find their masks, and only then are the enabled masks cut.
 */
#include "ui/masks/RectMask2DMgr.h"

#include "ui/DirtySet.h"
#include "ui/masks/RectMask2D.h"

static DirtySet<RectMask2D, 8> dirtyRectMask2Ds;
static DirtySet<IClippable, 8> dirtyTargets;

void RectMask2DMgr::SetDirty(RectMask2D& mask) { dirtyRectMask2Ds.Add(mask); }
void RectMask2DMgr::SetDirty(IClippable& target) { dirtyTargets.Add(target); }

void RectMask2DMgr::Cull() {
    dirtyRectMask2Ds.Take([](RectMask2D& mask) { mask.Notify2DMaskStateChanged(); });
    dirtyTargets.Take([](IClippable& target) { target.RecalculateClipping(); });
    // A copy, since masks enabled or disabled meanwhile change the list itself.
    for (const auto& mask : std::vector(RectMask2D::All()))
        if (mask && mask->IsActiveAndEnabled()) engine::Guarded([&] { mask->PerformClipping(); });
}
