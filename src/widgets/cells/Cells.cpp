#include "widgets/cells/Cells.h"

#include "engine/Bind.h"
#include "engine/FieldVisitor.h"

namespace CellScroll::K2 {

void AnimatedCell::Fields(engine::FieldVisitor& v) {
    CellBase::Fields(v);
    v("animator", animator);
    v("button", button);
}
void Cell::Fields(engine::FieldVisitor& v) {
    AnimatedCell::Fields(v);
    v("shadow", shadow);
}

void AnimatedCell::Start() {
    if (context && context->OnCellClicked && button)
        button->onClick.own += engine::Bind<&AnimatedCell::OnClick>(this);
}

void AnimatedCell::UpdateContent(int32_t, int32_t) {
    if (context) context->OnCellUpdateContent(&Owner(), Index, context->SelectedIndex);
}

// The animator may be enabled only after the cell; it keeps what it is told before.
void AnimatedCell::UpdatePosition(float position) {
    currentPosition = position;
    if (!animator) return;
    if (animator->Owner().IsActive() && animator->IsEnabled()) animator->Play("scroll", -1, position);
    animator->speed = 0;
}

}  // namespace CellScroll::K2
