#include "ui/scroller/RecyclingScroller.h"

#include "script/Binding.h"

using namespace ListScroller::UI;

void BindRecyclingScroller(script::ClassTree& tree) {
    using S = RecyclingScroller;
    tree.Class<S>()
        .Fn<&S::Reload>("Reload")
        .Fn<&S::RefreshActiveCellViews>("RefreshActiveCellViews")
        .Var<&S::scrollingChanged>("scrollingChanged");
}
void BindCellView(script::ClassTree& tree) {
    tree.Class<CellView>()
        .Get<&CellView::dataIndex>("dataIndex")
        .Get<&CellView::cellIndex>("cellIndex")
        .Fn<&CellView::RefreshCellView>("RefreshCellView");
}
