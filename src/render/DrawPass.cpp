/*
 * Opens a camera's render and draws its geometry in a fixed order. EarlyDrawPass pushes the
 * target, DrawPass fills it, and OnCameraRenderExecuteComplete pops it again. Draws pass through
 * DrawQueue, which turns a small description into filtering and drawing settings and applies the
 * layer override. The optional depth pass and the shaded opaque passes must agree on queues and
 * layers, because the shaded ones then only test for equal depth. Registered features run between
 * the stages.
 */
#include "render/DrawPass.h"

#include <array>

#include "render/Cullings.h"
#include "render/Features.h"
#include "render/GPUInstances.h"
#include "render/MainShadowmap.h"
#include "render/RenderPipelineUtil.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::QueueRange;

// ---- where the camera draws ---------------------------------------------------------------------

void EarlyDrawPass::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep != ProcessStep::CamerRender) return;
    Features::Instance().Execute(PassEvent::BeforeEarlyDrawPass, context);
    // The flag is gathered beforehand from the stages that need a texture to draw into; without it
    // the camera's own target is used.
    if (Has(context.camerasAttributeFlag, AttributeFlag::Intermediate))
        RenderTarget::Instance().PushIntermediate(context);
    else
        RenderTarget::Instance().PushCamera(context);
}
void EarlyDrawPass::OnCameraRenderExecuteComplete(PipelineContext& context) {
    RenderTarget::Instance().PopCamera(context);
}

// ---- what it draws ------------------------------------------------------------------------------

namespace {

// Full detail is layer 1, the middle one 8: both at once unless they have passes of their own.
constexpr uint32_t FullLayer = 1, MidLayer = 8, AllLayers = 9;
// The two ranges touch but do not overlap: queue 2449 is drawn as solid, 2450 as alpha tested, so
// no object is drawn twice.
constexpr QueueRange Solid{1000, 2449}, AlphaTest{2450, 2500};

}  // namespace

void DrawPass::DrawQueue(PipelineContext& context, const Draw& draw) {
    // The override replaces the layers of each draw. With a mask of 4 and the middle detail pass
    // in use, both passes filter by 4 and differ only in their shader tags.
    const bool isOverridden = context.isMainCamera && overrideLayerMask != 0;
    const auto filtering = RenderPipelineUtil::CreateFilteringSettings(
        context, draw.queues, context.camera->cullingMask, isOverridden ? overrideLayerMask : draw.layers);
    auto drawing = RenderPipelineUtil::CreateDrawingSettings(context, draw.tags, draw.sorting);
    drawing.overrideMaterial = draw.overrideMaterial;
    drawing.canvases = true;
    // Depth needs no lighting data, so none is asked for per object.
    if (draw.isDepthOnly) drawing.perObjectData = engine::PerObjectNone;
    context.context->DrawRenderers(context.cullingResults, drawing, filtering, draw.state);
}

void DrawPass::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep != ProcessStep::CamerRender) return;
    RenderTarget::Instance().SetFinalBlit(this);
    // A UI camera skips the opaque part altogether, a UI scene camera has one plain opaque draw,
    // and other cameras run the whole sequence. All of them go on to the transparents.
    if (context.isUISceneCamera)
        DrawUISceneOpaque(context);
    else if (!context.isUIcamera)
        DrawOpaqueSequence(context);
    DrawTransparent(context);
}

void DrawPass::DrawUISceneOpaque(PipelineContext& context) {
    // There is no depth pass and no split by detail here, so one draw covers both layers.
    DrawQueue(context, {.tags = ShaderTagIds::Lit,
                        .queues = QueueRange::Opaque(),
                        .layers = AllLayers,
                        .overrideMaterial = RenderPipelineUtil::overrideOpaqueMaterial});
    Features::Instance().Execute(PassEvent::AfterRenderingOpaques, context);
}

void DrawPass::DrawOpaqueSequence(PipelineContext& context) {
    const bool usePreZ = context.optimize->preZSetting.usePreZ;
    // After a depth pass the cut-out pixels are already missing from the depth buffer, and the
    // equal test rejects them. The shader can therefore skip its own alpha test.
    auto switchAlphaTest = [&](bool off) {
        if (usePreZ)
            RenderPipelineUtil::SetKeyword("OffAlphaTest(On)", ShaderKeywordStrings::OffAlphaTest, off);
    };
    PreDrawOpaque(context);
    DrawOpaque(context, Solid, false);
    switchAlphaTest(true);
    DrawOpaque(context, AlphaTest, true);
    // The keyword outlives the draw, so it is switched off before the sky and the transparents.
    switchAlphaTest(false);
    DrawSkybox(context);
    GPUInstances::Instance().Draw(context);
    // Copied after the sky and the instances, so that any depth they write is included, and before
    // the features that may read it.
    depthMap.CopyDepthMap(context);
    MainShadowmap::ResolveScreenSpaceShadow(context);
    Features::Instance().Execute(PassEvent::AfterRenderingOpaques, context);
}

