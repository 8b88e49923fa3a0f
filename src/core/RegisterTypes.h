// The core's components, for the engine.
#pragma once

#include "engine/Types.h"

namespace core {

void RegisterTypes(engine::Types& types);

}  // namespace core
