// Ray casts against the scene's colliders.
#pragma once

#include <optional>
#include <vector>

#include "engine/Math.h"
#include "engine/Object.h"

namespace engine {

class Collider;
class Rigidbody;
class Transform;

struct RaycastHit {
    Ref<Collider> collider;
    float distance = 0;
    Vector3 normal, point;
    Ref<Rigidbody> rigidbody;
    Ref<engine::Transform> transform;
};

class Physics {
public:
    static constexpr int32_t AllLayers = -1;

    // The nearest surface met from outside. Bit n of the mask stands for layer n.
    std::optional<RaycastHit> Raycast(Vector3 origin, Vector3 direction, float maxDistance,
                                      int32_t layerMask = AllLayers) const;

private:
    friend class Collider;
    std::vector<Collider*> colliders;  // the enabled ones
};

}  // namespace engine
