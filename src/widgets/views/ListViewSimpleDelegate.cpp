/*
 * Answers the recycling scroller on the same object, which asks for the number of cells, their
 * sizes and the cells themselves. Cells come from the scroller, made after the template, and are
 * then filled by a script callback. That filling is stored in the cell, so it can be repeated
 * later without asking the scroller again.
 */
#include "widgets/views/ListViewSimpleDelegate.h"

#include "engine/AuthoredData.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "widgets/views/HoldsList.h"

using engine::Ref;
using ListScroller::UI::CellView;
using ListScroller::UI::ScrollerRef;

// It may be given other contents while it is filled.
void ListViewCell::RefreshCellView() {
    if (const auto refresh = refreshCell) refresh();
}

void ListViewSimpleDelegate::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("cellTemplate", cellTemplate);
}

void ListViewSimpleDelegate::Awake() {
    // A template that contains this very list is dropped, as each clone would bring a list of its
    // own.
    if (cellTemplate && HoldsList(cellTemplate->Owner(), *this)) cellTemplate = nullptr;
    if (const auto scroller = Get<ListScroller::UI::RecyclingScroller>())
        scroller->SetDelegate(Ref<IScrollerDelegate>(this));
}

int32_t ListViewSimpleDelegate::GetNumberOfCells(const ScrollerRef&) { return NumberOfCellsDel(); }

float ListViewSimpleDelegate::GetCellViewSize(const ScrollerRef& scroller, int32_t dataIndex) {
    if (CellSizeDel) try {
            return float(CellSizeDel(dataIndex));
        } catch (const std::exception& e) {
            // After a failed callback the size falls through to that of the template, or to 10
            // without one.
            engine::LogException(e.what());
        }
    const engine::RectTransform* rect = cellTemplate ? cellTemplate->Transform().AsRect() : nullptr;
    if (!rect) return 10;
    return scroller && scroller->IsHorizontal() ? rect->Rect().width : rect->Rect().height;
}

Ref<CellView> ListViewSimpleDelegate::GetCellView(const ScrollerRef& scroller, int32_t dataIndex,
                                                  int32_t cellIndex) {
    const auto cell =
        scroller ? engine::Cast<ListViewCell>(scroller->GetCellView(cellTemplate, dataIndex)) : nullptr;
    if (!cell) return nullptr;
    // Replaced each time a cell is handed out, so a reused cell refreshes with its new indices and
    // not with those it had before.
    cell->refreshCell = [from = Ref<ListViewSimpleDelegate>(this), cell, dataIndex, cellIndex] {
        if (from) from->CellRefreshDel(cell, dataIndex, cellIndex);
    };
    engine::Guarded([&] { cell->RefreshCellView(); });
    return cell;
}

Ref<ListViewCell> ListViewSimpleDelegate::CreateCell() const {
    return cellTemplate ? engine::Instantiate(&cellTemplate->Owner())->Get<ListViewCell>() : nullptr;
}
