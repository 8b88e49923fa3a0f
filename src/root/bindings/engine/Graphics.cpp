#include "engine/Graphics.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindRenderPipelineAsset(script::ClassTree& tree) { tree.Class<engine::RenderPipelineAsset>(); }
