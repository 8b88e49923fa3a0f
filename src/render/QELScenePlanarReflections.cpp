/*
 * Draws what a scene's flat surfaces mirror into one texture per surface, and also keeps a sky
 * picture and a copy of the colour target for refraction. The surfaces are collected at the
 * camera's begin step, but only after something marked them dirty or a missing material arrived.
 * The pass before the early draw then tests them against the frustum, draws the sky, and draws the
 * scene through a mirrored view for each visible surface. The pass after the opaques makes the
 * refraction copy. Whatever is built is undone by one teardown, which runs before each rebuild,
 * when the setting changes and when the component is disabled.
 */
#include "render/QELScenePlanarReflections.h"

#include <algorithm>

#include "assets/MaterialMgr.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/Cameras.h"
#include "render/ReflectionUtility.h"
#include "render/RenderPipelineUtil.h"
#include "render/RenderTextures.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Ref;

// Key of the picture in a material's texture table. ReflectionPass writes under it and Dispose
// erases under it, so both must use the same one.
static const std::string SurfaceTexture = "_WaterRefelctionTexture";

void QELSceneReflectionSetting::Fields(engine::FieldVisitor& v) {
    QelFeaturesComponent::Fields(v);
    v("useReflectionTex", useReflectionTex);
    v("useRefractionTex", useRefractionTex);
    v("useDepthTex", useDepthTex);
    v("skyReflectionRtSize", skyReflectionRtSize);
    v("reflectionRtSize", reflectionRtSize);
    v("refractionRtSize", refractionRtSize);
}

// ---- which surfaces are seen --------------------------------------------------------------------

void PlanarReflectionCullings::AddPlanar(const Ref<engine::Transform>& transform) {
    // A surface without a MeshRenderer is left out silently, and IsEnableReflection then answers
    // false for it.
    auto renderer = transform ? transform->Get<engine::MeshRenderer>() : nullptr;
    if (!renderer) return;
    // Adding a transform again replaces its entry, so each has at most one. The new entry stays
    // inactive until the next FrustumCulling.
    std::erase_if(planarReflectionInfos, [&](const auto& info) { return info.transform == transform; });
    planarReflectionInfos.push_back({transform, renderer});
}

void PlanarReflectionCullings::FrustumCulling(PipelineContext& context) {
    // Entries whose renderer is gone must go first, as the loop below dereferences the renderer
    // unchecked.
    std::erase_if(planarReflectionInfos, [](const auto& info) { return !info.renderer; });
    const engine::FrustumPlanes& planes = Cameras::GetFrustumPlanes(context);
    for (PlanarReflectionInfo& info : planarReflectionInfos)
        info.active = info.renderer->Owner().IsActive() &&
                      engine::Intersects(planes, info.renderer->WorldBounds());  // its mesh may come late
}

// Gives the answer stored by the last FrustumCulling and tests nothing itself; an unknown
// transform counts as unseen.
bool PlanarReflectionCullings::IsEnableReflection(const Ref<engine::Transform>& transform) const {
    for (const auto& info : planarReflectionInfos)
        if (info.transform == transform) return info.active;
    return false;
}

// ---- its life -----------------------------------------------------------------------------------

void QELScenePlanarReflections::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("planars", planars);
    v("isRealtimeSkyReflection", isRealtimeSkyReflection);
}

void QELScenePlanarReflections::Awake() { refractionRtHandle.Init("_GrabTexture"); }

void QELScenePlanarReflections::OnEnable() {
    // OnDisable threw the surfaces away, so they have to be collected again.
    isDirty = true;
    Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::BeforeEarlyDrawPass, true);
    Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true);
}

// Another quality level brings another setting, or none: then the pipeline doesn't come by here any more.
void QELScenePlanarReflections::LateUpdate() {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    const auto profile = asset ? asset->qelFeaturesSetting : nullptr;
    const bool isOpen = profile && profile->IsQualityEnable(Type());
    const Setting setting = isOpen ? profile->GetCom<QELSceneReflectionSetting>() : nullptr;
    // usedSetting starts out null, so the first setting found also counts as a change.
    if (setting == usedSetting) return;
    // Texture sizes are read only when a texture is made, so the old ones must go before another
    // setting can take effect.
    Dispose();
    usedSetting = setting;
    isDirty = true;
}
void QELScenePlanarReflections::OnDisable() {
    Features::Instance().RemoveFeature(this);
    Dispose();
}

