#include "render/TarnRenderPipeline.h"

#include "assets/MaterialPropertyBlocks.h"
#include "core/QELEngine.h"
#include "render/Executers.h"

namespace QelEngine {

void TarnRenderPipeline::Render() {
    if (!QELEngine::isEngineRunning) return QELEngine::ClearColor();
    WebGL::MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    PipelineContext context;
    Executers::Instance().Execute(ProcessStep::MonitorRenderBegin, context);
    Executers::Instance().Execute(ProcessStep::MonitorRenderEnd, context);
}

}  // namespace QelEngine
