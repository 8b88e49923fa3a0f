// Gives particle systems the meshes that their particles come from.
#pragma once

#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "engine/Particles.h"

namespace QelEngine::WebGL {

// Pairs each particle system in `meshs` with a slot of the mesh pool. The first OnEnable builds
// the slots, OnEnable and Update poll those that aren't loaded, and OnDisable gives the meshes
// back.
class ShapeMeshAttach final : public engine::Component {
    TYPED(ShapeMeshAttach, engine::Component, "QelEngine.WebGL.ShapeMeshAttach")

    struct ShapeMeshItem {
        engine::Ref<engine::ParticleSystem> particleSystem;
        int32_t guidStrId = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override { TryGetMesh(); }
    void OnDisable() override;

    void SetLoadPriority(LoadPriority value);

    std::vector<ShapeMeshItem> meshs;

private:
    struct MeshLoadedItem {
        engine::Ref<engine::ParticleSystem> particleSystem;
        PoolSlot<MeshPools> mesh;
    };

    void TryInitialize();
    void TryGetMesh();

    // Built once from `meshs`, so what is added there after the first OnEnable gets no slot.
    std::vector<MeshLoadedItem> loadedMeshAssets;
    LoadPriority loadPriority = LoadPriority::Normal;
    bool isInitialized = false;
};

}  // namespace QelEngine::WebGL
