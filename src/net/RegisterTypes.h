// The components of the connection to the game server, for the engine.
#pragma once

#include "engine/Types.h"

namespace net {

void RegisterTypes(engine::Types& types);

}  // namespace net
