/*
 * Builds layer masks and finds the ground with a single downward ray.
 */
#include "actors/Ground.h"

#include "engine/Engine.h"

int32_t actors::LayerMask(std::initializer_list<int32_t> layers) {
    // Unsigned, so that layer 31 can be shifted into the top bit.
    uint32_t mask = 0;
    for (int32_t layer : layers)
        if (layer >= 0 && layer < 32) mask |= 1u << layer;
    return int32_t(mask);
}

std::optional<engine::Vector3> actors::GroundBelow(engine::Vector3 from, float length, int32_t layerMask) {
    const auto hit = engine::Current().physics.Raycast(from, {0, -1, 0}, length, layerMask);
    if (!hit) return std::nullopt;
    return hit->point;
}
