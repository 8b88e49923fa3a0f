#include "render/QualityConfig.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using Kestrel::QualityConfig;

void BindQualityConfig(script::ClassTree& tree) {
    tree.Class<QualityConfig>()
        .Fn<&QualityConfig::ClearInstance>("ClearInstance")
        .Var<&QualityConfig::Instance>("Instance");
}
