// The settings assets of content delivery, for the engine.
#pragma once

#include "engine/Types.h"

void RegisterDeliveryTypes(engine::Types& types);
