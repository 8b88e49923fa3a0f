// Settings of the modules beside the pipeline: effects, culling by bounds, actors, terrain, levels of detail.
#pragma once

#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Material.h"
#include "render/PipelineSettings.h"

namespace QelEngine {

// The groups are nested plain structs held by value, so the asset owns all its settings, and a
// reference to a group is good only as long as the asset lives.
class ModulesSetting final : public engine::DataAsset {
    TYPED(ModulesSetting, engine::DataAsset, "QelEngine.Modules.ModulesSetting")

    // Culls effects by their size on the screen.
    struct CullingItem {
        // A bit mask; the default 1 sets the lowest bit alone.
        int32_t assetMask = 1;
        float cullingNear = 30, screenSizeCulling = 0.1f;
        void Fields(engine::FieldVisitor& v);
    };
    // Like CullingItem it is picked by an assetMask, but it ties a distance to a quality level.
    struct QualityLodItem {
        int32_t assetMask = 1;
        float distance = 0;
        QELQualityLevel QualityLevel = QELQualityLevel::Perfect;
        void Fields(engine::FieldVisitor& v);
    };
    struct BoundsCullingSetting {
        bool useBoundsCpuCulling = true;
        int32_t budgetPerFrame = 10000;
        void Fields(engine::FieldVisitor& v);
    };
    struct EffectSetting {
        bool isDirty = false;  // until the effect module has read the group again
        int32_t budgetPerFrame = 10000;
        // The switches are separate from the lists below: entries may stay in cullings or
        // qualityLods while their switch is off.
        bool useOrder = false, useCulling = false, useQualityLod = false;
        std::vector<CullingItem> cullings;
        std::vector<QualityLodItem> qualityLods;
        void Fields(engine::FieldVisitor& v);
    };
    struct WebGLEffectSetting {
        int32_t qualityLodBias = 0;
        // Two limits with separate defaults, 100 and 1000; nothing here forces the first to stay
        // below the second.
        int32_t maxLoopParticleCount = 100, maxParticleCount = 1000;
        bool useParticleAvageSizeCulling = false;
        int32_t avageSizeCountLimit = 3, avageSizeCalceSizeLimit = 20;
        float avageSizePercent = 1;
        bool useDynaimcSimulationSpeed = false;
        void Fields(engine::FieldVisitor& v);
    };
    struct SceneObjBoundsCullingSetting {
        bool useBoundsCulling = true;
        int32_t budgetPerFrame = 10000;
        void Fields(engine::FieldVisitor& v);
    };
    struct ActorSetting {
        enum class ActorLodFlag : int32_t { Auto, Low };

        // Raised by ModulesSetting::MarkDirty and not listed in Fields, so it exists only at run
        // time.
        bool isDirty = false;
        bool useActorLod = true;
        float screenSizeFactor = 1, minDistance = 10;
        ActorLodFlag flag = ActorLodFlag::Auto;
        int32_t budgetPerFrame = 1000;
        void Fields(engine::FieldVisitor& v);
    };
    struct DynamicResoluctionSetting {
        bool useDynaimcResoluction = false, useAutoScaleInCameraMove = false;
        // By default the resume speed is ten times the scale speed, 0.1 against 0.01.
        float autoScaleMin = 0.7f, autoScaleSpeed = 0.01f, autoResumeSpeed = 0.1f;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    // Marks the two groups that have a flag; the others have none. Separate flags let each reader
    // clear its own without hiding the change from the other. Code that alters the effect or actor
    // settings at run time has to call this for the change to be flagged.
    void MarkDirty() { effect.isDirty = actorSetting.isDirty = true; }

