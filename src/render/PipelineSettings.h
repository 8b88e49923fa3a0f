// The groups of values that a pipeline asset carries for the stages.
#pragma once

#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Material.h"
#include "render/RenderEnums.h"

namespace QelEngine {

// The order of the two members counts, since ranges are written as braced pairs: {8, 512} sets min
// to 8 and max to 512.
struct MinMaxFloat {
    float min = 0, max = 0;
    void Fields(engine::FieldVisitor& v);
};

// ---- resources ----------------------------------------------------------------------------------

class BasePipelineResources : public engine::DataAsset {
    TYPED(BasePipelineResources, engine::DataAsset, "QelEngine.BasePipelineResources")

    virtual engine::Ref<engine::Material> defaultMaterial() { return nullptr; }
    // The base answers null for each default material and shader, so whoever asks through it has
    // to be ready for that.
    virtual engine::Ref<engine::Material> defaultParticleMaterial() { return nullptr; }
    virtual engine::Ref<engine::Material> defaultTerrainMaterial() { return nullptr; }
    virtual engine::Ref<engine::Material> defaultUIMaterial() { return nullptr; }
    virtual engine::Ref<engine::Shader> defaultShader() { return nullptr; }
    virtual engine::Ref<engine::Shader> terrainDetailGrassShader() { return nullptr; }
    // Leaves the vector as the caller passed it, without clearing it.
    virtual void GetRenderingLayerMaskNames(std::vector<std::string>& /*names*/) const {}
};

// Shaders and materials that the stages draw with.
class PipelineResources final : public BasePipelineResources {
    TYPED(PipelineResources, BasePipelineResources, "QelEngine.PipelineResources")

    struct DefaultMaterials {
        engine::Ref<engine::Material> pbrLit, phongLit, particle, terrainPbrLit, uiDefault;
        void Fields(engine::FieldVisitor& v);
    };
    struct FeatureMaterials {
        engine::Ref<engine::Material> blur, lensFlare, ssao;
        void Fields(engine::FieldVisitor& v);
    };
    struct PostShaders {
        // PostProcessing::IsOpen needs both bloom and uber; if either is missing the whole stage
        // stays closed. It doesn't test the other three.
        engine::Ref<engine::Shader> bloom, depthOfField, colorLut, uber, ambientOcclusion;
        void Fields(engine::FieldVisitor& v);
    };
    struct BuiltinShaders {
        engine::Ref<engine::Shader> pbrLit, phongLit, blit, blendBlit, finalBlit, copyDepth;
        engine::Ref<engine::ComputeShader> copyDepthCS;
        void Fields(engine::FieldVisitor& v);
    };
    struct TerrainShaders {
        engine::Ref<engine::Shader> grass;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    DefaultMaterials defaultMaterials;
    FeatureMaterials featureMaterials;
    PostShaders postShaders;
    BuiltinShaders builtinShaders;
    TerrainShaders terrainShaders;
    std::vector<std::string> renderingLayerMaskNames;
};

// ---- quality, optimisation, post-processing -----------------------------------------------------

struct PipelineQualitySetting {
    QELQualityLevel qualityLevel = QELQualityLevel::Perfect;
    bool isHDR = false;
    ColorRtForamt hdrColorFormat = ColorRtForamt::DefaultHDR;
    ColorRtForamt colorFormat = ColorRtForamt::Default;
    // AssemblySetting casts this to an integer and stores it as the engine's shader LOD, so the
    // numbers of the enum matter, not just their order.
    ShaderQuality shaderQuality = ShaderQuality::Default;
    MasterTextureLimit masterTextureLimit = MasterTextureLimit::FullRes;
    RtDimensionSize mainCameraResolution = RtDimensionSize::Full;
    RtDimensionSize mainCameraTransparentResolution = RtDimensionSize::Full;
    RtDimensionSize uiCameraResolution = RtDimensionSize::Full;
    DepthBit mainCameraDepthBit = DepthBit::DepthStencil32;
    DepthBit uiCameraDepthBit = DepthBit::DepthStencil32;
    void Fields(engine::FieldVisitor& v);
};

// An asset of its own, which PipelineContext holds by Ref; the quality, post-processing, shadow
// and analysis records are reached there by plain pointers instead.
class PipelineOptimizeSetting final : public engine::DataAsset {
    TYPED(PipelineOptimizeSetting, engine::DataAsset, "QelEngine.PipelineOptimizeSetting")

