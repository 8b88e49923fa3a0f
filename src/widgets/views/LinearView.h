// Cells of different lengths in one row, or in one column that is counted from the bottom.
#pragma once

#include "widgets/views/ListView.h"

namespace Kestrel {

class LinearView final : public ListView {
    TYPED(LinearView, ListView, "Kestrel.LinearView")

    enum class ScrollDirectionEnum : int32_t { Horizontal, Vertical };

    void Fields(engine::FieldVisitor& v) override;

protected:
    int Axis() const override { return scrollDirection == ScrollDirectionEnum::Vertical; }
    void MeasureCells(int32_t cellCount) override;
    engine::Vector2 CalculateContentSize(int32_t /*cellCount*/) const override { return contentSize; }
    Range CalculateCurrentActiveCellRange() const override;
    bool HasCell(int32_t index) const override { return cellSizeArray[size_t(index)] > 0; }
    void LayoutCell(engine::RectTransform& cell, int32_t index) const override;
    engine::Vector2 GetCellPositionAtIndex(int32_t index) const override;

private:
    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Horizontal;
    float spacing = 0;
    std::vector<float> cellSizeArray;     // along the axis
    std::vector<double> cellOffsetArray;  // so that thousands of lengths add up without an error
    engine::Vector2 contentSize;
};

}  // namespace Kestrel
