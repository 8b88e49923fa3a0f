#include "engine/Mesh.h"

#include "script/Binding.h"

void BindMesh(script::ClassTree& tree) {
    tree.Class<engine::Mesh>().Get<&engine::Mesh::vertexCount>("vertexCount");
}
