// Fills the recycling scroller beside it with clones of a template, whose contents and sizes scripts tell.
#pragma once

#include "ui/scroller/RecyclingScroller.h"

// A cell that knows how to fill itself again: the delegate leaves the filling in refreshCell, with
// the indices bound to it. A cell that has none yet ignores a refresh.
class ListViewCell final : public ListScroller::UI::CellView {
    TYPED(ListViewCell, ListScroller::UI::CellView, "ListViewCell")

    void RefreshCellView() override;

    std::function<void()> refreshCell;
};

class ListViewSimpleDelegate final : public engine::Component, public ListScroller::UI::IScrollerDelegate {
    TYPED(ListViewSimpleDelegate, engine::Component, "ListViewSimpleDelegate")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;

    int32_t GetNumberOfCells(const ListScroller::UI::ScrollerRef& scroller) override;
    float GetCellViewSize(const ListScroller::UI::ScrollerRef& scroller, int32_t dataIndex) override;
    engine::Ref<ListScroller::UI::CellView> GetCellView(const ListScroller::UI::ScrollerRef& scroller,
                                                        int32_t dataIndex, int32_t cellIndex) override;
    // Makes a clone outside the scroller's own supply, without filling it; null if there is no
    // template.
    engine::Ref<ListViewCell> CreateCell() const;

    engine::Ref<ListViewCell> cellTemplate;
    ListNumberOfCellsDelegate NumberOfCellsDel;
    // Optional. Its result is taken as the length along the scrolling direction; the template's
    // width or height serves otherwise.
    ListCellSizeDelegate CellSizeDel;
    ListCellRefreshDelegate CellRefreshDel;
};
