#include "core/ServiceStep.h"

#include "base/Format.h"
#include "core/RunNumber.h"
#include "engine/Log.h"

bool ServiceOrder::Run(std::span<const ServiceStep> steps) {
    const int32_t run = RunNumber::Current();
    for (const ServiceStep& step : steps) {
        if (!step.run) continue;
        try {
            step.run();
        } catch (const std::exception& e) {
            engine::LogException(base::Format("[ServiceOrder] {0}: {1}", step.name, e.what()));
        }
        if (run != RunNumber::Current()) return false;
    }
    return true;
}
