/*
 * Binds list and page views, their delegates and the page-wise scrolling. The delegates carry
 * callback fields for cell counts, sizes and refreshes, which scripts can fill in to drive a view.
 * Both page scroll classes get their members from one shared helper.
 */
#include "root/bindings/ui/PointerHandler.h"
#include "widgets/views/ListViewDelegate.h"
#include "widgets/views/ListViewPageScroll.h"
#include "widgets/views/ListViewSimpleDelegate.h"
#include "widgets/views/PageViewSimpleDelegate.h"

using Kestrel::ListView;
using Kestrel::PageView;

void BindListView(script::ClassTree& tree) {
    // The values after the function in Opt stand in for trailing arguments a script leaves out:
    // none for Reload, and 0 and -1 for the last two of JumpToIndex.
    tree.Class<ListView>()
        .Fn<&ListView::OnBeginDrag>("OnBeginDrag")
        .Fn<&ListView::OnEndDrag>("OnEndDrag")
        .Fn<script::Opt<&ListView::Reload, script::none>>("Reload")
        .Fn<script::Opt<&ListView::JumpToIndex, 0.0f, -1.0f>>("JumpToIndex")
        .Var<&ListView::GetCellSizeDel>("GetCellSizeDel")
        .Get<&ListView::IsJumping>("IsJumping");
}
void BindPageView(script::ClassTree& tree) {
    tree.Class<PageView>().Get<&PageView::ActiveCellsMiddleIndex>("ActiveCellsMiddleIndex");
}
void BindPageViewSimpleDelegate(script::ClassTree& tree) {
    using D = PageViewSimpleDelegate;
    tree.Class<D>().Var<&D::NumberOfCellsDel>("NumberOfCellsDel").Var<&D::CellRefreshDel>("CellRefreshDel");
}

// Takes an rvalue reference, so the callers can pass the fresh builder from tree.Class straight
// in. The members belong to PageScroll, and a line added here reaches both page scroll classes.
// The drag handlers go through Handle, which refuses an empty event.
static void AddPageMembers(script::ClassBuilder&& pages) {
    pages.Fn<&PageScroll::JumpToPage>("JumpToPage")
        .Fn<&PageScroll::JumpToPageImmidate>("JumpToPageImmidate")
        .Fn<&PageScroll::GetNowPage>("GetNowPage")
        .Fn<&PageScroll::SetPageCount>("SetPageCount")
        .Fn<&Handle<&PageScroll::OnBeginDrag>>("OnBeginDrag")
        .Fn<&Handle<&PageScroll::OnEndDrag>>("OnEndDrag");
}
void BindListViewPageScroll(script::ClassTree& tree) { AddPageMembers(tree.Class<ListViewPageScroll>()); }
void BindListViewPageScroll2(script::ClassTree& tree) { AddPageMembers(tree.Class<ListViewPageScroll2>()); }

void BindListViewCell(script::ClassTree& tree) { tree.Class<ListViewCell>(); }
void BindListViewDelegate(script::ClassTree& tree) {
    using D = ListViewDelegate;
    tree.Class<D>()
        .Fn<&D::GetNumberOfCells>("GetNumberOfCells")
        .Fn<&D::GetCellViewSize>("GetCellViewSize")
        .Fn<&D::GetCellView>("GetCellView");
}
void BindListViewSimpleDelegate(script::ClassTree& tree) {
    using D = ListViewSimpleDelegate;
    // Adds cell creation and the callback fields to the three cell functions that ListViewDelegate
    // also binds. The field cellTemplate is CellTemplate to scripts.
    tree.Class<D>()
        .Fn<&D::GetNumberOfCells>("GetNumberOfCells")
        .Fn<&D::GetCellViewSize>("GetCellViewSize")
        .Fn<&D::GetCellView>("GetCellView")
        .Fn<&D::CreateCell>("CreateCell")
        .Var<&D::cellTemplate>("CellTemplate")
        .Var<&D::NumberOfCellsDel>("NumberOfCellsDel")
        .Var<&D::CellSizeDel>("CellSizeDel")
        .Var<&D::CellRefreshDel>("CellRefreshDel");
}