    // The text says that this asset holds shared modules concerned with performance or resource
    // checks, not with business logic.
    std::string desc =
        "放置各项目组的通用功能模块设置，这些模块一般不处理业务逻辑, 只对性能优化或资源检测负责";
    std::vector<std::string> assetMaskNames;
    BoundsCullingSetting boundsCPUCulling;
    EffectSetting effect;
    WebGLEffectSetting webGLEffect;
    SceneObjBoundsCullingSetting sceneObjBoundsCullingSetting;
    ActorSetting actorSetting;
    DynamicResoluctionSetting dynamicResoluction;
};

// ---- carried for the terrain, of which the client reads only whether details load at once ---------

struct PatchSetting {
    // One step of the patchMeshLods list; the vector keeps the authored order and nothing here
    // sorts it.
    struct PatchMeshLod {
        int32_t level = 0;
        float cameraDistance = 0, height = 0;
        void Fields(engine::FieldVisitor& v);
    };
    struct PatchAnalyze {
        bool off = false, useBakeInfoInEdit = false;
        void Fields(engine::FieldVisitor& v);
    };
    // Shaders are held as references to other assets, while the groups around them are stored by
    // value.
    engine::Ref<engine::Shader> shader;
    engine::Ref<engine::ComputeShader> cullingShader;
    bool useMeshLod = false;
    std::vector<PatchMeshLod> patchMeshLods;
    bool useShaderLod = false, useBakeInfoInMobile = false;
    PatchAnalyze analyze;
    // GPU driving is on by default, here as in the detail and level of detail settings.
    bool useGPUDriven = true, usePreZPass = false;
    void Fields(engine::FieldVisitor& v);
};

struct DetailSetting {
    struct DetailDensityCulling {
        bool useDensityCulling = false;
        // Each brace pair fills one range: distance runs from 32 to 256 and density from 0.2 to 1.
        MinMaxFloat distance{32, 256}, density{0.2f, 1};
        float mulDensity = 1;
        int32_t tileSize = 4;
        void Fields(engine::FieldVisitor& v);
    };
    struct SizeCulling {
        bool useSizeCulling = false;
        // The default screen size is a tenth of the one for effects, 0.01 against 0.1, and the
        // near distance is 100 instead of 30.
        float cullingNear = 100, screenSizeCulling = 0.01f;
        void Fields(engine::FieldVisitor& v);
    };
    // This type, ShaderLod and DetailLod have the same shape and the same default range of 200 to
    // 300. They remain separate types because each lists its switch under a different key.
    struct MeshLod {
        bool useMeshLod = false;
        MinMaxFloat cameraDistance{200, 300};
        void Fields(engine::FieldVisitor& v);
    };
    struct ShaderLod {
        bool useShaderLod = false;
        MinMaxFloat cameraDistance{200, 300};
        void Fields(engine::FieldVisitor& v);
    };
    struct DetailLod {
        bool useLod = false;
        MinMaxFloat cameraDistance{200, 300};
        void Fields(engine::FieldVisitor& v);
    };
    struct GpuSetting {
        engine::Ref<engine::ComputeShader> cullingShader;
        int32_t maxCount = 65535;
        // A copy apart from the one in CpuSetting, so a change here does not reach the CPU path.
        DetailDensityCulling densityCulling;
        SizeCulling sizeCulling;
        DetailLod detailLod;
        void Fields(engine::FieldVisitor& v);
    };
    struct CpuSetting {
        DetailDensityCulling densityCulling;
        SizeCulling sizeCulling;
        MeshLod meshLod;
        ShaderLod shaderLod;
        int32_t maxStrideCost = 0;
        bool isSync = false;
        void Fields(engine::FieldVisitor& v);
    };
    struct DetailAnalyze {
        bool off = false;
        void Fields(engine::FieldVisitor& v);
    };
    // Settings for both paths are present whatever useGPUDriven says, so flipping the switch loses
    // nothing.
    GpuSetting gpuSetting;
    CpuSetting cpuSetting;
    DetailAnalyze analyze;
    bool useGPUDriven = true;
    int32_t gpuDrivenThresholdCount = 0, instaningThresoldCount = 32;
    bool usePreZPass = false;
    void Fields(engine::FieldVisitor& v);
};

class TerrainSetting final : public engine::DataAsset {
    TYPED(TerrainSetting, engine::DataAsset, "QelEngine.TerrainSetting")

