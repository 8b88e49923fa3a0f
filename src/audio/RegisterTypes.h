// The audio classes that authored content names, for the engine.
#pragma once

#include "engine/Types.h"

namespace audio {

void RegisterTypes(engine::Types& types);

}  // namespace audio
