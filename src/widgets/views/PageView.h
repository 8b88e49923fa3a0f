// Shows one page at a time, its neighbours smaller the farther they stand from the middle.
#pragma once

#include "widgets/views/ListView.h"

namespace Kestrel {

class PageView final : public ListView {
    TYPED(PageView, ListView, "Kestrel.PageView")

    enum class PageDirectionEnum : int32_t { Horizontal, Vertical };

    void Fields(engine::FieldVisitor& v) override;

    int32_t ActiveCellsMiddleIndex();  // pulled past an end: -1 or the count of pages

protected:
    int Axis() const override { return pageDirection == PageDirectionEnum::Vertical; }
    engine::Vector2 CalculateContentSize(int32_t cellCount) const override;
    Range CalculateCurrentActiveCellRange() const override;
    void LayoutCell(engine::RectTransform& cell, int32_t index) const override;
    engine::Vector2 GetCellPositionAtIndex(int32_t index) const override;
    void UpdateCell(engine::RectTransform& cell) const override;
    void UpdateSnapping() override;

private:
    float Pitch() const;                  // from page to page
    int32_t PageAt(double offset) const;  // the gap before a page is half its own

    PageDirectionEnum pageDirection = PageDirectionEnum::Horizontal;
    engine::Vector2 pageSize;
    float spacing = 0;
    float pageScale = 0.7f;  // of the farthest
    float scaleRange = 200;  // so far away a page is half as large; 0: all are as they are
    bool snapping = false;
    float snapSpeed = 1;
};

}  // namespace Kestrel
