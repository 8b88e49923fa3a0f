#include "engine/Asset.h"
#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindTextAsset(script::ClassTree& tree) {
    tree.Class<engine::TextAsset>().Get<&engine::TextAsset::text>("text");
}
