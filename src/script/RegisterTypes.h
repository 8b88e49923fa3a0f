// The script machinery's components, for the engine.
#pragma once

#include "engine/Types.h"

namespace script {

void RegisterTypes(engine::Types& types);

}  // namespace script