// Depth alone, so that each pixel is shaded once.
void DrawPass::PreDrawOpaque(PipelineContext& context) {
    const PipelineOptimizeSetting& optimize = *context.optimize;
    if (!optimize.preZSetting.usePreZ) return;
    const QueueRange queues = optimize.preZSetting.onlyAlphaTest ? AlphaTest : QueueRange::Opaque();
    DrawQueue(context, {.tags = {&ShaderTagIds::DepthOnly, 1},
                        .queues = queues,
                        .layers = optimize.useForwardMidLod ? FullLayer : AllLayers,
                        .isDepthOnly = true});
    // The middle layer has its own depth tag, so the first draw is narrowed to layer 1 and this
    // one takes layer 8; together they cover the same 9.
    if (optimize.useForwardMidLod)
        DrawQueue(context, {.tags = {&ShaderTagIds::DepthOnly_Mid, 1},
                            .queues = queues,
                            .layers = MidLayer,
                            .isDepthOnly = true});
}

void DrawPass::DrawOpaque(PipelineContext& context, QueueRange queues, bool isAlphaTest) {
    const PipelineOptimizeSetting& optimize = *context.optimize;
    engine::RenderStateBlock state;
    // Equal depth without writing is right only for queues that PreDrawOpaque has drawn; others
    // would fail the test and vanish. With onlyAlphaTest set, the solid queue keeps the default
    // state and the alpha tested one gets Equal; without it both get Equal.
    if (optimize.preZSetting.usePreZ && (isAlphaTest || !optimize.preZSetting.onlyAlphaTest))
        state = engine::DepthState{false, engine::DepthCompare::Equal};
    DrawQueue(context, {.tags = ShaderTagIds::Lit,
                        .queues = queues,
                        .layers = optimize.useForwardMidLod ? FullLayer : AllLayers,
                        .overrideMaterial = RenderPipelineUtil::overrideOpaqueMaterial,
                        .state = state});
    if (optimize.useForwardMidLod)
        DrawQueue(
            context,
            {.tags = {&ShaderTagIds::Forward_Mid, 1}, .queues = queues, .layers = MidLayer, .state = state});
}

// The override belongs to the main camera whatever it clears to; others draw it where they clear to a sky.
void DrawPass::DrawSkybox(PipelineContext& context) {
    if (context.isMainCamera || context.camera->clearFlags == engine::CameraClear::Skybox)
        RenderPipelineUtil::DrawSky(context);
}

void DrawPass::DrawTransparent(PipelineContext& context) {
    Features::Instance().Execute(PassEvent::BeforeRenderingTransparents, context);
    engine::Ref<engine::Material> material = RenderPipelineUtil::overrideTransparentMaterial;
    // The transparent override wins; the overdraw material is a fallback for the main camera
    // alone. With neither set, the override stays null.
    if (!material && context.isMainCamera) material = RenderPipelineUtil::overdrawMaterial;
    DrawQueue(context, {.tags = ShaderTagIds::Lit,
                        .queues = QueueRange::Transparent(),
                        .layers = AllLayers,
                        .sorting = engine::SortTransparent,
                        .overrideMaterial = material});
    Cullings::Instance().TryGenerateHizMap(context);
    Features::Instance().Execute(PassEvent::AfterRenderingTransparents, context);
}

// ---- to the screen ------------------------------------------------------------------------------

void DrawPass::BlitToBackBuffer(PipelineContext& context, const engine::TargetId& colorRT) {
    engine::Commands commands("FinalBlit");
    RenderPipelineUtil::BlitToBackBuffer(
        context, commands, colorRT,
        context.TryGetSharedMaterial(context.resources->builtinShaders.finalBlit));
}

AttributeFlag DrawPass::GetAttributeFlag(const PipelineContext& context) {
    const PipelineQualitySetting& quality = *context.quality;
    const bool mainScales = quality.mainCameraResolution != RtDimensionSize::Full ||
                            quality.mainCameraTransparentResolution < quality.mainCameraResolution;
    // Drawing at another size than the screen needs a texture in between. The transparent
    // resolution counts for the main camera only, the UI camera has its own setting, and other
    // cameras ask for nothing here.
    const bool needs = (context.isMainCamera && mainScales) ||
                       (context.isUIcamera && quality.uiCameraResolution != RtDimensionSize::Full);
    return needs ? AttributeFlag::Intermediate : AttributeFlag::None;
}

}  // namespace QelEngine
