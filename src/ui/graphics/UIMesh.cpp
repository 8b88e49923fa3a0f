#include "ui/graphics/UIMesh.h"

#include <utility>

UIMeshPool& UIMeshPool::Of(UIMeshKind kind) {
    static UIMeshPool pools[size_t(UIMeshKind::Count)];
    return pools[size_t(kind)];
}

std::shared_ptr<UIMesh> UIMeshPool::Get() {
    if (meshes.empty()) return std::make_shared<UIMesh>();
    auto mesh = std::move(meshes.back());
    meshes.pop_back();
    return mesh;
}

static constexpr size_t MostIdleVertices = 256;  // that a mesh of the pool has room for

void UIMeshPool::Release(std::shared_ptr<UIMesh> mesh) {
    if (!mesh || meshes.size() >= maxCount) return;
    // Or all of them would grow to the longest text's size in time.
    if (mesh->vertices.capacity() > MostIdleVertices) *mesh = {};
    mesh->vertices.clear();
    mesh->triangles.clear();
    mesh->hasUV1 = false;
    meshes.push_back(std::move(mesh));
}
