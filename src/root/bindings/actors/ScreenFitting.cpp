/*
 * Registers two unrelated display helpers: a screen adapter with one switch, and Fazhen with size,
 * rotation and play calls.
 */
#include "actors/ScreenFitting.h"

#include "script/Binding.h"

void BindScreenAdaptive(script::ClassTree& tree) {
    tree.Class<ScreenAdaptive>().Var<&ScreenAdaptive::AutoUpdate>("AutoUpdate");
}

void BindFazhen(script::ClassTree& tree) {
    tree.Class<Fazhen>()
        .Fn<&Fazhen::SetSize>("SetSize")
        .Fn<&Fazhen::SetRotateY>("SetRotateY")
        .Fn<&Fazhen::Play>("Play");
}
