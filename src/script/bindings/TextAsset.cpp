/*
 * Lets scripts read a text asset's content through a getter.
 */
#include "engine/Asset.h"
#include "script/Binding.h"
#include "script/bindings/Bindings.h"

void BindTextAsset(script::ClassTree& tree) {
    tree.Class<engine::TextAsset>().Get<&engine::TextAsset::text>("text");
}
