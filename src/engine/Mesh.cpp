#include "engine/Mesh.h"

#include "engine/FieldVisitor.h"

namespace engine {

void Mesh::Fields(FieldVisitor& v) {
    v("vertexCount", vertexCount);
    v("attributeCount", attributeCount);
    v("indexCounts", indexCounts);
}

}  // namespace engine