    struct PreZSetting {
        bool usePreZ = false, onlyAlphaTest = true;
        void Fields(engine::FieldVisitor& v);
    };
    struct SortSettting {
        bool useSortOptimize = false;
        int32_t opaqueSortingCriteria = 18, transparentSortingCriteria = 23;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    // The default text tells whoever edits the asset that these options gain speed without
    // affecting quality otherwise, but can cause strange rendering bugs, and that switching them
    // off is worth trying when one shows up.
    std::string desc =
        "该优化文件配置得当将带来不少的性能提升，其他不影响品质效果，但却可能是各种奇奇怪怪的渲染Bug之源，"
        "使用该文件优化的人应该相当理解其优化原理和可能导致的渲染问题。因此出现渲染问题可以尝试关掉优化";
    // Copied to RenderBufferAction::isEnableOptimize by every AssemblySetting, so a change takes
    // effect the next time that runs.
    bool useRenderBuffAction = false;
    bool useForwardMidLod = false;
    PreZSetting preZSetting;
    SortSettting sortSettting;
};

struct PipelinePostProcessingSetting {
    // Each effect has a bit of its own, so values combine: Bloom with ColorLut is 5. An enum class
    // has no & by itself, hence the casts to int32_t where a bit is tested.
    enum class PostProcessingFlag : int32_t {
        None = 0,
        Bloom = 1,
        DepthOfField = 2,
        ColorLut = 4,
        Distortion = 8,
        AmbientOcclusion = 16
    };

    // Both start as None, which keeps the post-processing stage closed until an asset sets a flag.
    // UI cameras read the second, all others the first.
    PostProcessingFlag scenePostProcessing{}, uiPostProcessing{};
    // Gives the size of the finished bloom texture as well as that of the pyramid's first level.
    RtDimensionSize bloomPrefilterSize = RtDimensionSize::Full;
    ColorRtForamt bloomPyramidFormat = ColorRtForamt::RGB111110Float;
    // An upper limit on the levels, held between 1 and 8 by BloomPost::Render; small targets get
    // fewer.
    int32_t bloomPyramidSize = 8;
    // Renders per second, used for the main camera when the pipeline asset limits the frame rate.
    // Values below 1 count as 1.
    int32_t bloomFrameRate = 30;
    void Fields(engine::FieldVisitor& v);
};

struct PipelineAnalyzeSetting {
    struct LuaMemorySetting {
        int32_t runCount = 100;
        MinMaxFloat precisionRange{1000, 100000}, memoryRange{8, 512};
        void Fields(engine::FieldVisitor& v);
    };
    int32_t profillingLevel = 0;
    LuaMemorySetting luaMemorySetting;
    void Fields(engine::FieldVisitor& v);
};

// ---- shadows ------------------------------------------------------------------------------------

enum class ShadowmapResolution : int32_t { Resolution2048, Resolution1024 };
// The numbers 0, 1 and 2 are not the counts; GetCascadesCount turns them into 1, 2 and 4.
enum class ShadowCascadesOption : int32_t { NoCascades, TwoCascades, FourCascades };

// PipelineContext points at this record without const, unlike the quality, post-processing and
// analysis ones, so a stage can call Update through it. The record belongs to the pipeline asset,
// and the pointer must not outlive it.
struct PipelineShadowSetting {
    void Update();  // keeps the splits in order
    int32_t GetCascadesCount() const;
    int32_t GetShadowmapResoulution() const;

    bool isSupportShadow = false, isSupportSoftShadow = false;
    RenderingLayerMask renderingLayerMask = RenderingLayerMask::ShadowCaster;
    float shadowDepthBias = 1, shadowNormalBias = 1;
    float shadowDistance = 70;
    ShadowmapResolution shadowmapResolution = ShadowmapResolution::Resolution2048;
    ShadowCascadesOption shadowCascades = ShadowCascadesOption::FourCascades;
    // Update leaves these defaults as they are: 3.35 lies between 0.01 and 9.9, 10 between 3.45
    // and 23.25, and 23.35 between 10.1 and 50.
    float csSplit1 = 3.35f, csSplit2 = 10, csSplit3 = 23.35f;
    bool useScreenShadow = false;
    engine::Ref<engine::Shader> screenShadowShader;
    float screenShadowIntensity = 0.5f;
    void Fields(engine::FieldVisitor& v);
};

// ---- culling by a depth pyramid -----------------------------------------------------------------

struct HizSetting {
    // Runs from the largest size to the smallest, so a higher number means a coarser pyramid; the
    // default is the middle one.
    enum class HizResolution : int32_t { SIZE_1024_512, SIZE_512_256, SIZE_256_128 };

    bool useHiz = false, isGPUDriven = true;
    engine::Ref<engine::ComputeShader> genHizMipmapCS;
    engine::Ref<engine::Shader> genHizMipmap;
    HizResolution hizResolution = HizResolution::SIZE_512_256;
    int32_t maxMipmapCount = 9;
    void Fields(engine::FieldVisitor& v);
};
struct SizeSetting {
    bool useSize = false;
    float cullingNear = 0, screenSizeCulling = 0.01f;
    void Fields(engine::FieldVisitor& v);
};
// Holds its two groups by value, so they live and die with the asset. By default only frustum
// culling is on.
class CullingSetting final : public engine::DataAsset {
    TYPED(CullingSetting, engine::DataAsset, "QelEngine.CullingSetting")

    void Fields(engine::FieldVisitor& v) override;

    HizSetting hiz;
    SizeSetting sizeCulling;
    bool useFrustum = true;
};

}  // namespace QelEngine