// Appends to renderList and waitingForMaterial without clearing them, so Dispose has to run first.
// Surfaces that are inactive or have a disabled renderer are passed over until the next rebuild.
void QELScenePlanarReflections::Initialize() {
    int32_t number = 0;
    for (const Ref<engine::SceneObject>& planar : planars) {
        if (!planar || !planar->IsActive()) continue;
        auto renderer = planar->Get<engine::MeshRenderer>();
        if (!renderer || !renderer->IsEnabled()) continue;
        if (!renderer->SharedMaterial()) {
            // Execute at the camera's begin step watches these and rebuilds everything once one of
            // them has its material.
            waitingForMaterial.push_back(renderer);
            continue;
        }
        // Read before cloning, because Dispose needs the authored material to put it back.
        const Ref<engine::Material> shared = renderer->SharedMaterial();
        if (shared->IsKeywordEnabled("ENABLE_DEPTH")) isMaterialEnaleDepthOn = true;
        const Ref<engine::Transform> transform = &planar->Transform();
        Ref<engine::Material> material = WebGL::MaterialMgr::GetClonedMaterial(renderer);
        if (!material) {  // it has none to clone, and stays as it is
            WebGL::MaterialMgr::ResumeSharedMaterials(renderer);
            material = shared;
        }
        // The number grows only for surfaces that get this far: of three planars with the second
        // inactive, the first gets _ReflectionTexture0 and the third _ReflectionTexture1.
        renderList.push_back({transform, renderer, shared, material,
                              "_ReflectionTexture" + std::to_string(number++), nullptr, nullptr});
        cullings.AddPlanar(transform);
    }
}

void QELScenePlanarReflections::Dispose() {
    cullings.RemoveAllPlanars();
    waitingForMaterial.clear();
    // The list is emptied before the loop, so a second Dispose finds nothing to undo.
    for (PlanarRenderItem& item : std::exchange(renderList, {})) {
        if (item.shown) item.shown->textures.erase(SurfaceTexture);
        // Three cases: a renderer that was given another material keeps it and only the clone
        // goes; one that still has our clone gets the authored material back; one that never had a
        // clone is left alone.
        if (item.renderer && item.renderer->SharedMaterial() != item.material) {  // given another one since
            WebGL::MaterialMgr::TryDestroyCloneMats(item.renderer);
        } else if (item.material != item.orignalMaterial) {
            WebGL::MaterialMgr::ResumeSharedMaterials(item.renderer);
            if (item.renderer) item.renderer->SetSharedMaterial(item.orignalMaterial);
        }
        // Null for a surface the camera has not seen yet, since ReflectionPass makes the texture
        // on first use.
        RenderTextures::ReleaseTemporary(item.reflectionTexture);
    }
    RenderTextures::ReleaseTemporary(std::exchange(skyReflectionRt, nullptr));
    // The next sky texture starts without a picture, so it must be drawn even when the sky is not
    // realtime.
    hadSkyReflectonTexture = false;
}

// ---- in the pipeline ----------------------------------------------------------------------------

QELScenePlanarReflections::Setting QELScenePlanarReflections::SettingOf(
    const PipelineContext& context) const {
    if (!IsActiveAndEnabled()) return nullptr;  // its registration outlives it until the frame's end
    return context.qelFeaturesSettings ? context.qelFeaturesSettings->GetCom<QELSceneReflectionSetting>()
                                       : nullptr;
}

AttributeFlag QELScenePlanarReflections::GetAttributeFlag(PipelineContext& context) {
    const Setting setting = SettingOf(context);
    // The depth map is requested only if the setting wants it and Initialize met a material with
    // ENABLE_DEPTH.
    const bool needsDepth = setting && setting->active && setting->useDepthTex && isMaterialEnaleDepthOn;
    return needsDepth ? AttributeFlag::DepthMap : AttributeFlag::None;
}

void QELScenePlanarReflections::Execute(ProcessStep processStep, PipelineContext& context) {
    const Setting setting = SettingOf(context);
    if (processStep != ProcessStep::CameraRenderBegin || !setting || !setting->active) return;
    // A renderer destroyed while waiting doesn't count, so it can't trigger a rebuild.
    const bool hasNewMaterial = std::ranges::any_of(
        waitingForMaterial, [](const auto& renderer) { return renderer && renderer->SharedMaterial(); });
    if (!isDirty && !setting->isDirty && !hasNewMaterial) return;
    isDirty = setting->isDirty = false;
    Dispose();
    Initialize();
}

void QELScenePlanarReflections::Execute(PassEvent passEvent, PipelineContext& context) {
    const Setting setting = SettingOf(context);
    if (!setting) return;
    if (passEvent == PassEvent::AfterRenderingOpaques && setting->useRefractionTex)
        RefractionPass(context, setting);
    if (passEvent != PassEvent::BeforeEarlyDrawPass) return;
    // Must precede the loop below, which reads the answers stored here.
    cullings.FrustumCulling(context);
    // Only an override sky sets the flag. Without realtime it is drawn once and kept until
    // Dispose, while the camera's own skybox is drawn again on each call.
    if (isRealtimeSkyReflection || !hadSkyReflectonTexture) SkyReflectionPass(context, setting);
    if (!setting->useReflectionTex) return;
    for (PlanarRenderItem& item : renderList)
        if (cullings.IsEnableReflection(item.transform)) ReflectionPass(context, setting, item);
}

