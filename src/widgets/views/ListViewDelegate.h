// Answers a recycling scroller from callbacks, without being a component.
#pragma once

#include "ui/scroller/RecyclingScroller.h"

// Each question from the scroller goes straight to one callback, and the answer goes straight
// back. No cell or size is kept here. Sizes arrive as whole numbers and are only widened to float,
// so a cell can't have a fractional length.
class ListViewDelegate final : public base::Typed, public ListScroller::UI::IScrollerDelegate {
    TYPED(ListViewDelegate, base::Typed, "ListViewDelegate")

    using ScrollerRef = ListScroller::UI::ScrollerRef;
    using CellViewRef = engine::Ref<ListScroller::UI::CellView>;

    int32_t GetNumberOfCells(const ScrollerRef&) override { return numberOfCellsDel(); }
    float GetCellViewSize(const ScrollerRef&, int32_t dataIndex) override {
        return float(cellViewSizeDel(dataIndex));
    }
    CellViewRef GetCellView(const ScrollerRef& scroller, int32_t dataIndex, int32_t cellIndex) override {
        return cellViewDel(scroller, dataIndex, cellIndex);
    }

private:
    base::Delegate<int32_t()> numberOfCellsDel;
    base::Delegate<int32_t(int32_t)> cellViewSizeDel;
    base::Delegate<CellViewRef(const ScrollerRef&, int32_t, int32_t)> cellViewDel;
};
