// The components of the game's scenes, for the engine.
#pragma once

#include "engine/Types.h"

namespace scene {

void RegisterTypes(engine::Types& types);

}  // namespace scene
