// The assets' settings and components, for the engine.
#pragma once

#include "engine/Types.h"

void RegisterAssetTypes(engine::Types& types);
