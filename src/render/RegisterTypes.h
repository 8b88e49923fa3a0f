// The render pipeline's assets, for the engine.
#pragma once

#include "engine/Types.h"

void RegisterRenderTypes(engine::Types& types);
