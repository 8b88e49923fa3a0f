/*
 * Works out where equal cells stand in lines across the scrolling axis. An index is split by the
 * cells per line into a line and a place in it, and PlaceOf turns both into a position that layout
 * and jumps share. The visible range and snapping go the other way, from an offset to a line.
 */
#include "widgets/views/GridView.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/FieldVisitor.h"
#include "ui/layout/ILayoutElement.h"

using engine::Vector2;

namespace Kestrel {

void GridView::Fields(engine::FieldVisitor& v) {
    ListView::Fields(v);
    v("scrollDirection", scrollDirection);
    v("fillDirection", fillDirection);
    v("spacing", spacing);
    v("cellSize", cellSize);
    v("arrangeCount", arrangeCount);
    v("snapping", snapping);
    v("snapSpeed", snapSpeed);
}

Vector2 GridView::CalculateContentSize(int32_t cellCount) const {
    const auto across = float(ArrangeCount());
    // Seven cells, three to a line, need 3 lines; with cells of 100 and gaps of 10 that is 320
    // along the axis.
    const Vector2 counts = WithAlong({across, across}, Axis(), std::ceil(float(cellCount) / across));
    return Scale(cellSize, counts) + Scale(spacing, counts - Vector2{1, 1});
}

ListView::Range GridView::CalculateCurrentActiveCellRange() const {
    const int axis = Axis();
    const float gap = Along(spacing, axis), pitch = Along(Pitch(), axis);
    if (!(pitch > 0 && Along(cellSize, axis) > 0)) return {};
    const double from = Offset(axis), to = from + ViewLength(axis);
    auto index = [this](double line) { return base::TruncToInt(line * ArrangeCount()); };
    return {index(std::floor((from + gap) / pitch)), index(std::floor((to - gap / 2) / pitch) + 1)};
}

Vector2 GridView::PlaceOf(int32_t line, int32_t inLine) const {
    const auto at = float(inLine);
    return Scale(Pitch(), WithAlong({at, at}, Axis(), float(line)));
}
Vector2 GridView::GetCellPositionAtIndex(int32_t index) const {
    return PlaceOf(index / ArrangeCount(), index % ArrangeCount());
}

void GridView::LayoutCell(engine::RectTransform& cell, int32_t index) const {
    const int32_t count = ArrangeCount(), at = index % count;
    Vector2 place = PlaceOf(index / count, fillDirection == FillDirectionEnum::Reverse ? count - 1 - at : at);
    // Anchors count from the lower left corner, so a distance from the top is turned round.
    if (CountsFromTop()) place.y = ContentLength(1) - place.y;
    cell.SetAnchorMin({0, 0});
    cell.SetAnchorMax({0, 0});
    cell.SetPivot({0, CountsFromTop() ? 1.0f : 0.0f});
    cell.SetAnchoredPosition(place);
    cell.SetSizeDelta(cellSize);
}

// To the nearest line, or to the end, where a part of a line may stand before the view.
void GridView::UpdateSnapping() {
    const int axis = Axis();
    const float pitch = Along(Pitch(), axis), end = Hidden(axis);
    if (!snapping || !(pitch > 0) || !(end >= 0)) return;
    const float now = Offset(axis);
    // A line gives way once half its cell has passed: with cells of 100 and gaps of 10, offset 49
    // goes to 0 and 50 goes to 110.
    const float line = std::floor((now + Along(spacing, axis) + Along(cellSize, axis) / 2) / pitch);
    const float whole = std::clamp(line * pitch, 0.0f, end);
    Approach(axis, std::fabs(end - now) < std::fabs(whole - now) ? end : whole, snapSpeed);
}

}  // namespace Kestrel
