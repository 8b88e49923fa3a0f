// What makes scene objects visible: materials, switches, and a box that cameras test.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Material.h"
#include "engine/Matrix.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"

namespace engine {

class Renderer : public Component {
    TYPED(Renderer, Component, "Engine.Renderer")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    Ref<Material> SharedMaterial() const {
        return sharedMaterials.empty() ? nullptr : sharedMaterials.front();
    }
    void SetSharedMaterial(const Ref<Material>& material);  // the first
    // The first material as its own: a copy of the shared one at the first call.
    Ref<Material> OwnMaterial();

    virtual Ref<Mesh> DrawnMesh() const { return nullptr; }
    virtual Bounds LocalBounds() const;
    Bounds WorldBounds() const;
    void Moved();            // the box in the world is computed anew before the next camera looks
    bool IsVisible() const;  // some camera saw it in this frame or the last

    std::vector<Ref<Material>> sharedMaterials;
    int32_t sortingOrder = 0;
    int32_t renderingLayerMask = 1;
    bool castShadows = true, receiveShadows = true;
    int32_t lightmapIndex = -1;  // -1: none
    Vector4 lightmapScaleOffset{1, 1, 0, 0};
    int32_t reflectionProbeUsage = 0, lightProbeUsage = 0;  // 0: off
    bool forceRenderingOff = false;
    MaterialPropertyBlock propertyBlock;

private:
    friend class Visuals;

    Ref<Material> ownMaterial;
    int32_t slot = -1;  // among all that can be seen
    bool isMoved = false;
    int64_t lastSeen = -2;
};

// Draws the mesh of the MeshFilter beside it.
class MeshRenderer final : public Renderer {
    TYPED(MeshRenderer, Renderer, "Engine.MeshRenderer")

    Ref<Mesh> DrawnMesh() const override;
};

class MeshFilter final : public Component {
    TYPED(MeshFilter, Component, "Engine.MeshFilter")

    void Fields(FieldVisitor& v) override;

    const Ref<Mesh>& SharedMesh() const { return sharedMesh; }
    void SetSharedMesh(const Ref<Mesh>& mesh);

private:
    Ref<Mesh> sharedMesh;
};

class SkinnedMeshRenderer final : public Renderer {
    TYPED(SkinnedMeshRenderer, Renderer, "Engine.SkinnedMeshRenderer")

    void Fields(FieldVisitor& v) override;
    Ref<Mesh> DrawnMesh() const override { return sharedMesh; }
    void BakeMesh(Mesh& into) const;  // the mesh in its present pose

    const Ref<Mesh>& SharedMesh() const { return sharedMesh; }
    void SetSharedMesh(const Ref<Mesh>& mesh);

    std::vector<Ref<engine::Transform>> bones;  // may be more than the mesh has, and some of them none
    Ref<engine::Transform> rootBone;
    int32_t quality = 0;  // bones that move a vertex: 1, 2 or 4; 0 as the settings say

private:
    Ref<Mesh> sharedMesh;
};

// Draws the way that its object has taken.
class TrailRenderer final : public Renderer {
    TYPED(TrailRenderer, Renderer, "Engine.TrailRenderer")
};

class SpriteRenderer final : public Renderer {
    TYPED(SpriteRenderer, Renderer, "Engine.SpriteRenderer")

    void Fields(FieldVisitor& v) override;
    Bounds LocalBounds() const override;

    Ref<Sprite> sprite;
};

}  // namespace engine
