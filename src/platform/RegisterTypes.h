// The platform's components and settings, for the engine.
#pragma once

#include "engine/Types.h"

namespace platform {

void RegisterTypes(engine::Types& types);

}  // namespace platform
