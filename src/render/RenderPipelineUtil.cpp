/*
 * Derives culling results, draw settings and filters from the PipelineContext, and copies pictures
 * with a full-screen quad. The context must be filled in order: culling comes first, because
 * GetMainLightIndex reads the visible lights in context.cullingResults, and CreateDrawingSettings
 * in turn reads the main light index and the count of additional lights stored there. The copy
 * functions record into the caller's command buffer and execute it before they return. The
 * override materials and the quad are static and so shared by all cameras.
 */
#include "render/RenderPipelineUtil.h"

#include "base/Format.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "render/Features.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Material;
using engine::Ref;

// ---- culling and drawing ------------------------------------------------------------------------

engine::CullingHandle RenderPipelineUtil::GetCullingResults(PipelineContext& context, bool isSimpleCull) {
    engine::CullingParameters parameters = engine::CullingParametersOf(*context.camera);
    parameters.shadowDistance = context.shadowSetting->shadowDistance;
    // A simple cull replaces the camera's options as a whole, while a full one keeps them and only
    // takes out occlusion and stereo.
    if (isSimpleCull)
        parameters.options = engine::CullNothingMore;
    else
        parameters.options &= ~(engine::CullOcclusion | engine::CullStereo);
    // Has to follow the branch above, since the simple case assigns the options anew and would
    // overwrite a bit cleared earlier.
    if (!context.shadowSetting->isSupportShadow) parameters.options &= ~engine::CullShadowCasters;
    return context.context->Cull(parameters);
}

// Swaps only the two standard criteria, SortOpaque and SortTransparent, for the configured ones.
// Any other criteria come back unchanged, as do all of them when there are no optimize settings or
// the switch is off.
static int32_t OptimizedSorting(const PipelineContext& context, int32_t criteria) {
    if (!context.optimize || !context.optimize->sortSettting.useSortOptimize) return criteria;
    if (criteria == engine::SortTransparent) return context.optimize->sortSettting.transparentSortingCriteria;
    return criteria == engine::SortOpaque ? context.optimize->sortSettting.opaqueSortingCriteria : criteria;
}

engine::DrawingSettings RenderPipelineUtil::CreateDrawingSettings(PipelineContext& context,
                                                                  std::span<const int32_t> shaderTagIds,
                                                                  int32_t sortingCriteria) {
    engine::DrawingSettings settings;
    // An empty tag list does not stop the caller: it gets default settings that name no shader
    // tag, and the log entry is the only sign.
    if (shaderTagIds.empty()) {
        engine::LogError("CreateDrawingSettings Error!");
        return settings;
    }
    for (int32_t tag : shaderTagIds) settings.AddTag(tag);
    settings.sorting = OptimizedSorting(context, sortingCriteria);
    settings.mainLightIndex = context.mainLightIndex;
    settings.dynamicBatching = true;
    settings.instancing = !context.camera->isPreview;
    // The light indices per object are requested only when there are additional lights to index.
    settings.perObjectData =
        context.additionalLightCount > 0 ? engine::PerObjectLitWithIndices : engine::PerObjectLit;
    return settings;
}

// What is drawn at better levels only; user interfaces always draw it.
static uint32_t QualityLayers(const PipelineContext& context) {
    // Bits 5 to 7 are the quality layers. 0xE0 holds all three, 0xC0 bits 6 and 7, 0x80 bit 7
    // alone. A renderer whose only layer is bit 5 is thus drawn at Perfect or by a user interface
    // camera, one with only bit 7 from Normal upwards.
    if (context.isUIcamera) return 0xE0;
    switch (context.quality->qualityLevel) {
        case QELQualityLevel::Perfect:
            return 0xE0;
        case QELQualityLevel::Good:
            return 0xC0;
        case QELQualityLevel::Normal:
            return 0x80;
        case QELQualityLevel::Low:
            break;
    }
    return 0;
}
engine::FilteringSettings RenderPipelineUtil::CreateFilteringSettings(PipelineContext& context,
                                                                      engine::QueueRange queues,
                                                                      int32_t layerMask,
                                                                      uint32_t renderingLayerMask) {
    // Only masks that include bit 0 are widened. At Good, a mask of 1 becomes 0xC1, while a mask
    // of 2 stays 2 at every level.
    if (renderingLayerMask & 1) renderingLayerMask |= QualityLayers(context);
    return {queues, layerMask, renderingLayerMask};
}

