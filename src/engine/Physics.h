// What a ray cast tells about the collider it met.
#pragma once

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

}  // namespace engine
