/*
 * Lets scripts show damage numbers and reset their mesh.
 */
#include "widgets/text/DamageText.h"

#include "script/Binding.h"

void BindDamageTextControllerUV(script::ClassTree& tree) {
    using C = DamageTextControllerUV;
    tree.Class<C>().Fn<&C::ResetMesh>("ResetMesh").Fn<&C::ShowDamage>("ShowDamage");
}
