/*
 * Answers what size a rectangle asks for on an axis, and whether a layout already sets it, from
 * the components at its object and its parent.
 */
#include "ui/layout/LayoutUtility.h"

#include <algorithm>
#include <climits>

#include "engine/SceneObject.h"
#include "ui/layout/ContentSizeFitter.h"
#include "ui/layout/LayoutGroup.h"

// The highest priority with an answer wins, and among equals the larger size. A negative size
// means no answer and leaves the way open to lower priorities: -1 at priority 1 and 40 at priority
// 0 give 40. Without an answer it is 0.
static float Ask(const engine::RectTransform& rect, int axis, float LayoutSize::*part) {
    float found = 0;
    int32_t highest = INT_MIN;
    for (engine::Component* component : rect.Owner().Components()) {
        auto* element = component->IsActiveAndEnabled() ? dynamic_cast<ILayoutElement*>(component) : nullptr;
        if (!element || element->LayoutPriority() < highest) continue;
        const float size = element->GetLayoutSize(axis).*part;
        if (size < 0) continue;
        found = element->LayoutPriority() > highest ? size : std::max(found, size);
        highest = element->LayoutPriority();
    }
    return found;
}

float LayoutUtility::GetMinSize(const engine::RectTransform& rect, int axis) {
    return Ask(rect, axis, &LayoutSize::min);
}
float LayoutUtility::GetPreferredSize(const engine::RectTransform& rect, int axis) {
    return std::max(GetMinSize(rect, axis), Ask(rect, axis, &LayoutSize::preferred));
}
float LayoutUtility::GetFlexibleSize(const engine::RectTransform& rect, int axis) {
    return Ask(rect, axis, &LayoutSize::flexible);
}

// Either an enabled fitter at the object itself decides, or an enabled group at its direct parent,
// unless the object is ignored by layouts.
bool LayoutUtility::IsDriven(const engine::RectTransform& rect, int axis) {
    const engine::SceneObject& object = rect.Owner();
    if (auto fitter = object.Get<ContentSizeFitter>(); fitter && fitter->IsActiveAndEnabled())
        if (fitter->Fit(axis) != ContentSizeFitter::FitMode::Unconstrained) return true;
    if (!object.Parent() || LayoutGroup::IsIgnored(object)) return false;
    auto group = object.Parent()->Get<LayoutGroup>();
    return group && group->IsActiveAndEnabled() && group->SizesChildren(axis);
}
