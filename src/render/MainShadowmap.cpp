/*
 * Renders the shadow map of a directional main light, in one tile per cascade, and gives the
 * receiving shaders what they need to read it. When the main or edit mode camera renders,
 * CalcShadowIsOpening finds the map's size and fills csmData with a slice per cascade; Open then
 * draws the slices and sets the constants. If the first refuses, Close switches the keywords off
 * and releases the map. Open relies on the sizes and slices just computed, so it must not run
 * alone. ResolveScreenSpaceShadow reaches the current stage through impl and applies the shadows
 * in a blit over the screen.
 */
#include "render/MainShadowmap.h"

#include <algorithm>

#include "engine/Engine.h"
#include "render/Cameras.h"
#include "render/RenderTextures.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Matrix4x4;
using engine::Shader;
using engine::Vector3;
using engine::Vector4;

// ---- matrices and tiles -------------------------------------------------------------------------

int32_t ShadowUtils::GetMaxTileResolutionInAtlas(int32_t atlasWidth, int32_t atlasHeight, int32_t tileCount) {
    // Halves the tile from the shorter side until enough of them fit. For 2048 by 2048 and four
    // tiles, 2048 gives one tile and 1024 gives 2 * 2048 / 1024 = 4, so 1024 it is. Two tiles also
    // get 1024. The halving stops at 1 even if the count isn't reached.
    int32_t resolution = std::min(atlasWidth, atlasHeight);
    while (resolution > 1 && atlasWidth / resolution * atlasHeight / resolution < tileCount) resolution /= 2;
    return resolution;
}

// From the clip space to the texture's.
Matrix4x4 ShadowUtils::GetShadowTransform(Matrix4x4 proj, const Matrix4x4& view) {
    // The third row yields the depth; negating it undoes the reversed direction before the scaling
    // below. proj is a copy, so the projection used for drawing isn't affected.
    if (engine::Current().device.hasReversedDepth)
        for (float& value : proj.m[2]) value *= -1;
    // Halves and shifts each axis from -1..1 to 0..1: -1 becomes 0 and 1 becomes 1.
    const Matrix4x4 toTexture{{{0.5f, 0, 0, 0.5f}, {0, 0.5f, 0, 0.5f}, {0, 0, 0.5f, 0.5f}, {0, 0, 0, 1}}};
    return toTexture * (proj * view);
}

// Shrinks the slice's coordinates to its tile and moves them there. In a 2048 square map, a 1024
// tile at (1024, 1024) gets scale 0.5 and shift 0.5, so 0..1 becomes 0.5..1. It multiplies in
// place, so a second call on the same slice would shrink it twice.
void ShadowUtils::ApplySliceTransform(ShadowSliceData& slice, int32_t atlasWidth, int32_t atlasHeight) {
    const float width = float(atlasWidth), height = float(atlasHeight);
    Matrix4x4 tile;
    tile.m[0][0] = float(slice.resolution) / width;
    tile.m[1][1] = float(slice.resolution) / height;
    tile.m[0][3] = float(slice.offsetX) / width;
    tile.m[1][3] = float(slice.offsetY) / height;
    slice.shadowTransform = tile * slice.shadowTransform;
}

engine::Ref<engine::RenderTexture> ShadowUtils::GetTemporaryShadowTexture(int32_t width, int32_t height,
                                                                          int32_t bits) {
    using Format = engine::RenderTextureFormat;
    // A device without the shadow map format gets a plain depth texture.
    const Format format =
        RenderTextures::SupportsRenderTextureFormat(Format::Shadowmap) ? Format::Shadowmap : Format::Depth;
    auto texture = RenderTextures::GetTemporary(width, height, bits, format);
    texture->SetName("ShadowMap");
    texture->filterMode = engine::FilterMode::Bilinear;
    // Lookups past the edge must not wrap round to the opposite side of the map.
    texture->wrapMode = engine::WrapMode::Clamp;
    return texture;
}

