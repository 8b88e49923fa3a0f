#include "render/TarnRenderPipelineAsset.h"

#include "engine/Engine.h"
#include "render/TarnRenderPipeline.h"

namespace QelEngine {

engine::Ref<TarnRenderPipelineAsset> TarnRenderPipelineAsset::GetPipelineAsset() {
    return engine::Cast<TarnRenderPipelineAsset>(engine::Current().graphics->PipelineAsset());
}

std::unique_ptr<engine::RenderPipeline> TarnRenderPipelineAsset::CreatePipeline() {
    return std::make_unique<TarnRenderPipeline>();
}

}  // namespace QelEngine
