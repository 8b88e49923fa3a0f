// The assets' settings and components, for the engine.
#pragma once

#include "engine/Types.h"

namespace assets {

void RegisterTypes(engine::Types& types);

}  // namespace assets
