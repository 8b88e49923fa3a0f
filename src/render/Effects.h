// The module that looks after effect components, as a stage of the pipeline.
#pragma once

#include "base/Typed.h"
#include "render/Executers.h"

namespace QelEngine {

class Effects final : public base::Typed, public IExecute {
    TYPED(Effects, base::Typed, "QelEngine.Effects")

    static Effects& Instance();

    void Initialize();
    void Dispose();
    void Execute(ProcessStep, PipelineContext&) override {}

private:
    Effects() { Initialize(); }

    bool isInitialized = false;
};

}  // namespace QelEngine
