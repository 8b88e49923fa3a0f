// What makes scene objects visible, as far as nothing is drawn on a real screen: its materials and switches.
#pragma once

#include <unordered_map>
#include <vector>

#include "engine/Component.h"
#include "engine/Material.h"
#include "engine/Math.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"

namespace engine {

// Values of one renderer that go before its materials', by property id.
struct MaterialPropertyBlock {
    std::unordered_map<int32_t, Vector4> vectors;  // colours, too
};

class Renderer : public Component {
    TYPED(Renderer, Component, "Engine.Renderer")

    void Fields(FieldVisitor& v) override;

    Ref<Material> SharedMaterial() const {
        return sharedMaterials.empty() ? nullptr : sharedMaterials.front();
    }
    void SetSharedMaterial(const Ref<Material>& material);  // the first

    std::vector<Ref<Material>> sharedMaterials;
    int32_t sortingOrder = 0;
    bool forceRenderingOff = false;
    MaterialPropertyBlock propertyBlock;
};

// Draws the mesh of the MeshFilter beside it.
class MeshRenderer final : public Renderer {
    TYPED(MeshRenderer, Renderer, "Engine.MeshRenderer")
};

class MeshFilter final : public Component {
    TYPED(MeshFilter, Component, "Engine.MeshFilter")

    void Fields(FieldVisitor& v) override;

    Ref<Mesh> sharedMesh;
};

class SkinnedMeshRenderer final : public Renderer {
    TYPED(SkinnedMeshRenderer, Renderer, "Engine.SkinnedMeshRenderer")

    void Fields(FieldVisitor& v) override;
    void BakeMesh(Mesh& into) const;  // the mesh in its present pose

    Ref<Mesh> sharedMesh;
};

class SpriteRenderer final : public Renderer {
    TYPED(SpriteRenderer, Renderer, "Engine.SpriteRenderer")

    void Fields(FieldVisitor& v) override;

    Ref<Sprite> sprite;
};

}  // namespace engine
