// The components that watch the running client, for the engine.
#pragma once

#include "engine/Types.h"

namespace diagnostics {

void RegisterTypes(engine::Types& types);

}  // namespace diagnostics
