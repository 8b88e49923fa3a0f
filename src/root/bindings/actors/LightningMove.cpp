/*
 * Lets scripts start and stop a LightningMove and write its Pause field directly.
 */
#include "actors/LightningMove.h"

#include "script/Binding.h"

void BindLightningMove(script::ClassTree& tree) {
    tree.Class<LightningMove>()
        .Fn<&LightningMove::StartMove>("StartMove")
        .Fn<&LightningMove::StopMove>("StopMove")
        .Var<&LightningMove::Pause>("Pause");
}
