// Stage of the pipeline: the camera's depth as a texture, drawn before the scene or copied after it.
#pragma once

#include "render/RenderTarget.h"

namespace QelEngine {

class DepthMap final : public IExecute {
public:
    enum class DrawMode : int32_t { None, PreDraw, DelayBlit };

    DepthMap();
    ~DepthMap() override;

    static AttributeFlag GetAttributeFlag(const PipelineContext& context);
    void CalcDepthDrawMode(const PipelineContext& context);  // for each camera, before it is drawn
    void Execute(ProcessStep processStep, PipelineContext& context) override;
    void CopyDepthMap(PipelineContext& context);  // after the opaque geometry

    static engine::TargetId GetDepthmapIdentifier(const PipelineContext& context);

private:
    void PreDrawDepthMap(PipelineContext& context);
    void CopyDepthMapInGPU(PipelineContext& context, const engine::Ref<engine::RenderTexture>& source);
    void TryCreateGPUDepthMap();
    void ReleaseGPUDepthMap();

    static inline DepthMap* impl = nullptr;

    DrawMode drawMode = DrawMode::DelayBlit;
    RenderTargetHandle rtHandle;
    engine::Ref<engine::RenderTexture> gpuDepthMap;
};

}  // namespace QelEngine
