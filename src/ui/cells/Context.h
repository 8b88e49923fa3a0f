// What a carousel and its cells share with each other and with the scripts.
#pragma once

#include "script/CallbackTypes.h"

namespace CellScroll::K2 {

class Context final : public base::Typed {
    TYPED(Context, base::Typed, "CellScroll.K2.Context")

    int32_t SelectedIndex = -1;
    Callback_int OnCellClicked;
    Callback_SceneObject_int_int OnCellUpdateContent;  // the cell, its index, the selected one
};

}  // namespace CellScroll::K2
