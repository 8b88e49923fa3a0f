// A collider in the shape of a mesh. Meshes have no corners here, so no ray meets it.
#pragma once

#include "engine/Collider.h"
#include "engine/Mesh.h"

namespace engine {

class MeshCollider final : public Collider {
    TYPED(MeshCollider, Collider, "Engine.MeshCollider")

    void Fields(FieldVisitor& v) override;
    bool Meets(Vector3, Vector3, RaycastHit&) const override { return false; }

    Ref<Mesh> sharedMesh;
};

}  // namespace engine
