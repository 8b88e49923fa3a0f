// Shapes that rays and triggers meet.
#pragma once

#include <optional>

#include "engine/Component.h"
#include "engine/Physics.h"
#include "engine/Ray.h"

namespace engine {

class Collider : public Component {
    TYPED(Collider, Component, "Engine.Collider")

    void OnEnable() override;
    void OnDisable() override;

    // Both in the object's own space.
    virtual Bounds LocalBounds() const = 0;
    virtual std::optional<RayContact> Meet(const Ray& ray) const = 0;

private:
    int32_t body = -1;  // its number in Physics, while it is enabled
};

class BoxCollider final : public Collider {
    TYPED(BoxCollider, Collider, "Engine.BoxCollider")

    void Fields(FieldVisitor& v) override;
    Bounds LocalBounds() const override;
    std::optional<RayContact> Meet(const Ray& ray) const override;

    Vector3 center, size{1, 1, 1};
};

}  // namespace engine
