// Settings of the client's render pipeline.
#pragma once

#include "engine/Graphics.h"

namespace QelEngine {

class TarnRenderPipelineAsset final : public engine::RenderPipelineAsset {
    TYPED(TarnRenderPipelineAsset, engine::RenderPipelineAsset, "QelEngine.TarnRenderPipelineAsset")

    static engine::Ref<TarnRenderPipelineAsset> GetPipelineAsset();  // the one in use; null for another kind

    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override;
};

}  // namespace QelEngine
