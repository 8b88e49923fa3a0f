/*
 * Binds the cell-based scroll views, their scroller, cells and shared context. The two views have
 * the same basic members, and so do the two cells, so static helpers add the common part to a
 * builder. The public functions then add what only one class has.
 */
#include "script/Binding.h"
#include "widgets/cells/ScrollViews.h"

using namespace CellScroll;

void BindScroller(script::ClassTree& tree) {
    tree.Class<Scroller>()
        .Property<&Scroller::Position, &Scroller::SetPosition>("Position")
        .Fn<&Scroller::JumpTo>("JumpTo")
        .Fn<&Scroller::OnValueChanged>("OnValueChanged");
}
void BindCellBase(script::ClassTree& tree) {
    tree.Class<CellBase>()
        .Get<&CellBase::Index>("Index")
        .Get<&CellBase::IsVisible>("IsVisible")
        .Fn<&CellBase::Initialize>("Initialize")
        .Fn<&CellBase::SetVisible>("SetVisible");
}
void BindScrollViewBase(script::ClassTree& tree) {
    tree.Class<ScrollViewBase>().Get<&ScrollViewBase::Context>("Context");
}

void BindContext(script::ClassTree& tree) {
    tree.Class<K2::Context>().Var<&K2::Context::OnCellUpdateContent>("OnCellUpdateContent");
}

// The members come from SelectingScrollView but land on whichever class the builder was opened
// for. A line added here reaches both ScrollView and CommonScrollView.
static void AddViewMembers(script::ClassBuilder& view) {
    using V = K2::SelectingScrollView;
    view.Fn<&V::UpdateData>("UpdateData")
        .Fn<&V::SelectCell>("SelectCell")
        .Fn<&V::SelectCellDelay>("SelectCellDelay")
        .Var<&V::scroller>("scroller");
}
void BindScrollView(script::ClassTree& tree) {
    using V = K2::ScrollView;
    // The builder needs a name, because the helper takes it by non-const reference and a temporary
    // would not bind to that.
    auto view = tree.Class<V>();
    AddViewMembers(view);
    view.Fn<&V::IsLeftOrRight>("IsLeftOrRight");
}
void BindCommonScrollView(script::ClassTree& tree) {
    auto view = tree.Class<K2::CommonScrollView>();
    AddViewMembers(view);
}

// Does for Cell and CommonCell what AddViewMembers does for the views, with members taken from
// AnimatedCell.
static void AddCellMembers(script::ClassBuilder& cell) {
    using C = K2::AnimatedCell;
    cell.Fn<&C::UpdateContent>("UpdateContent")
        .Fn<&C::UpdatePosition>("UpdatePosition")
        .Var<&C::animator>("animator")
        .Var<&C::button>("button")
        .Var<&C::currentPosition>("currentPosition");
}
void BindCell(script::ClassTree& tree) {
    auto cell = tree.Class<K2::Cell>();
    AddCellMembers(cell);
    // Only Cell has a shadow entry, so it stays out of the shared helper.
    cell.Var<&K2::Cell::shadow>("shadow");
}
void BindCommonCell(script::ClassTree& tree) {
    auto cell = tree.Class<K2::CommonCell>();
    AddCellMembers(cell);
}
