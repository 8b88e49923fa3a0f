// The core's components, for the engine.
#pragma once

#include "engine/Types.h"

void RegisterCoreTypes(engine::Types& types);
