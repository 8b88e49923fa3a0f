// The values by which the stages, features and settings of the pipeline understand each other.
#pragma once

#include <cstdint>

#include "render/RtDimensionSize.h"

namespace QelEngine {

// Joins and tests the bits of the enumerations below.
template <class E>
concept BitSet = requires(E e) {
    IsBitSet(e);
};
template <BitSet E>
constexpr E operator|(E a, E b) {
    return E(int32_t(a) | int32_t(b));
}
template <BitSet E>
constexpr E& operator|=(E& a, E b) {
    return a = a | b;
}
template <BitSet E>
constexpr bool Has(E set, E any) {
    return (int32_t(set) & int32_t(any)) != 0;
}

enum class ProcessStep : int32_t {
    MonitorRenderBegin,  // once a frame, before the first camera
    CameraRenderBegin,
    CamerRender,  // the camera is culled and drawn; every pass event falls in here
    CamerRenderEnd,
    MonitorRenderEnd,  // once a frame, after the last camera
    PipelineDispose
};

// Where in a camera's render features take part.
enum class PassEvent : int32_t {
    BeforeEarlyDrawPass,
    AfterRenderingOpaques,
    BeforeRenderingTransparents,
    AfterRenderingTransparents,
    BeforeRenderingPostProcessing,
    AfterRenderingPostProcessing
};

// What a stage or feature needs of a camera's frame.
enum class AttributeFlag : int32_t {
    None = 0,
    Intermediate = 1,  // the camera draws into a texture in place of its own target
    DepthMap = 2,
    SingleInPassEvent = 4,  // of features of this type, one runs a pass event
    IncludeTransparentDepthMap = 8,
    ExpensivePreDepthMap = 16,  // the depth map is drawn before everything else
    HDR = 32,
    OverrideIntermediate = 64
};
void IsBitSet(AttributeFlag);

enum class CameraTag : int32_t {
    Untagged,
    SceneCamera,  // the editor's: none exists on a device
    PreviewCamera,
    MainCamera,
    UICamera,
    UISceneCamera,
    Max
};
enum class CameraTagFlag : int32_t {
    None = 0,
    Untagged = 1,
    SceneCamera = 2,
    PreviewCamera = 4,
    MainCamera = 8,
    UICamera = 16,
    UISceneCamera = 32
};
void IsBitSet(CameraTagFlag);
constexpr CameraTagFlag FlagOf(CameraTag tag) { return CameraTagFlag(1 << int32_t(tag)); }

// What was computed for the current camera already.
enum class CameraCalcedFlag : int32_t {
    None = 0,
    FrustumPlanes = 2,
    FrustumCorners = 4,
    FrustumBounds = 8,
    GPUVpMatrix = 16,
    CPUVpMatrix = 32
};
void IsBitSet(CameraCalcedFlag);

enum class GPUDrivenFlag : int32_t { None = 0, GenDepthMap = 1, Revrse = 2 };
void IsBitSet(GPUDrivenFlag);

enum class DepthMapOption : int32_t { Auto, PerDraw, DelayBlit };

enum class QELQualityLevel : int32_t { Perfect, Good, Normal, Low };
enum class ShaderQuality : int32_t { Default = 300, Mid = 200, Low = 100 };
enum class MasterTextureLimit : int32_t { FullRes, HalfRes, QuarterRes };
enum class DepthBit : int32_t { DepthStencil32 = 32, DepthStencil24 = 24, Depth16 = 16 };

// By the numbers of engine::RenderTextureFormat; content may name others.
enum class ColorRtForamt : int32_t {
    ARGBHalf = 2,
    RGB565 = 4,
    Default = 7,
    DefaultHDR = 9,
    RFloat = 14,
    RHalf = 15,
    RGB111110Float = 22
};

// The client's own rendering layers of renderers.
enum class RenderingLayerMask : int32_t {
    None = 0,
    Default = 1,
    Reflection = 2,
    ShadowCaster = 4,
    DefaultMidLod = 8,
    Distort = 16,
    DefaultLimitInPQ = 32,
    DefaultLimitInGQ = 64,
    DefaultLimitInNQ = 128,
    ShadowReceive = 256,
    HighPriorityLoad = 32768
};
void IsBitSet(RenderingLayerMask);

}  // namespace QelEngine
