// The UI toolkit's components, for the engine.
#pragma once

#include "engine/Types.h"

namespace widgets {

void RegisterTypes(engine::Types& types);

}  // namespace widgets
