// Many copies of one mesh, baked into batches and drawn at once.
#pragma once

#include <map>

#include "engine/Component.h"
#include "render/AssetMaskFlag.h"
#include "render/PipelineContext.h"

namespace QelEngine {

class GPUInstances {
public:
    struct Batch {
        engine::Ref<engine::Mesh> mesh;
        engine::Ref<engine::Material> material;
        bool oddNegativeScaling = false;
        std::vector<engine::Matrix4x4> matrices;
        int32_t lightmapIndex = -1;
        std::vector<engine::Vector4> lightmapScaleOffsets;  // one a copy
        void Fields(engine::FieldVisitor& v);
    };

    static GPUInstances& Instance();
    void Initialize() { isInitialized = true; }
    void Dispose() { isInitialized = false; }  // registered batches stay

    // The batch stays its owner's, who removes it before changing it. Keys are never used again.
    int32_t AddInstancing(const Batch& batch);
    void RemoveInstancing(int32_t key);
    void Draw(PipelineContext& context);

private:
    struct GPUInstancing {
        const Batch* batch = nullptr;
        engine::MaterialPropertyBlock propertyBlock;
        bool isDirty = true;
    };
    static void SampleLightProbes(GPUInstancing& info);
    static void UpdateLightmap(GPUInstancing& info);
    static void DrawForwardPass(const GPUInstancing& info, engine::CommandBuffer& commands);

    bool isInitialized = true;
    std::map<int32_t, GPUInstancing> instancingInfoDic;
    int32_t incKey = 0;
};

// The batches of a scene.
class QELScene final : public engine::Component {
    TYPED(QELScene, engine::Component, "QelEngine.QELScene")

    using InstancingDrawItem = GPUInstances::Batch;

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { CreateInstancing(); }
    void OnDisable() override { DelInstancing(); }
    void SetInstances(std::vector<InstancingDrawItem> items);

    AssetMaskFlag assetMask = AssetMaskFlag::Scene;
    engine::Ref<engine::SceneObject> instancingObjectsBake;  // what they were baked from

private:
    void CreateInstancing();
    void DelInstancing();

    std::vector<InstancingDrawItem> instances;
    std::vector<int32_t> instatncingKeys;
};

}  // namespace QelEngine
