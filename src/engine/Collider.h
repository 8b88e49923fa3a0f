// Shapes that rays and triggers meet.
#pragma once

#include "engine/Component.h"
#include "engine/Physics.h"

namespace engine {

class Collider : public Component {
    TYPED(Collider, Component, "Engine.Collider")

    void OnEnable() override;
    void OnDisable() override;

    // `direction` has the length 1. Fills in distance and normal only.
    virtual bool Meets(Vector3 origin, Vector3 direction, RaycastHit& hit) const = 0;

    // Like Physics::Raycast, but tells the hits of all colliders, in no order.
    static std::vector<RaycastHit> RaycastAll(Vector3 origin, Vector3 direction, float maxDistance,
                                              int32_t layerMask);
};

class BoxCollider final : public Collider {
    TYPED(BoxCollider, Collider, "Engine.BoxCollider")

    void Fields(FieldVisitor& v) override;
    bool Meets(Vector3 origin, Vector3 direction, RaycastHit& hit) const override;

    Vector3 center, size{1, 1, 1};
};

}  // namespace engine
