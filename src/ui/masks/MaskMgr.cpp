/*
 * Queues masks whose state may have changed; the batch then has the graphics at and below each
 * fetch their materials anew.
 */
#include "ui/masks/MaskMgr.h"

#include "ui/DirtySet.h"
#include "ui/graphics/MaskableGraphic.h"
#include "ui/masks/Mask.h"

static DirtySet<::Mask, 16> dirtyMasks;

void MaskMgr::SetDirty(::Mask& mask) { dirtyMasks.Add(mask); }
void MaskMgr::SetDirty(const MaskableGraphic& graphic) {
    if (auto mask = graphic.Get<::Mask>()) SetDirty(*mask);
}
void MaskMgr::Mask() {
    dirtyMasks.Take([](::Mask& mask) { mask.NotifyStencilStateChanged(); });
}
