#include "engine/Asset.h"

#include "script/Binding.h"

void BindAsset(script::ClassTree& tree) { tree.Class<engine::Asset>(); }
void BindDataAsset(script::ClassTree& tree) { tree.Class<engine::DataAsset>(); }
void BindTextAsset(script::ClassTree& tree) {
    tree.Class<engine::TextAsset>().Get<&engine::TextAsset::text>("text");
}
