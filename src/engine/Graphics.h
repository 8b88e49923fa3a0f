// The recording graphics device and the render pipeline that draws each frame through it.
#pragma once

#include <memory>

#include "engine/Asset.h"

namespace engine {

class RenderPipeline {
public:
    virtual ~RenderPipeline() = default;
    virtual void Render() = 0;  // all cameras
};

// Settings from which the engine makes the live pipeline when it is first needed.
class RenderPipelineAsset : public DataAsset {
    TYPED(RenderPipelineAsset, DataAsset, "Engine.RenderPipelineAsset")

    virtual std::unique_ptr<RenderPipeline> CreatePipeline() { return nullptr; }
};

class Graphics {
public:
    // Setting another asset, or none, disposes the live pipeline.
    void SetPipelineAsset(const Ref<RenderPipelineAsset>& asset);
    const Ref<RenderPipelineAsset>& PipelineAsset() const { return pipelineAsset; }
    RenderPipeline* CurrentPipeline() const { return pipeline.get(); }
    void RenderFrame();

    Ref<RenderPipelineAsset> qualityPipelineAsset;  // of the quality level; serves while none is set

private:
    Ref<RenderPipelineAsset> pipelineAsset;
    std::unique_ptr<RenderPipeline> pipeline;
};

}  // namespace engine
