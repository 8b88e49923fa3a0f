// The recording graphics device and the render pipeline that draws each frame through it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Math.h"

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

// Operations for the device, gathered under a name that the trace tells and executed together.
class CommandBuffer {
public:
    explicit CommandBuffer(std::string n) : name(std::move(n)) {}

    void SetCameraTarget() { operations.push_back({"SetCameraTarget"}); }            // colour and depth
    void ClearTarget(Color color) { operations.push_back({"ClearTarget", color}); }  // depth and stencil, too

private:
    friend class Graphics;
    struct Operation {
        const char* what;
        std::optional<Color> color;
    };
    std::string name;
    std::vector<Operation> operations;
};

class Graphics {
public:
    void BeginFrame() { trace.clear(); }
    void Execute(const CommandBuffer& commands);

    // Setting another asset, or none, disposes the live pipeline.
    void SetPipelineAsset(const Ref<RenderPipelineAsset>& asset);
    const Ref<RenderPipelineAsset>& PipelineAsset() const { return pipelineAsset; }
    RenderPipeline* CurrentPipeline() const { return pipeline.get(); }
    void RenderFrame();

    // What the device did in this frame, "buffer: operation", while somebody asks for it.
    bool tracing = false;
    std::vector<std::string> trace;

    Ref<RenderPipelineAsset> qualityPipelineAsset;  // of the quality level; serves while none is set

private:
    Ref<RenderPipelineAsset> pipelineAsset;
    std::shared_ptr<RenderPipeline> pipeline;  // shared: drawing may end it
};

}  // namespace engine
