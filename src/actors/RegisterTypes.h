// Makes the classes of actors and of what moves in the world known to the engine.
#pragma once

#include "engine/Types.h"

namespace actors {

void RegisterTypes(engine::Types& types);

}  // namespace actors
