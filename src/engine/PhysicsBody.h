// What Physics keeps of an enabled collider.
#pragma once

#include "engine/Physics.h"
#include "engine/Ray.h"

namespace engine {

struct Physics::Body {
    void Sync();

    Collider* collider;
    Bounds world;  // around it
    IntoObject intoObject;
    Matrix4x4 place = Matrix4x4::Zero();  // these as they were taken over
    Bounds box;
};

}  // namespace engine
