/*
 * Breaks the children into rows by their preferred widths. The private SetLayout walks them once
 * and either only measures or hands each full row to LayoutRow, which places it on one axis.
 * CalculateLayoutInput runs the measuring pass and keeps its result in layoutHeight, which middle
 * alignment needs when placing, so measuring has to come first. With lower alignment the walk goes
 * backwards and the rows pile up from the bottom edge.
 */
#include "widgets/layout/FlowLayoutGroup2.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "ui/layout/LayoutUtility.h"

using engine::RectTransform;

namespace Kestrel {

void FlowLayoutGroup2::Fields(engine::FieldVisitor& v) {
    LayoutGroup::Fields(v);
    v("spacing", spacing);
    v("rowAlignment", rowAlignment);
    v("workingRowWidth", workingRowWidth);
    v("minRowWidth", minRowWidth);
    v("rowPadding", rowPadding);
}

bool FlowLayoutGroup2::IsWidthFitted() {
    if (!contentSizeFitter) contentSizeFitter = Get<ContentSizeFitter>();
    return contentSizeFitter &&
           contentSizeFitter->HorizontalFit() != ContentSizeFitter::FitMode::Unconstrained;
}

void FlowLayoutGroup2::CalculateLayoutInput(int axis) {
    LayoutGroup::CalculateLayoutInput(axis);
    if (axis) {
        layoutHeight = SetLayout(1, true);
        return;
    }
    float width = 0;
    for (const auto& child : rectChildren)
        if (child) width = std::max(width, LayoutUtility::GetMinSize(*child, 0));
    width += padding.Both(0);
    // The fitter takes the width from here, so the rows are measured first: that pass fills
    // maxRowWidth.
    if (IsWidthFitted()) {
        layoutHeight = SetLayout(1, true);
        width = std::max({width, minRowWidth, maxRowWidth});
    }
    SetLayoutInputForAxis(width, -1, -1, 0);
}

float FlowLayoutGroup2::SetLayout(int axis, bool layoutInput) {
    std::erase(rectChildren, nullptr);
    const float height = Size().y;
    // Under a fitter the group's own width is a result of the layout and can't say where rows end.
    const float working = IsWidthFitted() ? workingRowWidth : Size().x - padding.Both(0);
    float y = float(IsLowerAlign() ? padding.bottom : padding.top), rowWidth = 0, rowHeight = 0;
    size_t rowIndex = 0;
    Children row;
    LastRowWidth = maxRowWidth = 0;
    auto place = [&](float maxWidth) {
        if (layoutInput) return;
        // y counts from the bottom edge with lower alignment: in a height of 200, with a padding
        // of 10, a first row 30 high gets its top at 160. With middle alignment the whole block is
        // centred, and y runs inside it.
        const float top = IsLowerAlign()    ? height - y - rowHeight
                          : IsMiddleAlign() ? height / 2 - layoutHeight / 2 + y
                                            : y;
        rowWidth -= spacing.x;
        LayoutRow(row, rowWidth, rowHeight, maxWidth, top, axis, rowIndex++);
    };

    const size_t count = rectChildren.size();
    for (size_t i = 0; i < count; ++i) {
        const auto& child = rectChildren[IsLowerAlign() ? count - 1 - i : i];
        // Cut to the row's width, so that a child that is too wide still fits an empty row.
        const float width = std::min(LayoutUtility::GetPreferredSize(*child, 0), working);
        // rowWidth already holds the gap after the last child. With 100 to fill, gaps of 10 and
        // children of 40, two make 100 and the third wraps; place then takes the gap off, and the
        // row is aligned as 90 wide.
        if (rowWidth + width > working) {
            place(working);
            row.clear();
            y += rowHeight + spacing.y;
            rowWidth = rowHeight = 0;
        }
        row.push_back(child);
        rowHeight = std::max(rowHeight, LayoutUtility::GetPreferredSize(*child, 1));
        rowWidth += width + (i + 1 < count ? spacing.x : 0);
        maxRowWidth = std::max(maxRowWidth, rowWidth);
    }
    place(working - (row.size() > 1 ? spacing.x : 0));
    LastRowWidth = std::max(rowWidth, 0.0f);

    const float total = y + rowHeight + float(IsLowerAlign() ? padding.top : padding.bottom);
    if (axis && layoutInput) SetLayoutInputForAxis(total, total, -1, 1);
    return total;
}

void FlowLayoutGroup2::LayoutRow(const Children& contents, float rowWidth, float rowHeight, float maxWidth,
                                 float yOffset, int axis, size_t rowIndex) const {
    // Rows are numbered as they are placed, so with lower alignment the first padding belongs to
    // the bottom row.
    float x = float(padding.left) + (rowIndex < rowPadding.size() ? rowPadding[rowIndex] : 0);
    x += (Transform().AsRect()->SizeDelta().x - rowWidth) * AlignmentOn(0);
    for (size_t i = 0; i < contents.size(); ++i) {
        // Turned round a second time: children taken as 3, 2, 1 stand as 1, 2, 3 again.
        RectTransform& child = *contents[IsLowerAlign() ? contents.size() - 1 - i : i];
        const float width = std::min(LayoutUtility::GetPreferredSize(child, 0), maxWidth);
        const float height = LayoutUtility::GetPreferredSize(child, 1), below = rowHeight - height;
        if (axis == 0) {
            SetChildAlongAxis(child, 0, x, width);
            x += width + spacing.x;
            continue;
        }
        float y = yOffset;
        // Middle alignment of the group goes before rowAlignment. A child 20 high in a row of 50
        // moves down by 15, or by 30 when it stands at the bottom.
        if (IsMiddleAlign() || rowAlignment == RowAnchor::Middle)
            y += below / 2;
        else if (IsLowerAlign() || rowAlignment == RowAnchor::Lower)
            y += below;
        SetChildAlongAxis(child, 1, y, height);
    }
}

}  // namespace Kestrel
