// Carousels for the scripts' screens: a click on a cell, or the finger, selects one.
#pragma once

#include "ui/cells/ScrollViewBase.h"
#include "ui/cells/Scroller.h"
#include "widgets/cells/Cells.h"

namespace CellScroll::K2 {

class SelectingScrollView : public ScrollViewBase {
    TYPED(SelectingScrollView, ScrollViewBase, "CellScroll.K2.SelectingScrollView")

    void Fields(engine::FieldVisitor& v) override;

    void UpdateData(int32_t count);
    void SelectCell(int32_t index) { SelectCellDelay(index, 0.35f); }
    void SelectCellDelay(int32_t index, float delay);  // the scrolling takes so long
    int32_t SelectedIndex() const { return Context()->SelectedIndex; }

    engine::Ref<Scroller> scroller;

protected:
    engine::Ref<engine::SceneObject> CellTemplate() const override { return cellTemplate; }
    void Initialize() override;

private:
    void UpdateSelection(int32_t index);

    engine::Ref<engine::SceneObject> cellTemplate;
};

class CommonScrollView final : public SelectingScrollView {
    TYPED(CommonScrollView, SelectingScrollView, "CellScroll.K2.CommonScrollView")
};

// The nearer to the middle, the further in front.
class ScrollView final : public SelectingScrollView {
    TYPED(ScrollView, SelectingScrollView, "CellScroll.K2.ScrollView")

    // Of a cell's object: -1 left of the middle one, 1 right of it, else 0.
    int32_t IsLeftOrRight(const engine::Ref<engine::SceneObject>& item) const;

protected:
    void OnPlaced() override { UpdateCellsSibling(); }

private:
    int32_t SideOf(const Cell& cell) const;
    void UpdateCellsSibling();
};

}  // namespace CellScroll::K2
