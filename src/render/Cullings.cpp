/*
 * Builds a chain of ever smaller depth textures from the main camera's depth map. Cullings asks
 * for that depth map when the chain is wanted and releases the textures when the pipeline is
 * disposed of. HizGenerator picks size and format, keeps its textures from one frame to the next,
 * and fills them with a compute shader or, failing that, by drawing with a material. The texture
 * and the view matrix that belongs to it are left in the context as lastHizMipmap and
 * lastVpMatrix.
 */
#include "render/Cullings.h"

#include <algorithm>
#include <bit>

#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "render/Cameras.h"
#include "render/DepthMap.h"
#include "render/RenderTextures.h"

namespace QelEngine {

using engine::Shader;
using engine::TargetId;
using Format = engine::RenderTextureFormat;

// Threads of a compute group, and the smallest level.
static constexpr int32_t GroupWidth = 32, GroupHeight = 16;

Cullings& Cullings::Instance() {
    static Cullings instance;
    return instance;
}
AttributeFlag Cullings::GetAttributeFlag(const PipelineContext& context) {
    // Other cameras never ask for a depth map here, as TryGenHizMipmap ignores them.
    return context.isMainCamera && HizGenerator::IsNeedGenerateHiz(context) ? AttributeFlag::DepthMap
                                                                            : AttributeFlag::None;
}
void Cullings::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep != ProcessStep::PipelineDispose) return;
    // Cleared before the release, so that the context doesn't keep a texture that was handed back.
    context.lastHizMipmap = nullptr;
    hizGenerator.ReleaseHizMipmap();
}

// Drawing with a material is held to the same conditions, so without compute support for groups of
// 32 by 16 there is no chain at all.
bool HizGenerator::IsNeedGenerateHiz(const PipelineContext& context) {
    return context.cullingSetting && context.cullingSetting->hiz.useHiz &&
           SystemInfos::IsSupportComputeShader() &&
           SystemInfos::IsSupportComputeGroupSize(GroupWidth, GroupHeight, 1);
}

HizGenerator::Size HizGenerator::GetResoultion(HizSetting::HizResolution resolution) {
    if (resolution == HizSetting::HizResolution::SIZE_512_256) return {512, 256};
    // A value other than the two smaller sizes gives 1024 by 512.
    return resolution == HizSetting::HizResolution::SIZE_256_128 ? Size{256, 128} : Size{1024, 512};
}

engine::RenderTextureDescriptor HizGenerator::GetRenderTextureDescriptor(const PipelineContext& context,
                                                                         Size size, bool& isUseGpuDriven) {
    const HizSetting& setting = context.cullingSetting->hiz;
    // Counts the halvings down to the width of one group. For 1024, 1024 / 32 is 32, which has 6
    // bits: widths 1024, 512, 256, 128, 64 and 32. Widths 512 and 256 give 5 and 4 levels. Each
    // size is twice as wide as high, so the last level is 32 by 16, exactly one group.
    const int32_t levels = std::bit_width(uint32_t(size.width / GroupWidth));
    const bool hasHalf = RenderTextures::SupportsRenderTextureFormat(Format::RHalf);
    // The compute path needs one of the two formats to be supported; otherwise the chain is drawn
    // with the material.
    isUseGpuDriven =
        setting.isGPUDriven && (hasHalf || RenderTextures::SupportsRenderTextureFormat(Format::RFloat));
    // At least one level, and none smaller than a group. Random write is asked for when the
    // compute shader has to write into the texture.
    return {.width = size.width,
            .height = size.height,
            .format = hasHalf ? Format::RHalf : Format::RFloat,
            .mipCount = std::clamp(setting.maxMipmapCount, 1, levels),
            .enableRandomWrite = isUseGpuDriven};
}

static engine::Ref<engine::RenderTexture> Take(const engine::RenderTextureDescriptor& descriptor,
                                               const char* name) {
    // Comes from the pool of temporary textures, so it has to go back through ReleaseHizMipmap.
    auto texture = engine::Current().graphics->GetTemporary(descriptor);
    texture->SetName(name);
    texture->wrapMode = engine::WrapMode::Clamp;
    // Point filtering returns stored depths; blending neighbours would invent depths that no
    // surface has.
    texture->filterMode = engine::FilterMode::Point;
    return texture;
}

// Not every way of drawing leaves a depth map behind.
static bool HasDepthMap(const PipelineContext& context) {
    const TargetId depth = DepthMap::GetDepthmapIdentifier(context);
    // A depth map given as a texture is checked directly; one given by name exists if a global
    // texture is set under that name.
    if (depth.kind != TargetId::Named) return bool(depth.texture);
    return bool(engine::Current().graphics->GlobalTexture(depth.nameId));
}

