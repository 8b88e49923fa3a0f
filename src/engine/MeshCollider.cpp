#include "engine/MeshCollider.h"

#include "engine/FieldVisitor.h"

namespace engine {

void MeshCollider::Fields(FieldVisitor& v) {
    Collider::Fields(v);
    v("sharedMesh", sharedMesh);
}

}  // namespace engine