// ---- the stage ----------------------------------------------------------------------------------

MainShadowmap::MainShadowmap() {
    // The newest stage takes the place, for the static ResolveScreenSpaceShadow to find.
    impl = this;
    mainLightShadowmap.Init("_MainLightShadowmapTexture");
}
MainShadowmap::~MainShadowmap() {
    // A newer stage may have taken the place already; clearing it regardless would cut that one
    // off.
    if (impl == this) impl = nullptr;
}

AttributeFlag MainShadowmap::GetAttributeFlag(const PipelineContext& context) {
    const PipelineShadowSetting& setting = *context.shadowSetting;
    // Only shadows applied over the screen ask for an intermediate target and the depth map;
    // shadows read while drawing objects need neither.
    if (!setting.isSupportShadow || !setting.useScreenShadow || context.isUIcamera)
        return AttributeFlag::None;
    return AttributeFlag::Intermediate | AttributeFlag::DepthMap;
}

void MainShadowmap::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep == ProcessStep::PipelineDispose) return Close();
    // Without a main camera there is nothing to cast them anew, and the others would keep the old ones.
    if (processStep == ProcessStep::MonitorRenderBegin && shadowmap && !context.context->isByHand &&
        !Cameras::IsMainCameraEnable())
        return Close();
    // Other cameras leave map and keywords as they are, and so draw with the shadows made for the
    // main one.
    if (processStep != ProcessStep::CamerRender || !(context.isMainCamera || context.isEditModeCamera))
        return;
    if (CalcShadowIsOpening(context))
        Open(context);
    else
        Close();
}

void MainShadowmap::Open(PipelineContext& context) {
    // Set before RenderCSM, which chooses the receiving keyword by it; ResolveScreenSpaceShadow
    // also reads it later.
    isUseScreenShadow = context.shadowSetting->useScreenShadow;
    // The map is kept from frame to frame and replaced only when its size changes. The old one is
    // released first, or it would be lost when the member is overwritten.
    if (!shadowmap || shadowmap->width != shadowmapWidth || shadowmap->height != shadowmapHeight) {
        ReleaseShadowmap();
        shadowmap = ShadowUtils::GetTemporaryShadowTexture(shadowmapWidth, shadowmapHeight, 16);
    }
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(context, shadowmap, RenderBufferAction::ColorLoadStoreClearAll());
    RenderCSM(context);
    target.Pop(context);
    // The slices were drawn with the light's matrices; without this, the camera's own drawing
    // would go on with them.
    engine::Commands commands("Revert Camera Matrices");
    commands->SetViewProjection(context.camera->WorldToCamera(), context.camera->Projection());
}

void MainShadowmap::Close() {
    // Also makes ResolveScreenSpaceShadow return at once, so it won't blit with a map that is
    // gone.
    isUseScreenShadow = false;
    {
        engine::Commands commands("ClearShadowState");
        // The keywords go off before the map is released, so that no shader goes on sampling it.
        commands->SetKeyword(ShaderKeywordStrings::MainLightShadows, false);
        commands->SetKeyword(ShaderKeywordStrings::MainLightShadowCascades, false);
        commands->SetKeyword(ShaderKeywordStrings::SoftShadows, false);
        commands->SetKeyword(ShaderKeywordStrings::MainLightShadowScreen, false);
    }
    ReleaseShadowmap();
}

void MainShadowmap::ReleaseShadowmap() {
    // The member becomes null in the same step, so closing twice doesn't release one texture
    // twice.
    RenderTextures::ReleaseTemporary(std::exchange(shadowmap, nullptr));
}

// ---- where shadows fall -------------------------------------------------------------------------

