/*
 * Places cells of differing lengths one after another. MeasureCells must run first: it asks for
 * each size and fills the lengths, offsets and content size that the other methods only read.
 */
#include "widgets/views/LinearView.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "ui/layout/ILayoutElement.h"

using engine::Vector2;

namespace Kestrel {

void LinearView::Fields(engine::FieldVisitor& v) {
    ListView::Fields(v);
    v("scrollDirection", scrollDirection);
    v("spacing", spacing);
}

void LinearView::MeasureCells(int32_t cellCount) {
    const int axis = Axis();
    cellSizeArray.assign(size_t(cellCount), 0);
    cellOffsetArray.assign(size_t(cellCount), 0);
    double sum = 0;
    float across = 0;
    for (size_t i = 0; i < size_t(cellCount); ++i) {
        const Vector2 size = GetCellSizeDel(int32_t(i));
        // A cell of no length counts as absent in HasCell.
        cellSizeArray[i] = std::max(0.0f, Along(size, axis));
        cellOffsetArray[i] = sum;
        sum += std::max(0.0f, cellSizeArray[i] + spacing);  // the search below needs them in order
        across = std::max(across, Along(size, 1 - axis));
    }
    contentSize = WithAlong({across, across}, axis, float(sum));
}

ListView::Range LinearView::CalculateCurrentActiveCellRange() const {
    const double from = Offset(Axis());
    auto firstAt = [this](double at) {
        return int32_t(std::ranges::lower_bound(cellOffsetArray, at) - cellOffsetArray.begin());
    };
    // The cell before the first that starts in view may still reach into it: with offsets 0, 50
    // and 120, a view from 60 to 130 gives cells 1 and 2.
    return {std::max(firstAt(from) - 1, 0), firstAt(from + ViewLength(Axis()))};
}

Vector2 LinearView::GetCellPositionAtIndex(int32_t index) const {
    return WithAlong({}, Axis(), float(cellOffsetArray[size_t(index)]));
}
void LinearView::LayoutCell(engine::RectTransform& cell, int32_t index) const {
    cell.SetAnchorMin({0, 0});
    cell.SetAnchorMax({0, 0});
    cell.SetPivot({0, 0});
    cell.SetAnchoredPosition(GetCellPositionAtIndex(index));
    // Across the axis the cell keeps its own size.
    cell.SetSizeDelta(WithAlong(cell.SizeDelta(), Axis(), cellSizeArray[size_t(index)]));
}

}  // namespace Kestrel
