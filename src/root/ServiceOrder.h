// The orders in which the root component starts, steps and stops all services; they differ from one another.
// Every service has its row; one without a function has nothing to do there.
#pragma once

#include "core/ServiceStep.h"

namespace ServiceOrder {

extern const std::span<const ServiceStep> platformStart;  // first, before the root joins the render pipeline
extern const std::span<const ServiceStep> start;
extern const std::span<const ServiceStep> frame;   // once a frame, after the scripts
extern const std::span<const ServiceStep> passes;  // once or more a frame
extern const std::span<const ServiceStep> frameEnd;
extern const std::span<const ServiceStep> stop;

}  // namespace ServiceOrder
