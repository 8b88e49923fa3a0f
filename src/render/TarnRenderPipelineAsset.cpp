#include "render/TarnRenderPipelineAsset.h"

#include "render/TarnRenderPipeline.h"

namespace QelEngine {

std::unique_ptr<engine::RenderPipeline> TarnRenderPipelineAsset::CreatePipeline() {
    return std::make_unique<TarnRenderPipeline>();
}

}  // namespace QelEngine
