// The render pipeline's assets and components, for the engine.
#pragma once

#include "engine/Types.h"

namespace render {

void RegisterTypes(engine::Types& types);

}  // namespace render
