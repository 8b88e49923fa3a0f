/*
 * Answers bounds and ray queries from the triangles of the shared mesh; without a mesh it gives
 * default bounds and no contact.
 */
#include "engine/MeshCollider.h"

#include "engine/FieldVisitor.h"
#include "engine/TriangleTree.h"

namespace engine {

void MeshCollider::Fields(FieldVisitor& v) {
    Collider::Fields(v);
    v("sharedMesh", sharedMesh);
}

Bounds MeshCollider::LocalBounds() const { return sharedMesh ? sharedMesh->Triangles().Box() : Bounds(); }

std::optional<RayContact> MeshCollider::Meet(const Ray& ray) const {
    return sharedMesh ? sharedMesh->Triangles().Meet(ray) : std::nullopt;
}

}  // namespace engine
