// Where the ground lies under something.
#pragma once

#include <initializer_list>
#include <optional>

#include "engine/Math.h"

namespace actors {

// For ray casts; a layer that the build doesn't have adds nothing.
int32_t LayerMask(std::initializer_list<int32_t> layers);

// The first thing that a ray straight down meets.
std::optional<engine::Vector3> GroundBelow(engine::Vector3 from, float length, int32_t layerMask);

}  // namespace actors