void HizGenerator::TryGenHizMipmap(PipelineContext& context) {
    // Leaves the main camera's chain untouched while other cameras are drawn.
    if (!context.isMainCamera) return;
    if (!IsNeedGenerateHiz(context) || !HasDepthMap(context)) {
        // Readers must not go on using a chain from an earlier view.
        context.lastHizMipmap = nullptr;
        return ReleaseHizMipmap();
    }
    bool isUseGpuDriven = false;
    const auto descriptor = GetRenderTextureDescriptor(
        context, GetResoultion(context.cullingSetting->hiz.hizResolution), isUseGpuDriven);
    // The texture is reused until the settings change its size, level count or random write. The
    // format isn't compared because it follows from what the device supports, not from the
    // settings.
    if (hizMipmap && (hizMipmap->width != descriptor.width || hizMipmap->height != descriptor.height ||
                      hizMipmap->mipmapCount != descriptor.mipCount ||
                      hizMipmap->enableRandomWrite != descriptor.enableRandomWrite))
        ReleaseHizMipmap();
    if (!hizMipmap) hizMipmap = Take(descriptor, "hizMipmap");
    if (isUseGpuDriven) {
        GenHizMipmapInGPU(context);
    } else {
        // The second texture has the same descriptor and is released together with the first, so
        // their levels match.
        if (!hizMipmapPingPong) hizMipmapPingPong = Take(descriptor, "hizPingPong");
        GenHizMipmapInCPU(context);
    }
    context.lastHizMipmap = hizMipmap;
    // Stored along with the chain, so that positions can be projected as they were when its depths
    // were drawn.
    context.lastVpMatrix = CameraUtility::GetGpuVpMatrix(*context.camera, false);
}

void HizGenerator::GenHizMipmapInGPU(PipelineContext& context) {
    static const int32_t source = Shader::PropertyToID("_SourceTex"), dest = Shader::PropertyToID("_DestTex"),
                         depth = Shader::PropertyToID("_DepthMap"),
                         params = Shader::PropertyToID("_HizMipmapParams");
    const auto& shader = context.cullingSetting->hiz.genHizMipmapCS;
    if (!shader) return;
    const int32_t first = shader->FindKernel("GenHizMipmap0"), next = shader->FindKernel("GenHizMipmap");
    int32_t width = hizMipmap->width, height = hizMipmap->height;
    const float w = float(width), h = float(height);

    engine::Commands commands("Hiz-GenMipMap(GPUDriven)");
    commands->isAsync = SystemInfos::IsSupportsAsyncCompute();
    // The first kernel fills level 0 from the depth map; the other makes each further level from
    // the one above it.
    commands->SetComputeTexture(shader, first, dest, hizMipmap);
    commands->SetComputeTexture(shader, first, depth, DepthMap::GetDepthmapIdentifier(context));
    commands->SetComputeVector(shader, params, {1 / w, 1 / h, w, h});
    // One thread per texel: 1024 by 512 takes 32 by 32 groups of 32 by 16.
    commands->Dispatch(shader, first, width / GroupWidth, height / GroupHeight, 1);
    // Levels go in order, since each reads the one just written. Level 1 of 1024 by 512 is 512 by
    // 256 and takes 16 by 16 groups; at the smallest level a single group is left.
    for (int32_t level = 1; level < hizMipmap->mipmapCount; ++level) {
        width /= 2;
        height /= 2;
        commands->SetComputeTexture(shader, next, source, TargetId(hizMipmap, level - 1));
        commands->SetComputeTexture(shader, next, dest, TargetId(hizMipmap, level));
        commands->Dispatch(shader, next, width / GroupWidth, height / GroupHeight, 1);
    }
}

// Each level is reduced into the second texture and copied back: none is read while it is drawn into.
void HizGenerator::GenHizMipmapInCPU(PipelineContext& context) {
    static const int32_t depth = Shader::PropertyToID("_HizCameraDepthTexture"),
                         params = Shader::PropertyToID("_MainTexParams");
    enum { FromDepth, Reduce, CopyBack };
    const auto material = context.TryGetSharedMaterial(context.cullingSetting->hiz.genHizMipmap);
    float width = float(hizMipmap->width), height = float(hizMipmap->height);
    {
        engine::Commands commands("Hiz-GenMipMap");
        commands->SetGlobalTexture(depth, hizMipmap);
        commands->Blit(DepthMap::GetDepthmapIdentifier(context), hizMipmap, material, FromDepth);
        for (int32_t level = 1; level < hizMipmap->mipmapCount; ++level) {
            // Describes the level being read. For level 1 of a 1024 by 512 chain that is 1/1024,
            // 1/512 and level 0.
            commands->SetGlobalVector(params, {1 / width, 1 / height, float(level - 1), 0});
            commands->Blit(TargetId(hizMipmap, level - 1), TargetId(hizMipmapPingPong, level), material,
                           Reduce);
            // The copy back reads the level just written, so the level number changes.
            commands->SetGlobalVector(params, {1 / width, 1 / height, float(level), 0});
            commands->Blit(TargetId(hizMipmapPingPong, level), TargetId(hizMipmap, level), material,
                           CopyBack);
            width = std::floor(width / 2);
            height = std::floor(height / 2);
        }
    }
    // The blits end on a level of the chain, so the camera's target has to be set again before
    // drawing goes on.
    RenderTarget::Instance().RevertRenderTarget(context);
}

void HizGenerator::ReleaseHizMipmap() {
    for (auto* texture : {&hizMipmap, &hizMipmapPingPong})
        if (texture->InstanceId())
            engine::Current().graphics->ReleaseTemporary(std::exchange(*texture, nullptr));
}

}  // namespace QelEngine
