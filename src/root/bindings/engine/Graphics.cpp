#include "engine/Graphics.h"

#include "script/Binding.h"

void BindRenderPipelineAsset(script::ClassTree& tree) { tree.Class<engine::RenderPipelineAsset>(); }
