// Walks the fixed list of stages over every processing step of a frame.
#pragma once

#include <array>

#include "render/DepthMap.h"
#include "render/DrawPass.h"
#include "render/ForwardLight.h"
#include "render/MainShadowmap.h"
#include "render/PostProcessing.h"
#include "render/ShaderConstants.h"

namespace QelEngine {

// Owns the stages and the context they share, and leads them through a frame. The calls go
// MonitorRenderBegin, then CameraRenderBegin, CameraRender and CameraRenderEnd for each camera,
// then MonitorRenderEnd; Dispose ends the whole. The object must stay where it was built, because
// its list points at its own members.
class ForwardRender {
public:
    explicit ForwardRender(const engine::Ref<TarnRenderPipelineAsset>& asset);

    void MonitorRenderBegin(engine::RenderContext& context,
                            const std::vector<engine::Ref<engine::Camera>>& cameras);
    void CameraRenderBegin(const engine::Ref<engine::Camera>& camera);
    void CameraRender();
    void CameraRenderEnd() { Execute(ProcessStep::CamerRenderEnd); }
    void MonitorRenderEnd() { Execute(ProcessStep::MonitorRenderEnd); }
    void Dispose();

private:
    void Execute(ProcessStep processStep);
    AttributeFlag NeedOf(const engine::Ref<engine::Camera>& camera);
    void LookAtOtherCameras();

    struct CameraNeed {
        engine::Ref<engine::RenderTexture> target;  // none: the screen
        AttributeFlag flags;
    };
    // Filled anew at MonitorRenderBegin and indexed by the context's cameraRenderIndex.
    std::vector<CameraNeed> needs;  // of each camera of the frame
    PipelineContext pipelineContext;
    ShaderConstants shaderConstants;
    RenderTarget renderTarget;
    ForwardLight forwardLight;
    MainShadowmap mainShadowmap;
    EarlyDrawPass earlyDrawPass;
    DepthMap depthMap;
    DrawPass drawPass{depthMap};
    PostProcessing postProcessing;
    // Mixes members with the shared instances of Executers, Features and Cullings, which this
    // class doesn't own.
    const std::array<IExecute*, 11> executeList;
};

}  // namespace QelEngine
