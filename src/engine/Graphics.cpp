#include "engine/Graphics.h"

#include "engine/Log.h"

namespace engine {

void Graphics::SetPipelineAsset(const Ref<RenderPipelineAsset>& asset) {
    if (pipelineAsset == asset) return;
    pipelineAsset = asset;
    pipeline.reset();
}

void Graphics::RenderFrame() {
    Ref<RenderPipelineAsset> asset = pipelineAsset ? pipelineAsset : qualityPipelineAsset;
    if (!pipeline && asset) pipeline = asset->CreatePipeline();
    if (pipeline) Guarded([&] { pipeline->Render(); });
}

}  // namespace engine
