// The root component, for the engine.
#pragma once

#include "engine/Types.h"

namespace root {

void RegisterTypes(engine::Types& types);

}  // namespace root
