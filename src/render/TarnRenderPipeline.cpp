#include "render/TarnRenderPipeline.h"

#include "core/QELEngine.h"
#include "engine/Engine.h"
#include "render/Executers.h"
#include "render/MaterialPropertyBlocks.h"

namespace QelEngine {

void TarnRenderPipeline::Render() {
    if (!QELEngine::isEngineRunning) return ClearColor();
    WebGL::MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    PipelineContext context;
    Executers::Instance().Execute(ProcessStep::MonitorRenderBegin, context);
    Executers::Instance().Execute(ProcessStep::MonitorRenderEnd, context);
}

void TarnRenderPipeline::ClearColor() {
    engine::CommandBuffer commands("ClearColor");
    commands.SetCameraTarget();
    commands.ClearTarget({0, 0, 0, 1});
    engine::Current().graphics->Execute(commands);
}

}  // namespace QelEngine
