/*
 * Keeps the things that draw in step with the engine's Visuals: a renderer is added when enabled,
 * removed when disabled, and reports through Moved when its box may have changed. The box in the
 * world comes from the virtual LocalBounds, which asks the virtual DrawnMesh, so a subclass
 * replaces whichever of the two fits it. A mesh renderer draws the mesh held by the filter beside
 * it, so the filter has to pass changes on.
 */
#include "engine/Renderer.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Visuals.h"

namespace engine {

void Renderer::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("sharedMaterials", sharedMaterials);
    v("sortingOrder", sortingOrder);
    v("renderingLayerMask", renderingLayerMask);
    v("castShadows", castShadows);
    v("receiveShadows", receiveShadows);
    v("lightmapIndex", lightmapIndex);
    v("lightmapScaleOffset", lightmapScaleOffset);
    v("reflectionProbeUsage", reflectionProbeUsage);
    v("lightProbeUsage", lightProbeUsage);
}

void Renderer::OnEnable() { Current().visuals.Add(*this); }
void Renderer::OnDisable() { Current().visuals.Remove(*this); }
void Renderer::Moved() { Current().visuals.Moved(*this); }
// Seen in frame 9, it still counts as visible in frame 10 but not in 11. The initial -2 fails even
// in frame 0.
bool Renderer::IsVisible() const { return slot >= 0 && lastSeen + 1 >= Current().visuals.Frame(); }

Bounds Renderer::LocalBounds() const {
    Ref<Mesh> mesh = DrawnMesh();
    return mesh ? mesh->GetBounds() : Bounds();
}

Bounds Renderer::WorldBounds() const { return LocalBounds().Moved(Transform().LocalToWorld()); }

void Renderer::SetSharedMaterial(const Ref<Material>& material) {
    if (sharedMaterials.empty()) sharedMaterials.resize(1);
    sharedMaterials.front() = material;
}

// Giving the renderer another shared material later makes the next call copy that one. Null comes
// back when there is no first material.
Ref<Material> Renderer::OwnMaterial() {
    Ref<Material> shared = SharedMaterial();
    if (!shared || shared == ownMaterial) return shared;
    ownMaterial = CreateAsset<Material>(shared->Name());
    ownMaterial->CopyFrom(*shared);
    SetSharedMaterial(ownMaterial);
    return ownMaterial;
}

Ref<Mesh> MeshRenderer::DrawnMesh() const {
    auto filter = Get<MeshFilter>();
    return filter ? filter->SharedMesh() : nullptr;
}

void MeshFilter::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("sharedMesh", sharedMesh);
}
void MeshFilter::SetSharedMesh(const Ref<Mesh>& mesh) {
    sharedMesh = mesh;
    if (auto renderer = Get<MeshRenderer>()) renderer->Moved();
}

void SkinnedMeshRenderer::Fields(FieldVisitor& v) {
    Renderer::Fields(v);
    v("sharedMesh", sharedMesh);
    v("bones", bones);
    v("rootBone", rootBone);
    v("quality", quality);
}
void SkinnedMeshRenderer::SetSharedMesh(const Ref<Mesh>& mesh) {
    sharedMesh = mesh;
    Moved();
}
void SkinnedMeshRenderer::BakeMesh(Mesh& into) const {
    into.vertexCount = sharedMesh->vertexCount;
    into.attributeCount = sharedMesh->attributeCount;
    into.indexCounts = sharedMesh->indexCounts;
    into.SetBounds(sharedMesh->GetBounds());
}

void SpriteRenderer::Fields(FieldVisitor& v) {
    Renderer::Fields(v);
    v("sprite", sprite);
}
Bounds SpriteRenderer::LocalBounds() const {
    constexpr float PixelsPerUnit = 100;
    if (!sprite) return {};
    // A sprite of 200 by 100 pixels gives 1 and 0.5, half its size in units, and no depth.
    return {{}, {sprite->rect.width / PixelsPerUnit / 2, sprite->rect.height / PixelsPerUnit / 2, 0}};
}

}  // namespace engine
