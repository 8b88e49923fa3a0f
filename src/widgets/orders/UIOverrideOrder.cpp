/*
 * Puts the canvas on its object at the order it is handed, capped at the maximum, and reports how
 * many orders that used up.
 */
#include "widgets/orders/UIOverrideOrder.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

void UIOverrideOrder::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("isSupportClip", isSupportClip);
}

void UIOverrideOrder::SetOverrideOrder(int32_t order, int32_t, int32_t maxOrder, int32_t& incOrder) {
    // Set before the early return, so that without a canvas no order counts as used.
    incOrder = 0;
    const auto canvas = Get<Canvas>();
    if (!canvas) return;
    PassClipping(isSupportClip && IsActiveAndEnabled());  // it may have come since
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(std::min(order, maxOrder));
    incOrder = 1;  // the one after it stays free
}
void UIOverrideOrder::PassClipping(bool value) {
    if (auto canvas = Get<Canvas>()) canvas->SetClippedFromOutside(value);
}
