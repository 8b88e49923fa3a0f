// The client's way to temporary render textures: sizes by the current camera, supported formats, an account.
#pragma once

#include "render/PipelineContext.h"

namespace QelEngine {

// Gives passes their temporary render textures through static calls, so there is no object to own.
// A caller takes a Descriptor sized by an RtDimensionSize, may alter it, passes it to GetTemporary
// and later gives the texture back with ReleaseTemporary. The other overloads of GetTemporary take
// the size and format directly.
class RenderTextures {
public:
    static constexpr base::TypeInfo Info{"QelEngine.RenderTextures", &base::Typed::Info};
    using Descriptor = engine::RenderTextureDescriptor;
    using Texture = engine::Ref<engine::RenderTexture>;

    static void Initialize();
    static void Dispose();
    static void Update();

    static int32_t GetTotalRtCount();
    // A signed 32-bit number holds up to 2147483647 bytes, just under 2 GiB.
    static int32_t GetTotalRtSize();  // bytes

    static Texture GetTemporary(const Descriptor& descriptor);
    static Texture GetTemporary(int32_t width, int32_t height, int32_t depthBufferBits,
                                engine::RenderTextureFormat colorFormat);
    static Texture GetTemporary(int32_t width, int32_t height, int32_t depthBufferBits);
    static Texture GetTemporary(RtDimensionSize rtDimensionSize, int32_t depthBufferBits,
                                engine::RenderTextureFormat colorFormat);
    // VellShadowProject calls this with null when it holds no texture yet, so null must stay
    // acceptable here.
    static void ReleaseTemporary(const Texture& texture);

    // The format, or what stands in for it on this device.
    static engine::RenderTextureFormat GetRenderTextureFormat(ColorRtForamt colorFormat, bool isNeedAlpha);
    static bool SupportsRenderTextureFormat(engine::RenderTextureFormat format);
    static void GetRenderTextureSize(RtDimensionSize rtDimensionSize, int32_t& width, int32_t& height);

    // Returned by value, so the caller can change its copy before allocating: VellShadowProject
    // sets the format to R8 and raises width and height to those of the texture it already holds.
    static Descriptor GetColorRtDescriptor(const PipelineContext& context, RtDimensionSize size,
                                           bool needAlpha);
    static Descriptor GetHDRColorRtDescriptor(const PipelineContext& context, RtDimensionSize size,
                                              bool needAlpha);
    static Descriptor GetHDRColorDepthRtDescriptor(const PipelineContext& context, RtDimensionSize size,
                                                   bool needAlpha, int32_t depthBufferBits);
    static Descriptor GetDepthRtDescriptor(int32_t depthBufferBits);
    static Descriptor GetDepthRtDescriptor(int32_t width, int32_t height, int32_t depthBufferBits);
    static Descriptor GetGPUDepthRtDescriptor(RtDimensionSize size, int32_t depthBufferBits);
    static int32_t GetDepthBit(const PipelineContext& context);
};

}  // namespace QelEngine
