#include "engine/Graphics.h"

#include "base/Format.h"
#include "engine/Log.h"

namespace engine {

void Graphics::Execute(const CommandBuffer& commands) {
    if (!tracing) return;
    for (const auto& [what, color] : commands.operations) {
        std::string line = base::Format("{0}: {1}", commands.name, what);
        if (color) line += base::Format(" {0} {1} {2} {3}", color->r, color->g, color->b, color->a);
        trace.push_back(std::move(line));
    }
}

void Graphics::SetPipelineAsset(const Ref<RenderPipelineAsset>& asset) {
    if (asset && pipelineAsset == asset) return;
    pipelineAsset = asset;
    pipeline.reset();
}

void Graphics::RenderFrame() {
    Guarded([&] {
        Ref<RenderPipelineAsset> asset = pipelineAsset ? pipelineAsset : qualityPipelineAsset;
        if (!pipeline && asset) pipeline = asset->CreatePipeline();
        if (auto current = pipeline) current->Render();
    });
}

}  // namespace engine