bool MainShadowmap::CalcShadowIsOpening(PipelineContext& context) {
    const PipelineShadowSetting& setting = *context.shadowSetting;
    // -1 means that there is no main light; it has to be ruled out before the index is used on the
    // next line.
    if (!setting.isSupportShadow || !context.isFirstOfTarget || context.mainLightIndex == -1) return false;
    const engine::VisibleLight& main = context.cullingResults->visibleLights[size_t(context.mainLightIndex)];
    if (main.type != engine::LightType::Directional || main.light->shadows == engine::LightShadows::None)
        return false;
    // With no bounds of casters there is nothing to draw, and an empty map would be wasted.
    if (!context.context->ShadowCasterBounds(context.cullingResults, context.mainLightIndex)) return false;
    const int32_t tiles = setting.GetCascadesCount(), size = setting.GetShadowmapResoulution();
    shadowmapWidth = size;
    // Two cascades lie side by side and need only half the height: for 2048, a map of 2048 by 1024
    // with two tiles of 1024. Three or four fill two rows of a square.
    shadowmapHeight = tiles == 2 ? size / 2 : size;
    return ExtractDirectionalLightMatrix(context, *main.light,
                                         ShadowUtils::GetMaxTileResolutionInAtlas(size, size, tiles));
}

bool MainShadowmap::ExtractDirectionalLightMatrix(PipelineContext& context, const engine::Light& light,
                                                  int32_t shadowResolution) {
    const PipelineShadowSetting& setting = *context.shadowSetting;
    const int32_t count = setting.GetCascadesCount();
    // The settings are percentages, the call takes fractions: 25 becomes 0.25.
    const Vector3 ratios{setting.csSplit1 / 100, setting.csSplit2 / 100, setting.csSplit3 / 100};
    for (int32_t i = 0; i < count; ++i) {
        auto split =
            context.context->DirectionalShadow(context.cullingResults, context.mainLightIndex, i, count,
                                               ratios, shadowResolution, light.shadowNearPlane);
        // One failed cascade refuses the whole map. Slices already written stay in csmData, but
        // the caller closes instead of drawing them.
        if (!split) return false;
        csmData.cascadeSplitDistances[size_t(i)] = split->sphere;
        ShadowSliceData& slice = csmData.slicesDatas[size_t(i)];
        // Tiles are filled row by row, two to a row: with a resolution of 1024, slice 1 starts at
        // (1024, 0), slice 2 at (0, 1024) and slice 3 at (1024, 1024).
        slice = {split->view,
                 split->projection,
                 ShadowUtils::GetShadowTransform(split->projection, split->view),
                 i % 2 * shadowResolution,
                 i / 2 * shadowResolution,
                 shadowResolution};
        // A single cascade covers the whole map, so its transform already fits.
        if (count != 1) ShadowUtils::ApplySliceTransform(slice, shadowmapWidth, shadowmapHeight);
    }
    return true;
}

// ---- casting ------------------------------------------------------------------------------------

void MainShadowmap::RenderCSM(PipelineContext& context) {
    const int32_t count = context.shadowSetting->GetCascadesCount();
    for (int32_t i = 0; i < count; ++i) RenderSlice(context, size_t(i));
    engine::Commands commands("Render Receive");
    // Objects read the map themselves only when the shadows aren't applied over the screen;
    // otherwise they would be darkened twice.
    commands->SetKeyword(ShaderKeywordStrings::MainLightShadows, !isUseScreenShadow);
    // Off while objects are drawn; ResolveScreenSpaceShadow switches it on for its blit.
    commands->SetKeyword(ShaderKeywordStrings::MainLightShadowScreen, false);
    commands->SetKeyword(ShaderKeywordStrings::MainLightShadowCascades, count > 1);
    SetupMainLightShadowReceiverConstants(context, *commands);
}

