/*
 * Places pages at equal steps along one axis, with the page at rest in the middle of the view. All
 * positions derive from the step, Pitch, and from the offset kept by ListView, so content size,
 * visible range, layout and snapping have to agree on them. Scaling changes only how a page looks
 * and not its place.
 */
#include "widgets/views/PageView.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "core/Extensions.h"
#include "engine/FieldVisitor.h"
#include "ui/layout/ILayoutElement.h"

using engine::RectTransform;
using engine::Vector2;

namespace Kestrel {

void PageView::Fields(engine::FieldVisitor& v) {
    ListView::Fields(v);
    v("pageDirection", pageDirection);
    v("pageSize", pageSize);
    v("spacing", spacing);
    v("pageScale", pageScale);
    v("scaleRange", scaleRange);
    v("snapping", snapping);
    v("snapSpeed", snapSpeed);
}

float PageView::Pitch() const { return Along(pageSize, Axis()) + spacing; }

// The first and the last page reach the middle of the view: an offset is also the way to page 0 from there.
Vector2 PageView::CalculateContentSize(int32_t cellCount) const {
    // With pages of 300, a spacing of 20 and a view of 500, three pages give 500 + 2 * 320 = 1140.
    // The largest offset is then 640, just two steps.
    return WithAlong(pageSize, Axis(), ViewLength(Axis()) + Pitch() * float(std::max(cellCount - 1, 0)));
}

int32_t PageView::PageAt(double offset) const {  // small enough to count on from
    return base::TruncToInt(std::clamp(std::floor((offset + spacing / 2) / Pitch()), -1e9, 1e9));
}
ListView::Range PageView::CalculateCurrentActiveCellRange() const {
    const float page = Along(pageSize, Axis()), view = ViewLength(Axis());
    // Negated so that NaN is refused along with zero, before PageAt divides by the step.
    if (!(Pitch() > 0 && page > 0)) return {};
    // Where the view begins, measured from the start of page 0. In the example above, offset 0
    // gives -100 and the range -1 to 2, its end excluded; it may thus reach past the real pages.
    const double from = Offset(Axis()) - (view - page) / 2;
    return {PageAt(from), PageAt(from + view - spacing) + 1};
}
int32_t PageView::ActiveCellsMiddleIndex() {
    return IsReady() && Pitch() > 0 ? PageAt(Offset(Axis()) + Along(pageSize, Axis()) / 2) : 0;
}

Vector2 PageView::GetCellPositionAtIndex(int32_t index) const {
    return WithAlong({}, Axis(), Pitch() * float(index));
}
void PageView::LayoutCell(RectTransform& cell, int32_t index) const {
    cell.SetAnchorMin({0, 0});
    cell.SetAnchorMax({0, 0});
    cell.SetPivot({0.5f, 0.5f});
    cell.SetAnchoredPosition(GetCellPositionAtIndex(index) +
                             WithAlong(pageSize * 0.5f, Axis(), ViewLength(Axis()) / 2));
    cell.SetSizeDelta(pageSize);
}

void PageView::UpdateCell(RectTransform& cell) const {
    if (!(scaleRange > 0)) return;
    const auto center =
        Axis() ? &RectTransformExtensions::GetWorldCenterY : &RectTransformExtensions::GetWorldCenterX;
    const float distance = std::fabs(center(cell) - center(View()));
    // With the default values a page 50 away gets 1 / 1.25 = 0.8, and one 200 away would get 0.5
    // but is held at 0.7.
    const float scale = std::max(pageScale, 1 / (distance / scaleRange + 1));
    cell.SetLocalScale({scale, scale, scale});
}

void PageView::UpdateSnapping() {
    if (!snapping || !(Pitch() > 0)) return;
    const float page = std::nearbyint(Offset(Axis()) / Pitch());  // half way: the even one
    // The inner max keeps the bounds in order when the list is empty.
    Approach(Axis(), std::clamp(page, 0.0f, float(std::max(CellCount - 1, 0))) * Pitch(), snapSpeed);
}

}  // namespace Kestrel
