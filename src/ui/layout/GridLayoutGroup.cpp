/*
 * Works in cells: it first asks for a size by the number of columns and rows, then places the
 * children in a block of cells. The width pass only sizes the children, and the height pass places
 * them on both axes. The base class must have collected rectChildren on axis 0 before either is of
 * use.
 */
#include "ui/layout/GridLayoutGroup.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/FieldVisitor.h"

void GridLayoutGroup::Fields(engine::FieldVisitor& v) {
    LayoutGroup::Fields(v);
    v("startCorner", startCorner);
    v("startAxis", startAxis);
    v("cellSize", cellSize);
    v("spacing", spacing);
    v("constraint", constraint);
    v("constraintCount", constraintCount);
}

// Division rounded up: 7 children by 3 make 3 lines.
static int Rounded(int count, int by) { return count / by + (count % by != 0); }

int GridLayoutGroup::Fitting(int axis) const {
    const float pitch = Along(cellSize + spacing, axis);
    // Cells without extent would fit endlessly, and the division below needs a positive pitch.
    if (!(pitch > 0)) return INT32_MAX / 2;
    // One spacing is added because the last cell has none behind it: a width of 320 with cells of
    // 100 and spacing 10 gives 330 / 110, so 3. The small extra keeps an exact fit from being
    // rounded down to one cell fewer.
    const float inner = Along(Size(), axis) - padding.Both(axis) + Along(spacing, axis) + 0.001f;
    return std::max(1, base::TruncToInt(inner / pitch));
}

void GridLayoutGroup::CalculateLayoutInput(int axis) {
    LayoutGroup::CalculateLayoutInput(axis);
    const int count = int(rectChildren.size()), fixed = std::max(1, constraintCount);
    int least, preferred;
    const auto fixedAxis = axis ? Constraint::FixedRowCount : Constraint::FixedColumnCount;
    // With 7 children and 3 fixed columns, the width asks for 3 cells and the height for 3. A
    // flexible grid asks for at least 1 column and prefers 3, the root of 7 rounded up.
    if (constraint == fixedAxis)
        least = preferred = fixed;
    else if (constraint != Constraint::Flexible)
        least = preferred = Rounded(count, fixed);
    else if (axis)  // the width stands by now
        least = preferred = Rounded(count, Fitting(0));
    else
        least = 1, preferred = int(std::ceil(std::sqrt(float(count))));
    auto length = [&](int cells) {
        return padding.Both(axis) + Along(cellSize + spacing, axis) * float(cells) - Along(spacing, axis);
    };
    SetLayoutInputForAxis(length(least), length(preferred), -1, axis);
}

void GridLayoutGroup::SetLayout(int axis) {
    if (!axis) {  // the places need the height as well
        for (const auto& child : rectChildren)
            if (child) child->SetSizeDelta(cellSize);
        return;
    }
    const int count = int(rectChildren.size()), fixed = std::max(1, constraintCount);
    if (!count) return;
    int cells[2] = {Fitting(0), Fitting(1)};
    if (constraint == Constraint::FixedColumnCount) cells[0] = fixed, cells[1] = Rounded(count, fixed);
    if (constraint == Constraint::FixedRowCount) cells[1] = fixed, cells[0] = Rounded(count, fixed);
    // Main is the axis along which a line is filled, other the one on which lines follow each
    // other.
    const int main = startAxis == Axis::Vertical, other = 1 - main;
    // Capped by the count, so that alignment does not reckon with cells that stay empty.
    const int line = std::min(cells[main], count);
    int used[2];
    used[main] = line;
    // A flexible grid aligns by no more lines than fit; children in further lines are still
    // placed, outside that block.
    used[other] = constraint == Constraint::Flexible ? std::min(cells[other], Rounded(count, line))
                                                     : Rounded(count, line);
    // LowerLeft is 2, so it mirrors the rows but not the columns.
    const bool isMirrored[2] = {int(startCorner) % 2 == 1, int(startCorner) / 2 == 1};
    for (int i = 0; i < count; ++i) {
        const auto& child = rectChildren[size_t(i)];
        if (!child) continue;
        int at[2];
        at[main] = i % line;
        at[other] = i / line;
        for (const int side : {0, 1}) {
            if (isMirrored[side]) at[side] = used[side] - 1 - at[side];
            const float pitch = Along(cellSize + spacing, side);
            const float start = GetStartOffset(side, pitch * float(used[side]) - Along(spacing, side));
            SetChildAlongAxis(*child, side, start + pitch * float(at[side]), Along(cellSize, side));
        }
    }
}