void MainShadowmap::RenderSlice(PipelineContext& context, size_t index) {
    static const int32_t bias = Shader::PropertyToID("_ShadowBias"),
                         direction = Shader::PropertyToID("_LightDirection");
    const ShadowSliceData& slice = csmData.slicesDatas[index];
    const engine::VisibleLight& main = context.cullingResults->visibleLights[size_t(context.mainLightIndex)];
    // A light shines along its local +z, so the turned -z points from the scene toward it.
    const Vector3 toLight = main.localToWorld.Direction({0, 0, -1});
    const float x = float(slice.offsetX), y = float(slice.offsetY), size = float(slice.resolution);

    engine::Commands commands("Render Main Shadowmap");
    commands->SetGlobalVector(bias, GetShadowBias(context, slice));
    commands->SetGlobalVector(direction, {toLight.x, toLight.y, toLight.z, 0});
    commands->SetViewport({x, y, size, size});
    // Leaves a border of 4 pixels on each side: a 1024 tile at 1024 is drawn from 1028 to 2044.
    // Soft or filtered lookups near the edge then don't pick up another cascade's depths.
    commands->EnableScissor({x + 4, y + 4, size - 8, size - 8});  // no caster reaches the neighbour's tile
    commands->SetViewProjection(slice.viewMatrix, slice.projectionMatrix);
    // DrawShadows goes through the context and not this buffer, so the bias, viewport and matrices
    // must be in force before it.
    commands.Execute();
    // Written to the light itself before the draw, and it stays there afterwards.
    main.light->renderingLayerMask = int32_t(context.shadowSetting->renderingLayerMask);
    context.context->DrawShadows(
        {context.cullingResults, context.mainLightIndex, csmData.cascadeSplitDistances[index], true});
    // Otherwise later drawing would still be cut to this tile.
    commands->DisableScissor();
}

// In the world's units a shadow texel covers.
Vector4 MainShadowmap::GetShadowBias(const PipelineContext& context, const ShadowSliceData& slice) {
    // An orthographic projection has 2 / width in its first entry, so 2 divided by it gives the
    // width back. A slice 40 units wide has 0.05 there: 2 / 0.05 = 40, and 40 / 1024 is about
    // 0.039 units per texel. The bias settings thus count in texels, and a wider cascade gets a
    // larger bias.
    const float texel = 2 / slice.projectionMatrix.m[0][0] / float(slice.resolution);
    return {-context.shadowSetting->shadowDepthBias * texel, -context.shadowSetting->shadowNormalBias * texel,
            0, 0};
}

// ---- receiving ----------------------------------------------------------------------------------

void MainShadowmap::SetupMainLightShadowReceiverConstants(const PipelineContext& context,
                                                          engine::CommandBuffer& commands) {
    static const int32_t worldToShadow = Shader::PropertyToID("_MainLightWorldToShadow"),
                         shadowParams = Shader::PropertyToID("_MainLightShadowParams"),
                         radii = Shader::PropertyToID("_CascadeShadowSplitSphereRadii");
    static const std::array<int32_t, 4> spheres{Shader::PropertyToID("_CascadeShadowSplitSpheres0"),
                                                Shader::PropertyToID("_CascadeShadowSplitSpheres1"),
                                                Shader::PropertyToID("_CascadeShadowSplitSpheres2"),
                                                Shader::PropertyToID("_CascadeShadowSplitSpheres3")};
    const size_t count = size_t(context.shadowSetting->GetCascadesCount());
    const engine::Light& light = *context.cullingResults->visibleLights[size_t(context.mainLightIndex)].light;

    Matrix4x4 noShadow = Matrix4x4::Zero();
    noShadow.m[2][2] = engine::Current().device.hasReversedDepth ? 1 : 0;
    // Every slot is overwritten before the used ones are filled, so after a change from four
    // cascades to two, the last two don't keep old matrices.
    csmData.mainLightShadowMatrices.fill(noShadow);
    for (size_t i = 0; i < count; ++i)
        csmData.mainLightShadowMatrices[i] = csmData.slicesDatas[i].shadowTransform;
    commands.SetGlobalTexture(mainLightShadowmap.id, shadowmap);
    commands.SetGlobalMatrices(worldToShadow, csmData.mainLightShadowMatrices);
    commands.SetGlobalVector(shadowParams, {light.shadowStrength, 0, 0, 0});
    // With one cascade there is nothing to choose between, so the spheres aren't sent.
    if (count > 1) {
        const auto& s = csmData.cascadeSplitDistances;
        for (size_t i = 0; i < 4; ++i) commands.SetGlobalVector(spheres[i], s[i]);
        // w is a sphere's radius, sent squared so that it can be compared with a squared distance
        // without a root: 10 goes out as 100.
        commands.SetGlobalVector(radii, {s[0].w * s[0].w, s[1].w * s[1].w, s[2].w * s[2].w, s[3].w * s[3].w});
    }
    SetupSoftShadows(context, light, commands);
}

