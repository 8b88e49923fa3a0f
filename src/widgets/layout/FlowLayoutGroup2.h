// Lays rectangles out from left to right in rows, as words stand in a paragraph.
#pragma once

#include "ui/layout/ContentSizeFitter.h"
#include "ui/layout/LayoutGroup.h"

namespace Kestrel {

class FlowLayoutGroup2 final : public LayoutGroup {
    TYPED(FlowLayoutGroup2, LayoutGroup, "Kestrel.FlowLayoutGroup2")

    enum class RowAnchor : int32_t { Upper, Middle, Lower };

    void Fields(engine::FieldVisitor& v) override;
    void CalculateLayoutInput(int axis) override;
    void SetLayout(int axis) override { SetLayout(axis, false); }
    void UpdateLayoutHorizontal() { SetLayout(0, true); }
    void UpdateLayoutVertical() { SetLayout(1, true); }

    engine::Vector2 Spacing() const { return spacing; }
    void SetSpacing(engine::Vector2 value) { Change(spacing, value); }
    float WorkingRowWidth() const { return workingRowWidth; }
    void SetWorkingRowWidth(float value) { Change(workingRowWidth, value); }

    float LastRowWidth = 0;  // of the last pass

private:
    // Of an axis: only measures, or places the children on it. Returns the whole height.
    float SetLayout(int axis, bool layoutInput);
    void LayoutRow(const Children& contents, float rowWidth, float rowHeight, float maxWidth, float yOffset,
                   int axis, size_t rowIndex) const;
    bool IsWidthFitted();

    bool IsMiddleAlign() const { return int(childAlignment) / 3 == 1; }
    bool IsLowerAlign() const { return int(childAlignment) / 3 == 2; }

    engine::Vector2 spacing;  // between the children of a row, and between rows
    RowAnchor rowAlignment = RowAnchor::Upper;
    // While a fitter sets the group's width: where rows end, and the least that the group then takes.
    float workingRowWidth = 0, minRowWidth = 0;
    std::vector<float> rowPadding;  // more on the left, row by row
    engine::Ref<ContentSizeFitter> contentSizeFitter;
    float layoutHeight = 0, maxRowWidth = 0;  // of the last pass
};

}  // namespace Kestrel
