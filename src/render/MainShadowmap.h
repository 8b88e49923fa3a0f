// Stage of the pipeline: the main light's shadows, one texture for all cascades.
#pragma once

#include <array>

#include "render/RenderTarget.h"

namespace QelEngine {

struct ShadowSliceData {
    engine::Matrix4x4 viewMatrix, projectionMatrix, shadowTransform;
    int32_t offsetX = 0, offsetY = 0, resolution = 1024;
};

// One entry a cascade; what lies beyond is filled with the matrix that shadows nothing.
struct CSMData {
    // Holds one matrix more than slicesDatas: index 4 has no slice behind it, so a loop over this
    // array must not use the same bound on the slices.
    std::array<engine::Matrix4x4, 5> mainLightShadowMatrices;
    std::array<ShadowSliceData, 4> slicesDatas;
    // The braces value-initialise the array, so entries that no cascade has filled hold no
    // leftover memory.
    std::array<engine::Vector4, 4> cascadeSplitDistances{};  // spheres
};

// Declares static functions only and keeps no state, so atlas sizes and matrices have to be passed
// in on each call.
class ShadowUtils {
public:
    static int32_t GetMaxTileResolutionInAtlas(int32_t atlasWidth, int32_t atlasHeight, int32_t tileCount);
    // The projection comes by value and can be altered inside without touching the caller's
    // matrix.
    static engine::Matrix4x4 GetShadowTransform(engine::Matrix4x4 proj, const engine::Matrix4x4& view);
    // Returns nothing: the result lands in `slice` itself, which is changed in place.
    static void ApplySliceTransform(ShadowSliceData& slice, int32_t atlasWidth, int32_t atlasHeight);
    static engine::Ref<engine::RenderTexture> GetTemporaryShadowTexture(int32_t width, int32_t height,
                                                                        int32_t bits);
};

class MainShadowmap final : public IExecute {
public:
    MainShadowmap();
    ~MainShadowmap() override;

    static AttributeFlag GetAttributeFlag(const PipelineContext& context);
    void Execute(ProcessStep processStep, PipelineContext& context) override;
    // Shadows the finished picture, in place of each object.
    static void ResolveScreenSpaceShadow(PipelineContext& context);

private:
    bool CalcShadowIsOpening(PipelineContext& context);
    bool ExtractDirectionalLightMatrix(PipelineContext& context, const engine::Light& light,
                                       int32_t shadowResolution);
    void Open(PipelineContext& context);
    void Close();
    void RenderCSM(PipelineContext& context);
    void RenderSlice(PipelineContext& context, size_t index);
    static engine::Vector4 GetShadowBias(const PipelineContext& context, const ShadowSliceData& slice);
    void SetupMainLightShadowReceiverConstants(const PipelineContext& context,
                                               engine::CommandBuffer& commands);
    void SetupSoftShadows(const PipelineContext& context, const engine::Light& light,
                          engine::CommandBuffer& commands);
    void ReleaseShadowmap();

    // Static functions such as ResolveScreenSpaceShadow have no `this` and can reach an instance's
    // state only through a pointer like this one. It starts as null.
    static inline MainShadowmap* impl = nullptr;

    // Both are 0 until a size has been set, so neither may serve as a divisor before that.
    int32_t shadowmapWidth = 0, shadowmapHeight = 0;
    RenderTargetHandle mainLightShadowmap;
    engine::Ref<engine::RenderTexture> shadowmap;
    CSMData csmData;
    bool isUseScreenShadow = false;
};

}  // namespace QelEngine