void MainShadowmap::SetupSoftShadows(const PipelineContext& context, const engine::Light& light,
                                     engine::CommandBuffer& commands) {
    static const std::array<int32_t, 4> offsets{
        Shader::PropertyToID("_MainLightShadowOffset0"), Shader::PropertyToID("_MainLightShadowOffset1"),
        Shader::PropertyToID("_MainLightShadowOffset2"), Shader::PropertyToID("_MainLightShadowOffset3")};
    static const int32_t shadowmapSize = Shader::PropertyToID("_MainLightShadowmapSize");
    // Both the pipeline's setting and the light must ask for soft shadows.
    const bool isSoft =
        context.shadowSetting->isSupportSoftShadow && light.shadows == engine::LightShadows::Soft;
    // Set either way, so that a change from soft to hard takes effect; the values below matter
    // only for soft ones.
    commands.SetKeyword(ShaderKeywordStrings::SoftShadows, isSoft);
    if (!isSoft) return;
    // Half a texel in texture coordinates: for a width of 2048, 0.5 / 2048 or about 0.00024.
    const float width = float(shadowmapWidth), height = float(shadowmapHeight), u = 0.5f / width,
                v = 0.5f / height;
    if (engine::Current().device.isMobile) {
        // The four diagonal neighbours, half a texel away in both directions.
        const Vector4 around[] = {{-u, -v, 0, 0}, {u, -v, 0, 0}, {-u, v, 0, 0}, {u, v, 0, 0}};
        for (size_t i = 0; i < 4; ++i) commands.SetGlobalVector(offsets[i], around[i]);
    }
    // The reciprocals come first, then the plain size, so a shader can convert either way without
    // dividing.
    commands.SetGlobalVector(shadowmapSize, {1 / width, 1 / height, width, height});
}

void MainShadowmap::ResolveScreenSpaceShadow(PipelineContext& context) {
    // Does nothing without a stage, after Close, or when objects read the map themselves.
    if (!impl || !impl->isUseScreenShadow) return;
    static const int32_t intensity = Shader::PropertyToID("_ScreenShadowIntensity"),
                         inverse = Shader::PropertyToID("_InvViewProjection");
    RenderTarget& target = RenderTarget::Instance();
    {
        engine::Commands commands("ResolveScreenSpaceShadow");
        // Taken before the next intermediate target is requested, since the blit must read the
        // picture drawn so far and write to another texture.
        const engine::TargetId source = target.GetActiveColorRT();
        const auto destination =
            target.NextIntermediateColorRT(context, RenderBufferAction::ColorOnlyStore());
        commands->SetKeyword(ShaderKeywordStrings::MainLightShadowScreen, true);
        commands->SetGlobalFloat(intensity, context.shadowSetting->screenShadowIntensity);
        // Lets the shader go from a screen position and its depth back to a place in the world,
        // which it needs to look up the shadow map.
        commands->SetGlobalMatrix(inverse, CameraUtility::GetGpuInvVpMatrix(*context.camera, true));
        commands->Blit(source, destination,
                       context.TryGetSharedMaterial(context.shadowSetting->screenShadowShader));
    }
    // The blit has changed the render target, and the drawing that follows needs the camera's own
    // again.
    target.RevertRenderTarget(context);
}

}  // namespace QelEngine
