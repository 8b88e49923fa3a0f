#include "diagnostics/ShowFPS.h"

#include "script/Binding.h"

void BindShowFPS(script::ClassTree& tree) {
    tree.Class<ShowFPS>().Fn<&ShowFPS::SetSwich>("SetSwich").Var<&ShowFPS::text>("text");
}
