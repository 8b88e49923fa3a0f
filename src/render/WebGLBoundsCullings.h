// The module that culls by bounds, as a stage of the pipeline.
#pragma once

#include "base/Typed.h"
#include "render/Executers.h"

namespace QelEngine {

class WebGLBoundsCullings final : public base::Typed, public IExecute {
    TYPED(WebGLBoundsCullings, base::Typed, "QelEngine.WebGLBoundsCullings")

    static WebGLBoundsCullings& Instance();

    void Initialize();
    void Dispose();
    void Execute(ProcessStep, PipelineContext&) override {}

private:
    WebGLBoundsCullings() { Initialize(); }

    bool isInitialized = false;
};

}  // namespace QelEngine