// The scene's sun wins wherever it stands in the list, otherwise the brightest directional light
// does. With intensities 0.5, 2 and 2 the result is 1, as a tie keeps the earlier light. The
// result is -1 when no directional light is visible or none but the sun could qualify because
// their intensities are not above 0.
int32_t RenderPipelineUtil::GetMainLightIndex(const PipelineContext& context) {
    const auto& lights = context.cullingResults->visibleLights;
    const Ref<engine::Light>& sun = engine::Current().graphics->environment.sun;
    int32_t brightest = -1;
    float best = 0;
    for (size_t i = 0; i < lights.size(); ++i) {
        const Ref<engine::Light>& light = lights[i].light;
        // Null lights are skipped before the comparison with the sun, so an unset sun cannot match
        // an empty entry.
        if (!light || lights[i].type != engine::LightType::Directional) continue;
        if (light == sun) return int32_t(i);
        if (light->intensity <= best) continue;
        best = light->intensity;
        brightest = int32_t(i);
    }
    return brightest;
}

// ---- diagnostic views ---------------------------------------------------------------------------

static std::string NameOf(const Ref<Material>& material) {
    // A null material is a valid way to clear an override, so it yields an empty name here and is
    // not dereferenced.
    return material ? material->Name() : std::string();
}

void RenderPipelineUtil::SetOverrideMaterial(const Ref<Material>& opaque, const Ref<Material>& transparent) {
    overrideOpaqueMaterial = opaque;
    overrideTransparentMaterial = transparent;
    engine::LogError(base::Format("[RenderPipelineUtil]SetMainCameraOverrideMaterial: {0}, {1}",
                                  NameOf(opaque), NameOf(transparent)));
}
void RenderPipelineUtil::SetOverdrawMaterial(const Ref<Material>& material) {
    overdrawMaterial = material;
    engine::LogError(base::Format("[RenderPipelineUtil]SetOverdrawMaterial: {0}", NameOf(material)));
}

// ---- copies -------------------------------------------------------------------------------------

void RenderPipelineUtil::BlitToBackBuffer(PipelineContext& context, engine::Commands& commands,
                                          const engine::TargetId& colorRT, const Ref<Material>& material) {
    // Recorded ahead of the draw in the same buffer, so that the copy already runs with the right
    // shader variant.
    commands->SetKeyword(ShaderKeywordStrings::LinearToSRGBConversion,
                         engine::Current().device.needsSrgbConversion);
    RenderTarget::WrapperTarget(*commands, engine::TargetId::CameraTarget(),
                                RenderBufferAction::ColorOnlyStore(), engine::TargetId::CameraTarget(),
                                RenderBufferAction::DepthNoLoadNoStore());
    BlitInDrawMesh(context, commands, colorRT, material);
}

void RenderPipelineUtil::BlitInDrawMesh(PipelineContext& context, engine::Commands& commands,
                                        const engine::TargetId& colorRT, const Ref<Material>& material) {
    static const int32_t mainTex = engine::Shader::PropertyToID("_MainTex");
    commands->SetGlobalTexture(mainTex, colorRT);
    commands->SetViewProjection({}, {});
    // Limits the quad to the camera's rectangle, so what other cameras drew beside it on the same
    // target is kept.
    commands->SetViewport(context.camera->PixelRect());
    commands->DrawMesh(RenderingUtils::fullscreenMesh(), {}, material);
    // Later commands expect the camera's matrices, so they are put back after the quad. The
    // viewport and _MainTex keep the values set here.
    commands->SetViewProjection(context.camera->WorldToCamera(), context.camera->Projection());
    // Runs everything the caller recorded before as well, such as the binding made in
    // BlitToBackBuffer, in the order of recording.
    commands.Execute();
}

void RenderPipelineUtil::SetKeyword(const char* cmdName, const char* keywordName, bool value) {
    engine::Commands commands(cmdName);
    commands->SetKeyword(keywordName, value);
}

void RenderPipelineUtil::DrawSky(PipelineContext& context) {
    // An override sky is drawn whatever the camera's clear flags say; only the engine's sky
    // depends on them.
    if (const auto& sky = Features::Instance().GetOVerrideSkybox())
        sky->Draw(context);
    else if (context.camera->clearFlags == engine::CameraClear::Skybox)
        context.context->DrawSkybox(*context.camera);
}

Ref<engine::Mesh> RenderingUtils::fullscreenMesh() {
    // Built on the first call and shared afterwards, so callers must not change the mesh they get.
    static Ref<engine::Mesh> quad;
    if (!quad) {
        quad = engine::CreateAsset<engine::Mesh>("Fullscreen Quad");
        quad->keep = true;
        quad->vertices = {{-1, -1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}};
        quad->uv = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
        // Both triangles share the edge between vertices 1 and 2 and wind the same way, so culling
        // treats them alike.
        quad->triangles = {0, 1, 2, 2, 1, 3};
        quad->Upload();
    }
    return quad;
}

}  // namespace QelEngine