void QELScenePlanarReflections::SkyReflectionPass(PipelineContext& context, const Setting& setting) {
    static const int32_t id = engine::Shader::PropertyToID("_SkyReflectionTexture");
    // Made and published globally once; it keeps its size until Dispose.
    if (!skyReflectionRt) {
        const auto size = RenderTextures::GetColorRtDescriptor(context, setting->skyReflectionRtSize, false);
        skyReflectionRt = RenderTextures::GetTemporary(size.width, size.height, size.depthBits);
        skyReflectionRt->SetName("_SkyReflectionTexture");
        engine::Commands commands("Set Sky Reflection");
        commands->SetGlobalTexture(id, skyReflectionRt);
    }
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(context, skyReflectionRt, RenderBufferAction::ColorOnlyStore());
    // An override sky takes precedence: even if its Draw returns false, the camera's skybox isn't
    // tried.
    if (const auto& sky = Features::Instance().GetOVerrideSkybox()) {
        if (sky->Draw(context)) hadSkyReflectonTexture = true;
    } else if (context.camera->clearFlags == engine::CameraClear::Skybox) {
        context.context->DrawSkybox(*context.camera);
    }
    target.Pop(context);
}

namespace {

// The camera sees something else for a while.
class ScopedCulling {
public:
    ScopedCulling(PipelineContext& c, const engine::Matrix4x4& matrix)
        : context(c), before(c.cullingResults) {
        context.camera->culling = matrix;
        // Asked for after the matrix is set, and stored in the context because DrawReflected takes
        // its results from there.
        context.cullingResults = RenderPipelineUtil::GetCullingResults(context, true);
    }
    ~ScopedCulling() {
        // Clears the override instead of restoring an earlier one, so these scopes must not be
        // nested.
        context.camera->culling.reset();
        context.cullingResults = before;
    }

private:
    PipelineContext& context;
    const engine::CullingHandle before;
};

}  // namespace

void QELScenePlanarReflections::ReflectionPass(PipelineContext& context, const Setting& setting,
                                               PlanarRenderItem& item) {
    engine::Matrix4x4 view, projection;
    // The mirror plane is horizontal through the surface's position, whatever its tilt. With the
    // surface at height 2, a camera at height 5 is mirrored to 2 * 2 - 5 = -1.
    ReflectionUtility::GetMatrixs(*context.camera, {0, 1, 0}, item.transform->Position(), 0, view,
                                  projection);
    if (!item.reflectionTexture) {
        const auto format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false);
        item.reflectionTexture = RenderTextures::GetTemporary(setting->reflectionRtSize, 16, format);
        item.reflectionTexture->SetName(item.reflectionTextureName);
    }
    {
        // Culling uses the mirrored view too, or objects visible only in the reflection would be
        // missing. The two scopes end in reverse order, the view first.
        const ScopedCulling culling(context, projection * view);
        const MirroredView mirrored(*context.camera, view, projection);
        RenderBufferAction action = RenderBufferAction::ColorOnlyStoreClearAll();
        // Where nothing reflected is drawn, the picture stays white.
        action.AddClear(engine::ClearFlag::Color, {1, 1, 1, 1});
        RenderTarget& target = RenderTarget::Instance();
        target.PushColorRt(context, item.reflectionTexture, action, RenderBufferAction::DepthNoLoadNoStore());
        DrawReflected(context);
        target.Pop(context);
    }
    // Asked anew on each draw, since the material may have been swapped: the former one loses the
    // picture, and shown remembers which one Dispose has to clean up.
    const Ref<engine::Material> now = item.renderer->SharedMaterial();
    if (item.shown && item.shown != now) item.shown->textures.erase(SurfaceTexture);
    item.shown = now;
    if (now) now->textures[SurfaceTexture] = item.reflectionTexture;
}

// Expects ScopedCulling and MirroredView to be in force. Only renderers on the Reflection
// rendering layer are drawn, opaque ones first so that transparent ones blend over them.
void QELScenePlanarReflections::DrawReflected(PipelineContext& context) {
    auto draw = [&](engine::QueueRange queues, int32_t sorting) {
        const auto drawing =
            RenderPipelineUtil::CreateDrawingSettings(context, {&ShaderTagIds::BaseOnly, 1}, sorting);
        const auto filtering = RenderPipelineUtil::CreateFilteringSettings(
            context, queues, -1, uint32_t(RenderingLayerMask::Reflection));
        context.context->DrawRenderers(context.cullingResults, drawing, filtering);
    };
    draw(engine::QueueRange::Opaque(), engine::SortOpaque);
    draw(engine::QueueRange::Transparent(), engine::SortTransparent);
}

void QELScenePlanarReflections::RefractionPass(PipelineContext& context, const Setting& setting) {
    auto descriptor = RenderTextures::GetColorRtDescriptor(context, setting->refractionRtSize, false);
    // RGB565 takes 5 + 6 + 5 = 16 bits a pixel and has no alpha, so the copy carries colour only.
    descriptor.format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false);
    {
        engine::Commands commands("RefractionPass");
        commands->GetTemporary(refractionRtHandle.id, descriptor);
        commands->Blit(RenderTarget::Instance().GetActiveColorRT(), refractionRtHandle.Identifier());
    }
    // The blit went to another texture, so the passes that follow need the camera's target set
    // again.
    RenderTarget::Instance().RevertRenderTarget(context);
}

}  // namespace QelEngine
