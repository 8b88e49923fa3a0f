/*
 * Lets a click, a script or the finger select a cell, and keeps scroller, context and cells in
 * step. Initialize joins them: clicks reported through the context reach SelectCell, and the
 * scroller reports its movement and its own choice back to the view. The selected index lives in
 * the context, where the cells read it too. ScrollView also restacks its cells whenever they have
 * been placed.
 */
#include "widgets/cells/ScrollViews.h"

#include <algorithm>
#include <cmath>

#include "engine/Bind.h"
#include "engine/FieldVisitor.h"

using engine::Ref;

namespace CellScroll::K2 {

void SelectingScrollView::Fields(engine::FieldVisitor& v) {
    ScrollViewBase::Fields(v);
    v("scroller", scroller);
    v("cellTemplate", cellTemplate);
}

void SelectingScrollView::Initialize() {
    Context()->OnCellClicked = engine::Bind<&SelectingScrollView::SelectCell>(this);
    if (!scroller) return;
    // An interval of 0.25 gives 1 / 0.25 = 4 cells in view.
    scroller->cellsInView = 1 / CellInterval();
    scroller->loop = loop;
    scroller->viewMoved = engine::Bind<&SelectingScrollView::UpdatePosition>(this);
    scroller->selectionChanged = engine::Bind<&SelectingScrollView::UpdateSelection>(this);
}

void SelectingScrollView::UpdateData(int32_t count) {
    UpdateContents(count);
    if (scroller) scroller->SetTotalCount(itemCount);  // a script may have changed it meanwhile
}
void SelectingScrollView::UpdateSelection(int32_t index) {
    // The new index is stored before Refresh, so the cells are redrawn with it; the same index
    // again redraws nothing.
    if (std::exchange(Context()->SelectedIndex, index) != index) Refresh();
}
void SelectingScrollView::SelectCellDelay(int32_t index, float delay) {
    if (scroller) scroller->SetTotalCount(itemCount);  // a script may select while the cells are filled
    if (index < 0 || index >= itemCount || index == SelectedIndex()) return;
    UpdateSelection(index);
    // The refresh may have run a script that selected another cell; scrolling on to this one would
    // then undo that choice.
    if (!scroller || SelectedIndex() != index) return;
    if (index >= itemCount) return scroller->JumpTo(itemCount - 1);  // a script has shortened the list
    scroller->ScrollTo(float(index), delay);
}

int32_t ScrollView::SideOf(const Cell& cell) const {
    const float from = cell.currentPosition - scrollOffset;
    // With an interval of 0.2 and an offset of 0.5, a cell at 0.45 counts as the middle one, and
    // one at 0.3 gives -1.
    return std::fabs(from) < CellInterval() / 2 ? 0 : from < 0 ? -1 : 1;
}
int32_t ScrollView::IsLeftOrRight(const Ref<engine::SceneObject>& item) const {
    const Ref<Cell> cell = item ? item->Get<Cell>() : nullptr;
    return cell ? SideOf(*cell) : 0;
}

void ScrollView::UpdateCellsSibling() {
    std::vector<Ref<Cell>> orderList;
    for (const auto& one : pool)
        if (const Ref<Cell> cell = engine::Cast<Cell>(one); cell && cell->IsVisible())
            orderList.push_back(cell);
    auto distance = [this](const Ref<Cell>& cell) { return std::fabs(cell->currentPosition - scrollOffset); };
    // The farthest comes first, so the nearest gets the last sibling index and is drawn in front:
    // distances 0, 0.2 and 0.4 end at indices 2, 1 and 0.
    std::stable_sort(orderList.begin(), orderList.end(),
                     [&](const auto& a, const auto& b) { return distance(a) > distance(b); });
    for (size_t i = 0; i < orderList.size(); ++i) {
        const Ref<Cell>& cell = orderList[i];
        if (!cell) continue;  // showing a shadow may run a script
        if (cell->Owner().SiblingIndex() != i) cell->Owner().SetSiblingIndex(i);
        if (!cell->shadow) continue;
        const int32_t side = SideOf(*cell);
        if (side) cell->shadow->SetLocalScale({side < 0 ? 1.0f : -1.0f, 1, 1});
        cell->shadow->Owner().SetActive(side != 0);
    }
}

}  // namespace CellScroll::K2
