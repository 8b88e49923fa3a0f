// A collider in the shape of a mesh, solid from both sides.
#pragma once

#include "engine/Collider.h"
#include "engine/Mesh.h"

namespace engine {

class MeshCollider final : public Collider {
    TYPED(MeshCollider, Collider, "Engine.MeshCollider")

    void Fields(FieldVisitor& v) override;
    Bounds LocalBounds() const override;
    std::optional<RayContact> Meet(const Ray& ray) const override;

    Ref<Mesh> sharedMesh;
};

}  // namespace engine
