// Tells whether an actor stands in or near the main camera's view.
#pragma once

#include <optional>

#include "engine/Math.h"

// Nothing while there is no main camera that is enabled.
std::optional<bool> IsNearMainView(engine::Vector3 position);
