// Gives renderers their meshes from the pool, in the level of detail that is asked for.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "engine/Renderer.h"

namespace QelEngine::WebGL {

class MeshAttach final : public engine::Component {
    TYPED(MeshAttach, engine::Component, "QelEngine.WebGL.MeshAttach")

    enum class LodEnableMethod : int32_t {
        AutoEnableLevel0,
        AutoEnableLevel1,
        DynamicEnable,  // nothing until TryDynamicEnable tells the level
        AutoEnableLevel2
    };
    struct MeshItem {
        engine::Ref<engine::Renderer> renderer;
        int32_t guidStrId = 0;
        int32_t guidStrIdLod1 = 0, guidStrIdLod2 = 0;  // 0 or less when there is none
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override { TryReleaseMesh(); }
    void OnDestroy() override { TryReleaseMesh(); }

    void TryDynamicEnable(int32_t lodLevel);  // above 2: no meshes
    void ForgetLodLevel();                    // the best one is next, but isn't loaded yet
    int32_t GetUseLodLevel() const { return dynamicUseLodLevel; }
    bool IsCanRendering() const;  // nothing is missing
    bool IsGivenUp() const;       // what is missing couldn't be had so far

    const MeshItem* GetMeshItem(const engine::Ref<engine::Renderer>& renderer) const;
    void ChangeRendererUseMeshData(const engine::Ref<engine::Renderer>& renderer, int32_t guidStrId,
                                   int32_t guidStrIdLod1, int32_t guidStrIdLod2);
    void ApplyMesh(const engine::Ref<engine::Renderer>& renderer,
                   const engine::Ref<engine::Mesh>& mesh) const;

    void SetLoadPriority(LoadPriority value);
    void SetMemoryTag(MemoryTag value) { memoryTag = value; }
    void GetAttachABNames(std::set<std::string>& attachAbNameSet) const;

    std::vector<MeshItem> meshs;
    LodEnableMethod lodEnableMethod = LodEnableMethod::AutoEnableLevel0;
    MemoryTag memoryTag = MemoryTag::Defualt;

private:
    struct MeshLoadedItem {
        PoolSlot<MeshPools> mesh;
        bool isReady = false;  // loaded, or none is needed
    };

    void TryGetMesh();
    void TryReleaseMesh();
    bool IsMeshNeeded(const MeshItem& item) const;
    int32_t GuidOf(const MeshItem& item) const;

    std::vector<MeshLoadedItem> loadedMeshAssets;
    LoadPriority loadPriority = LoadPriority::Normal;
    int32_t dynamicUseLodLevel = 0;
    bool isInitialized = false;
    bool isHadDynamicEnable = false;
};

}  // namespace QelEngine::WebGL
