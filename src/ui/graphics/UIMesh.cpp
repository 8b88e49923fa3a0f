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

void UIMeshPool::Release(std::shared_ptr<UIMesh> mesh) {
    if (!mesh || meshes.size() >= maxCount) return;
    mesh->vertices.clear();
    mesh->triangles.clear();
    mesh->hasUV1 = false;
    meshes.push_back(std::move(mesh));
}
