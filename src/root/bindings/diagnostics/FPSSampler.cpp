#include "diagnostics/FPSSampler.h"

#include "script/Binding.h"

void BindFPSSampler(script::ClassTree& tree) {
    tree.Class<FPSSampler>()
        .Var<&FPSSampler::samplePeriod>("SamplePeriod")
        .Var<&FPSSampler::thresholdDeltaTime>("ThresholdDeltaTime")
        .Event<&FPSSampler::FPSEvent>("FPSEvent");
}
