#include "diagnostics/RegisterTypes.h"

#include "diagnostics/FPSSampler.h"

void diagnostics::RegisterTypes(engine::Types& types) { types.Add<FPSSampler>(); }
