// Cells of the carousels: an animation tells how one looks at each place on its way through the view.
#pragma once

#include "engine/Animator.h"
#include "ui/cells/CellBase.h"
#include "ui/controls/Button.h"

namespace CellScroll::K2 {

class AnimatedCell : public CellBase {
    TYPED(AnimatedCell, CellBase, "CellScroll.K2.AnimatedCell")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void OnEnable() override { UpdatePosition(currentPosition); }

    void UpdateContent(int32_t drawIndex, int32_t poolCount) override;
    void UpdatePosition(float position) override;

    engine::Ref<engine::Animator> animator;
    engine::Ref<Button> button;  // selects the cell
    float currentPosition = 0;

private:
    void OnClick() { context->OnCellClicked(Index); }
};

class CommonCell final : public AnimatedCell {
    TYPED(CommonCell, AnimatedCell, "CellScroll.K2.CommonCell")
};

class Cell final : public AnimatedCell {
    TYPED(Cell, AnimatedCell, "CellScroll.K2.Cell")

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<engine::Transform> shadow;  // seen beside the cells that don't stand in the middle
};

}  // namespace CellScroll::K2
