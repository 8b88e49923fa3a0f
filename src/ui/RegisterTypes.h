// The UI package's components, for the engine.
#pragma once

#include "engine/Types.h"

namespace ui {

void RegisterTypes(engine::Types& types);

}  // namespace ui
