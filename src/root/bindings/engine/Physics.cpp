#include "engine/Collider.h"
#include "engine/Engine.h"
#include "script/Binding.h"

static bool Raycast(engine::Vector3 origin, engine::Vector3 direction, engine::RaycastHit& hit,
                    float maxDistance, int32_t layerMask) {
    auto found = engine::Current().physics.Raycast(origin, direction, maxDistance, layerMask);
    if (found) hit = *found;
    return found.has_value();
}

void BindPhysics(script::ClassTree& tree) {
    tree.Library("Physics", "Engine.Physics")
        .Fn<script::Opt<&Raycast, engine::Physics::AllLayers>>("Raycast");
}