    void Fields(engine::FieldVisitor& v) override;
    // One flag covers patch and detail together, so a reader cannot tell which of them changed.
    // Assigning to a field does not raise it; the caller has to do so.
    void MarkDirty() { isDirty = true; }

    PatchSetting patch;
    DetailSetting detail;
    // Starts false, so a freshly made asset does not report a change by itself.
    bool isDirty = false;
};

// ---- levels of detail and clusters: carried with the asset --------------------------------------

class LodSetting final : public engine::DataAsset {
    TYPED(LodSetting, engine::DataAsset, "QelEngine.LodSetting")

    struct LoadSetting {
        int32_t loadMeshPerFrame = 5, asyncLoadThreadCount = 5, cacheTime = 120;
        void Fields(engine::FieldVisitor& v);
    };
    struct CpuCullingSetting {
        // These two factors and minDistance recur in GpuCullingSetting with equal defaults of 1, 1
        // and 25, but are stored apart.
        float screenSizeMulFactor = 1, cullMulFactor = 1;
        int32_t levelOffset = 0, jobDelayFrame = 0, updateSceneObjPerFrame = 50;
        float minDistance = 25;
        void Fields(engine::FieldVisitor& v);
    };
    struct GpuCullingSetting {
        engine::Ref<engine::ComputeShader> cullingShader;
        float screenSizeMulFactor = 1, cullMulFactor = 1, shaderMidLodDistance = 100,
              shaderMidLodScreenSizeMulFactor = 1, shadowCasterScreenSizeMulFactor = 1;
        int32_t budgetPerFrame = 10000;
        float minDistance = 25;
        void Fields(engine::FieldVisitor& v);
    };
    struct LodAnalyze {
        bool off = false;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    // Only raises the flag; unlike ClusterSetting's version it adjusts no values.
    void MarkDirty() { isDirty = true; }

    LoadSetting loadSetting;
    CpuCullingSetting cpuCullingSetting;
    GpuCullingSetting gpuCullingSetting;
    LodAnalyze analyze;
    bool useGPUDriven = true;
    bool isDirty = false;
};

class ClusterSetting final : public engine::DataAsset {
    TYPED(ClusterSetting, engine::DataAsset, "QelEngine.ClusterSetting")

    struct SizeSetting {
        // MarkDirty fills this struct from a positional list, so the order of the members matters.
        // All four are floats, and a swap would compile without complaint.
        float nearDistance = 200, nearSize = 25, farDistance = 1000, farSize = 50;
        void Fields(engine::FieldVisitor& v);
    };
    struct CullingSizeSetting {
        bool useSizeCulling = false;
        // A set of sizes apart from the one in EarlyZSetting; MarkDirty is what keeps the two
        // consistent.
        SizeSetting sizeSetting;
        void Fields(engine::FieldVisitor& v);
    };
    struct EarlyZSetting {
        // Sizes are reconciled only when this useSizeCulling and the one in CullingSizeSetting are
        // both on; useEarlyZ plays no part in that test.
        bool useEarlyZ = false, includeAlphaTest = false, useSizeCulling = false;
        SizeSetting sizeSetting;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    // Early Z never keeps smaller things than size culling leaves.
    void MarkDirty();

    bool useCluster = false;
    engine::Ref<engine::ComputeShader> cullingShader;
    bool useTriangleCulling = false;
    engine::Ref<engine::ComputeShader> triangleCullingShader;
    CullingSizeSetting cullingSize;
    // Starts with the same sizes as cullingSize, 25 and 50, so on untouched defaults MarkDirty
    // leaves them as they are.
    EarlyZSetting earlyZ;
    // Not listed in Fields; MarkDirty raises it whether or not it had to change any sizes.
    bool isDirty = false;
};

}  // namespace QelEngine
