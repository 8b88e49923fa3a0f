// Equal cells in rows that scroll up and down, or in columns that scroll sideways.
#pragma once

#include "widgets/views/ListView.h"

namespace Kestrel {

// The base class decides when cells come and go; the overrides here tell it how long the content
// is, which cells show and where each stands.
class GridView final : public ListView {
    TYPED(GridView, ListView, "Kestrel.GridView")

    enum class ScrollDirectionEnum : int32_t { Horizontal, Vertical };
    // Reverse mirrors a cell's place within its line; the lines keep their order.
    enum class FillDirectionEnum : int32_t { Forward, Reverse };

    void Fields(engine::FieldVisitor& v) override;
    bool CountsFromTop() const override { return Axis(); }

protected:
    // 0 is x and 1 is y, so the result also serves as a truth value above.
    int Axis() const override { return scrollDirection == ScrollDirectionEnum::Vertical; }
    engine::Vector2 CalculateContentSize(int32_t cellCount) const override;
    Range CalculateCurrentActiveCellRange() const override;
    void LayoutCell(engine::RectTransform& cell, int32_t index) const override;
    engine::Vector2 GetCellPositionAtIndex(int32_t index) const override;
    void UpdateSnapping() override;

private:
    // Never below 1, since indexes are divided by it.
    int32_t ArrangeCount() const { return std::max(arrangeCount, 1); }
    // From the start of one cell to the start of the next.
    engine::Vector2 Pitch() const { return cellSize + spacing; }
    engine::Vector2 PlaceOf(int32_t line, int32_t inLine) const;

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Horizontal;
    FillDirectionEnum fillDirection = FillDirectionEnum::Forward;
    engine::Vector2 spacing, cellSize;
    int32_t arrangeCount = 1;  // cells in a row or column
    bool snapping = false;
    float snapSpeed = 5;
};

}  // namespace Kestrel
