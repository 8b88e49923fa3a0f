#include "render/TarnRenderPipeline.h"

#include "core/QELEngine.h"
#include "render/Executers.h"
#include "render/MaterialPropertyBlocks.h"

namespace QelEngine {

void TarnRenderPipeline::Render(engine::RenderContext&, const std::vector<engine::Ref<engine::Camera>>&) {
    if (!QELEngine::isEngineRunning) return QELEngine::ClearColor();
    WebGL::MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    PipelineContext context;
    Executers::Instance().Execute(ProcessStep::MonitorRenderBegin, context);
    Executers::Instance().Execute(ProcessStep::MonitorRenderEnd, context);
}

}  // namespace QelEngine
