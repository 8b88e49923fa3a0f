// The settings assets of content delivery, for the engine.
#pragma once

#include "engine/Types.h"

namespace delivery {

void RegisterTypes(engine::Types& types);

}  // namespace delivery
