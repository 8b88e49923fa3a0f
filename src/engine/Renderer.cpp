#include "engine/Renderer.h"

#include "engine/FieldVisitor.h"

namespace engine {

void Renderer::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("sharedMaterials", sharedMaterials);
    v("sortingOrder", sortingOrder);
}

void Renderer::SetSharedMaterial(const Ref<Material>& material) {
    if (sharedMaterials.empty()) sharedMaterials.resize(1);
    sharedMaterials.front() = material;
}

void MeshFilter::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("sharedMesh", sharedMesh);
}

void SkinnedMeshRenderer::Fields(FieldVisitor& v) {
    Renderer::Fields(v);
    v("sharedMesh", sharedMesh);
}

void SkinnedMeshRenderer::BakeMesh(Mesh& into) const {
    into.vertexCount = sharedMesh->vertexCount;
    into.attributeCount = sharedMesh->attributeCount;
    into.indexCounts = sharedMesh->indexCounts;
}

void SpriteRenderer::Fields(FieldVisitor& v) {
    Renderer::Fields(v);
    v("sprite", sprite);
}

}  // namespace engine
