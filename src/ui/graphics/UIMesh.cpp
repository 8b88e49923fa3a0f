#include "ui/graphics/UIMesh.h"

#include <algorithm>
#include <cmath>
#include <utility>

uint8_t ToByte(float channel) {
    if (!(channel > 0)) return 0;  // nor for what is no number
    return uint8_t(std::nearbyint(std::min(channel, 1.0f) * 255));
}
Color32 ToColor32(const engine::Color& color) {
    return {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)};
}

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
