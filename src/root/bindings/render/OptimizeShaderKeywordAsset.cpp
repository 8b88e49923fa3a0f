#include "render/OptimizeShaderKeywordAsset.h"

#include "script/Binding.h"

void BindOptimizeShaderKeywordAsset(script::ClassTree& tree) {
    tree.Class<OptimizeShaderKeywordAsset>()
        .Fn<&OptimizeShaderKeywordAsset::ClearInstance>("ClearInstance")
        .Get<&OptimizeShaderKeywordAsset::Instance>("Instance");
}
