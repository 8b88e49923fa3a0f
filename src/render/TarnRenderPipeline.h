// Draws each frame of the client; black while the engine core doesn't run.
#pragma once

#include <memory>

#include "engine/Graphics.h"

namespace QelEngine {

class ForwardRender;
class TarnRenderPipelineAsset;

class TarnRenderPipeline final : public engine::RenderPipeline {
public:
    explicit TarnRenderPipeline(const engine::Ref<TarnRenderPipelineAsset>& asset);
    ~TarnRenderPipeline() override;

    void Render(engine::RenderContext& context,
                const std::vector<engine::Ref<engine::Camera>>& cameras) override;

    static void ClearColor();  // the screen to opaque black

private:
    bool TryInitialize();

    engine::Ref<TarnRenderPipelineAsset> pipelineAsset;
    std::unique_ptr<ForwardRender> forwardRender;  // from the first frame of a running core on
};

}  // namespace QelEngine
