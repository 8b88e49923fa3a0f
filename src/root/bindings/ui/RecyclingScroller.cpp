/*
 * Binds the recycling list scroller and its cell views, with a small adapter for the jump call.
 */
#include "ui/scroller/RecyclingScroller.h"

#include "script/Binding.h"

using namespace ListScroller::UI;

// Gives the jump a plain four-parameter signature for Opt below. Its values 0, true and none line
// up with seconds, isLimited and arrived, so a script may pass the index alone.
static void JumpTo(RecyclingScroller& scroller, int32_t dataIndex, float seconds, bool isLimited,
                   const Callback& arrived) {
    scroller.JumpToDataIndex(dataIndex, seconds, isLimited, arrived);
}

void BindRecyclingScroller(script::ClassTree& tree) {
    using S = RecyclingScroller;
    tree.Class<S>()
        .Fn<&S::Reload>("Reload")
        .Fn<&S::RefreshActiveCellViews>("RefreshActiveCellViews")
        .Fn<script::Opt<&JumpTo, 0, true, script::none>>("JumpToDataIndex")
        .Var<&S::scrollingChanged>("scrollingChanged");
}
void BindCellView(script::ClassTree& tree) {
    tree.Class<CellView>()
        .Get<&CellView::dataIndex>("dataIndex")
        .Get<&CellView::cellIndex>("cellIndex")
        .Fn<&CellView::RefreshCellView>("RefreshCellView");
}
