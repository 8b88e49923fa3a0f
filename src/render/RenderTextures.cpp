/*
 * Hands out temporary render textures, keeps an account of their number and size, and picks the
 * formats and dimensions for them. GetTemporary enters a texture in the account or marks it as
 * used again, ReleaseTemporary marks it unused, and Update later drops what stayed unused. The
 * engine gets a texture back at the release itself, so the account trails behind it. Nothing is
 * counted before Initialize, though textures are handed out all the same. Sizes given as a
 * fraction follow the camera's current size, so such descriptors hold only as long as that does.
 */
#include "render/RenderTextures.h"

#include <algorithm>
#include <unordered_map>

#include "base/Numbers.h"
#include "core/QELTime.h"
#include "delivery/WebGLMemory.h"
#include "engine/Engine.h"
#include "render/Cameras.h"

namespace QelEngine {

using engine::RenderTextureFormat;
using WebGL::WebGLMemory;

namespace {

// The size is measured once, when the texture is first entered, so exactly the same amount is
// subtracted later. releaseTime has a meaning only while isUsing is false.
struct Item {
    int32_t size;
    bool isUsing;
    float releaseTime;
    RenderTextures::Texture texture;
};

struct State {
    bool isInitialize = false;
    std::vector<Item> account;  // in the order in which they were first taken
    int32_t totalCount = 0, totalSize = 0;
    std::unordered_map<RenderTextureFormat, bool> formatSupport;  // answers given once
} state;

// Yields the end of the account for an unknown texture. The result is good only until the account
// next changes.
auto Find(const RenderTextures::Texture& texture) {
    return std::find_if(state.account.begin(), state.account.end(),
                        [&](const Item& item) { return item.texture == texture; });
}

void TryIncRtSize(const RenderTextures::Texture& texture) {
    if (!state.isInitialize) return;
    // The engine may hand out a texture again that is still in the account. It is then only marked
    // as used; counting it a second time would leave the totals too high, as it is subtracted
    // once.
    if (auto known = Find(texture); known != state.account.end()) {
        known->isUsing = true;
        return;
    }
    const int32_t size = WebGLMemory::CalcAssetMemSize(texture);
    state.account.push_back({size, true, 0, texture});
    ++state.totalCount;
    state.totalSize += size;
    WebGLMemory::graphicMem += size;
}

void TryDescRtSize(const RenderTextures::Texture& texture) {
    auto known = Find(texture);
    // A texture taken before Initialize has no entry, and its return is ignored.
    if (!state.isInitialize || known == state.account.end()) return;
    known->isUsing = false;
    known->releaseTime = QELTime::GetFrameTime();
}

}  // namespace

void RenderTextures::Initialize() {
    // The first call replaces the whole state, which zeroes the totals and forgets the answers on
    // formats. Further calls do nothing until Dispose.
    if (!state.isInitialize) state = {.isInitialize = true};
}
// The client's total is left alone: a restart has set it to zero by now.
void RenderTextures::Dispose() {
    // The count and size keep their last values and can still be read until the next Initialize.
    if (std::exchange(state.isInitialize, false)) state.account.clear();
}

// One a frame leaves the account, a second after it was given back.
void RenderTextures::Update() {
    if (!state.isInitialize) return;
    const float now = QELTime::GetFrameTime();
    // The wait must exceed one second: a texture given back at 10.0 stays at 11.0 and may leave at
    // 11.5. Of several that are due, the one entered first goes, and the others wait for later
    // frames.
    auto old = std::find_if(state.account.begin(), state.account.end(),
                            [&](const Item& item) { return !item.isUsing && now - item.releaseTime > 1; });
    if (old == state.account.end()) return;
    // The totals are adjusted before the erase, which makes the iterator invalid.
    --state.totalCount;
    state.totalSize -= old->size;
    WebGLMemory::graphicMem -= old->size;
    state.account.erase(old);
}

int32_t RenderTextures::GetTotalRtCount() { return state.totalCount; }
int32_t RenderTextures::GetTotalRtSize() { return state.totalSize; }

// ---- taking and giving back ---------------------------------------------------------------------

RenderTextures::Texture RenderTextures::GetTemporary(const Descriptor& descriptor) {
    Texture texture = engine::Current().graphics->GetTemporary(descriptor);
    TryIncRtSize(texture);
    return texture;
}
RenderTextures::Texture RenderTextures::GetTemporary(int32_t width, int32_t height, int32_t depthBufferBits,
                                                     RenderTextureFormat colorFormat) {
    Descriptor descriptor{.width = width, .height = height, .format = colorFormat};
    descriptor.SetDepthBits(depthBufferBits);
    return GetTemporary(descriptor);
}
RenderTextures::Texture RenderTextures::GetTemporary(int32_t width, int32_t height, int32_t depthBufferBits) {
    // Asks for no alpha, so the result is RGB565 where the device supports it and Default
    // elsewhere.
    return GetTemporary(width, height, depthBufferBits, GetRenderTextureFormat(ColorRtForamt::RGB565, false));
}
RenderTextures::Texture RenderTextures::GetTemporary(RtDimensionSize rtDimensionSize, int32_t depthBufferBits,
                                                     RenderTextureFormat colorFormat) {
    int32_t width, height;
    GetRenderTextureSize(rtDimensionSize, width, height);
    return GetTemporary(width, height, depthBufferBits, colorFormat);
}
void RenderTextures::ReleaseTemporary(const Texture& texture) {
    // Empty references end here, which lets callers such as RenderTarget::Release pass slots that
    // were never filled.
    if (!texture.InstanceId()) return;
    engine::Current().graphics->ReleaseTemporary(texture);
    TryDescRtSize(texture);
}

// ---- formats and sizes --------------------------------------------------------------------------

bool RenderTextures::SupportsRenderTextureFormat(RenderTextureFormat format) {
    // try_emplace inserts false for a new format and reports that it did so. Only then is the
    // device asked, and the answer replaces the false.
    auto [answer, isNew] = state.formatSupport.try_emplace(format);
    if (isNew) answer->second = engine::Current().graphics->Supports(format);
    return answer->second;
}

// Alpha is settled first, then support. RGB111110Float with alpha becomes ARGBHalf, and if the
// device lacks that, Default. The fallbacks themselves are not checked, and a format without one
// is returned even if unsupported.
RenderTextureFormat RenderTextures::GetRenderTextureFormat(ColorRtForamt format, bool isNeedAlpha) {
    if (isNeedAlpha) {
        if (format == ColorRtForamt::RGB565) format = ColorRtForamt::Default;
        if (format == ColorRtForamt::DefaultHDR || format == ColorRtForamt::RGB111110Float)
            format = ColorRtForamt::ARGBHalf;
    }
    // The cast carries the number over, so both enums must give the same value to the same format.
    if (SupportsRenderTextureFormat(RenderTextureFormat(format))) return RenderTextureFormat(format);
    switch (format) {
        case ColorRtForamt::ARGBHalf:
        case ColorRtForamt::RGB565:
            return RenderTextureFormat::Default;
        case ColorRtForamt::RGB111110Float:
            return RenderTextureFormat::DefaultHDR;
        case ColorRtForamt::RHalf:
            return RenderTextureFormat::RFloat;
        default:
            return RenderTextureFormat(format);
    }
}

void RenderTextures::GetRenderTextureSize(RtDimensionSize rtDimensionSize, int32_t& width, int32_t& height) {
    // Fractions of a pixel are cut off, not rounded: a fraction of 0.5 on a width of 1281 gives
    // 640.5 and so 640.
    const float fraction = FractionOf(rtDimensionSize);
    width = base::TruncToInt(fraction * float(Cameras::cameraWidth()));
    height = base::TruncToInt(fraction * float(Cameras::camerHeight()));
}

RenderTextures::Descriptor RenderTextures::GetColorRtDescriptor(const PipelineContext& context,
                                                                RtDimensionSize size, bool needAlpha) {
    Descriptor descriptor;
    GetRenderTextureSize(size, descriptor.width, descriptor.height);
    descriptor.format = GetRenderTextureFormat(context.quality->colorFormat, needAlpha);
    return descriptor;
}
RenderTextures::Descriptor RenderTextures::GetHDRColorRtDescriptor(const PipelineContext& context,
                                                                   RtDimensionSize size, bool needAlpha) {
    // Called for the size; its format is replaced below, so alpha is not requested here.
    Descriptor descriptor = GetColorRtDescriptor(context, size, false);
    const bool isHdr = Cameras::GetCameraIsUseHdr(context);
    descriptor.format = GetRenderTextureFormat(
        isHdr ? context.quality->hdrColorFormat : context.quality->colorFormat, needAlpha);
    return descriptor;
}
RenderTextures::Descriptor RenderTextures::GetHDRColorDepthRtDescriptor(const PipelineContext& context,
                                                                        RtDimensionSize size, bool needAlpha,
                                                                        int32_t depthBufferBits) {
    Descriptor descriptor = GetHDRColorRtDescriptor(context, size, needAlpha);
    descriptor.SetDepthBits(depthBufferBits);
    return descriptor;
}
RenderTextures::Descriptor RenderTextures::GetDepthRtDescriptor(int32_t depthBufferBits) {
    return GetDepthRtDescriptor(Cameras::cameraWidth(), Cameras::camerHeight(), depthBufferBits);
}
RenderTextures::Descriptor RenderTextures::GetDepthRtDescriptor(int32_t width, int32_t height,
                                                                int32_t depthBufferBits) {
    Descriptor descriptor{.width = width, .height = height, .format = RenderTextureFormat::Depth};
    descriptor.SetDepthBits(depthBufferBits);
    return descriptor;
}
RenderTextures::Descriptor RenderTextures::GetGPUDepthRtDescriptor(RtDimensionSize size,
                                                                   int32_t depthBufferBits) {
    // Depth is kept as a float colour value that shaders can write at random positions, unlike the
    // Depth format of GetDepthRtDescriptor.
    Descriptor descriptor{.format = RenderTextureFormat::RFloat, .enableRandomWrite = true};
    GetRenderTextureSize(size, descriptor.width, descriptor.height);
    descriptor.SetDepthBits(depthBufferBits);
    return descriptor;
}

int32_t RenderTextures::GetDepthBit(const PipelineContext& context) {
    DepthBit bits = DepthBit::DepthStencil32;
    if (context.isMainCamera) bits = context.quality->mainCameraDepthBit;
    // Tested last, so the user interface setting wins for a camera that is both.
    if (context.isUIcamera) bits = context.quality->uiCameraDepthBit;
    Descriptor descriptor;
    // A configured value of 0 counts as 32. The number is read back from the descriptor, so
    // callers get the bits it really holds after SetDepthBits.
    descriptor.SetDepthBits(int32_t(bits) ? int32_t(bits) : 32);
    return descriptor.depthBits;
}

}  // namespace QelEngine
