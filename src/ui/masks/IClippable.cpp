/*
 * Ties a clippable to the mask that cuts it, keeping its own reference and the mask's target list
 * in step.
 */
#include "ui/masks/IClippable.h"

#include "engine/SceneObject.h"
#include "ui/canvas/Canvas.h"
#include "ui/masks/RectMask2D.h"

using engine::Ref;

Ref<RectMask2D> IClippable::FindMask() {
    const engine::SceneObject& object = AsComponent().Owner();
    return Canvas::EndsClipping(object) ? nullptr : RectMask2D::Above(object);
}

void IClippable::RecalculateClipping() {
    const Ref<RectMask2D> found = AsComponent().IsActiveAndEnabled() ? FindMask() : nullptr;
    if (mask != found || !found) LeaveMask();
    if (!found) return;
    if (!mask) {
        mask = found;
        found->targets.emplace_back(AsComponent().self, this);
    }
    // Set even when the mask is the same, so that the next clipping pass cuts anew.
    found->isStale = true;
}

void IClippable::LeaveMask() {
    // The id is tested first, so that a mask already gone still has its clip taken off.
    if (!mask.InstanceId()) return;
    if (mask) std::erase(mask->targets, Ref<IClippable>(AsComponent().self, this));
    mask = {};
    SetClipRect({}, false);
    SetClippedAway(false);
}
