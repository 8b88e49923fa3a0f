/*
 * Draws a character's shadow in two passes. The component follows its target along the light and
 * registers a VellShadowProject for two pass events; the first draws the casters from the
 * projector's view into a shared texture, the second draws the receivers with a material that maps
 * world positions into that picture. In the scene both passes use the camera's culling results,
 * while in the UI the projection culls for itself and keeps the results from the first pass to the
 * second.
 */
#include "render/ShadowProjector.h"

#include <algorithm>

#include "assets/MaterialDatas.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"
#include "render/Cameras.h"
#include "render/RenderPipelineUtil.h"
#include "render/RenderTextures.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Matrix4x4;
using engine::Ref;
using engine::Vector3;
using WebGL::MaterialDatas;

// ---- the picture of the shadow ------------------------------------------------------------------

VellShadowProject::~VellShadowProject() {
    // The constructor counts up and this counts down, so with two projections alive the first to
    // go leaves the texture to the other and the last one releases it.
    if (--shadowRtRef <= 0) RenderTextures::ReleaseTemporary(std::exchange(shadowRt, nullptr));
}

// A null projector makes Execute do nothing. The caster material may be null too, which leaves the
// casters without an override.
void VellShadowProject::SetProjector(const Ref<engine::Projector>& value,
                                     const Ref<engine::Material>& casterMaterial, RtDimensionSize size) {
    Projection::SetProjector(value);
    overrideMaterial = casterMaterial;
    rtDimensionSize = size;
}

// The mask with 31 keeps the shift within the 32 bits of the value, and 1u keeps layer 31 out of
// the sign bit of a signed shift. Layer 5 gives 32.
static int32_t CastersInUI() { return int32_t(1u << (engine::Current().LayerByName("UI3D") & 31)); }

void VellShadowProject::Execute(PassEvent passEvent, PipelineContext& context) {
    if (!projector) return;
    if (!isInUI) {
        if (passEvent == PassEvent::BeforeEarlyDrawPass) RenderCasterShadow(context, context.cullingResults);
        if (passEvent == PassEvent::AfterRenderingOpaques)
            RenderInCullingResults(context, context.cullingResults);
        return;
    }
    // The UI pass events must match those registered in OnEnable; an event that is not tested here
    // is ignored.
    if (passEvent == PassEvent::BeforeEarlyDrawPass) {
        engine::CullingParameters parameters = GetCullingParameters(context);
        // The caster layer is added last, so it is culled in even if the projector ignores it:
        // with ignoreLayers 32 and UI3D as layer 5, ~32 | 32 is every layer.
        parameters.cullingMask = ~projector->ignoreLayers | CastersInUI();
        cullingResults = context.context->Cull(parameters);
        RenderCasterShadow(context, cullingResults);
    }
    if (passEvent == PassEvent::BeforeRenderingTransparents)
        if (auto results = std::exchange(cullingResults, nullptr)) RenderInCullingResults(context, results);
}

Matrix4x4 VellShadowProject::LensMatrix() const {
    const engine::Projector& p = *projector;
    // orthographicSize is half the height. Size 2 with aspect 1.5 spans -3 to 3 across and -2 to 2
    // upward.
    const float up = p.orthographicSize, side = up * p.aspectRatio;
    return p.orthographic
               ? Matrix4x4::Orthographic(-side, side, -up, up, p.nearClipPlane, p.farClipPlane)
               : Matrix4x4::Perspective(p.fieldOfView, p.aspectRatio, p.nearClipPlane, p.farClipPlane);
}
// The inverse brings world positions into the projector's space, where forward is +z. The flip
// negates z because view space looks along -z: a point 5 units ahead ends up at z = -5.
Matrix4x4 VellShadowProject::ViewMatrix() const {
    Matrix4x4 flip;
    flip.m[2][2] = -1;
    return flip * ProjectorPlace().Inverse();
}

void VellShadowProject::TryCreateShadowRt(PipelineContext& context) {
    static const int32_t id = engine::Shader::PropertyToID("_ProjectionShadowTexture");
    auto descriptor = RenderTextures::GetColorRtDescriptor(context, rtDimensionSize, false);
    descriptor.format = engine::RenderTextureFormat::R8;
    // Both sides must be large enough. If 512x256 is held and 256x512 is needed, the maxima below
    // ask for 512x512, so the texture does not shrink and projections of different sizes do not
    // replace it in turns.
    if (shadowRt && shadowRt->width >= descriptor.width && shadowRt->height >= descriptor.height) return;
    if (shadowRt) {
        descriptor.width = std::max(descriptor.width, shadowRt->width);
        descriptor.height = std::max(descriptor.height, shadowRt->height);
    }
    RenderTextures::ReleaseTemporary(std::exchange(shadowRt, nullptr));
    shadowRt = RenderTextures::GetTemporary(descriptor);
    shadowRt->SetName("_ProjectionShadowTexture");
    engine::Commands commands("Set Projection Shadow");
    // Bound here alone, after each new allocation; the early return above relies on the earlier
    // binding still being in force.
    commands->SetGlobalTexture(id, shadowRt);
}

void VellShadowProject::RenderCasterShadow(PipelineContext& context, const engine::CullingHandle& results) {
    TryCreateShadowRt(context);
    auto look = [](const Matrix4x4& view, const Matrix4x4& projection) {
        engine::Commands commands("Projection Shadow View");
        commands->SetViewProjection(view, projection);
    };
    look(ViewMatrix(), LensMatrix());
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(context, shadowRt, RenderBufferAction::ColorOnlyStoreClearColor(),
                       RenderBufferAction::DepthNoLoadNoStore());
    DrawCasters(context, results);
    target.Pop(context);
    // Puts the camera's matrices back, or whatever is drawn next would still be seen from the
    // projector. The Pop above likewise pairs with the push.
    look(context.camera->WorldToCamera(), context.camera->Projection());
}

void VellShadowProject::DrawCasters(PipelineContext& context, const engine::CullingHandle& results) {
    auto drawing = RenderPipelineUtil::CreateDrawingSettings(
        context, ShaderTagIds::Lit, isInUI ? engine::SortTransparent : engine::SortOpaque);
    drawing.perObjectData = engine::PerObjectNone;
    drawing.overrideMaterial = overrideMaterial;
    // In the UI the casters are chosen by layer and the transparent queue; in the scene by the
    // rendering layer ShadowCaster, with the layer mask of -1 letting through all layers.
    const auto filtering =
        isInUI ? RenderPipelineUtil::CreateFilteringSettings(context, engine::QueueRange::Transparent(),
                                                             CastersInUI(), 9)
               : RenderPipelineUtil::CreateFilteringSettings(context, engine::QueueRange::All(), -1,
                                                             uint32_t(RenderingLayerMask::ShadowCaster));
    context.context->DrawRenderers(results, drawing, filtering);
}

void VellShadowProject::RenderInCullingResults(PipelineContext& context,
                                               const engine::CullingHandle& results) {
    if (!projector->material) return;
    // Set before isDraw is tested. For a UI projector OnEnable turns drawing off, yet the material
    // still needs the matrix of the current projector position.
    projector->material->matrices["_ProjectionMatrix"] =
        CameraUtility::GpuProjection(LensMatrix(), true) * ViewMatrix();
    if (!isDraw) return;
    DrawReceivers(context, results,
                  RenderPipelineUtil::CreateFilteringSettings(context, Receivers(), -1,
                                                              uint32_t(RenderingLayerMask::ShadowReceive)));
}

// ---- the component ------------------------------------------------------------------------------

void ShadowProjector::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("target", target);
    v("offset", offset);
    v("shadowCaster", shadowCaster);
    v("shadowReceive", shadowReceive);
    v("shadowCasterMaterialId", shadowCasterMaterialId);
    v("shadowReceiveMatrialId", shadowReceiveMatrialId);
    v("isUIProjector", isUIProjector);
    v("rtDimensionSize", rtDimensionSize);
    v("isReplaceShadow", isReplaceShadow);
}

void ShadowProjector::Awake() {
    // Without asset bundles the materials already set in the fields are used, and OnDestroy has
    // nothing to give back.
    if (!SystemInfos::s_isAssetBundle) return;
    takenIds = {shadowCasterMaterialId, shadowReceiveMatrialId};
    shadowCaster = MaterialDatas::GetSharedMaterial(takenIds[0]);
    shadowReceive = MaterialDatas::GetSharedMaterial(takenIds[1]);
}

void ShadowProjector::OnEnable() {
    // Created once and kept through disabling, while the mode is applied anew at each enable. A
    // change of isUIProjector therefore takes effect at the next OnEnable.
    if (!projection) projection = std::make_shared<VellShadowProject>();
    projection->SetIsDraw(!isUIProjector);
    projection->SetIsInTransparent(isUIProjector);
    projection->SetIsInUI(isUIProjector);
    UpdateCullingMask();
    const auto cameras = isUIProjector ? CameraTagFlag::UICamera : CameraTagFlag::MainCamera;
    Features& features = Features::Instance();
    features.AddFeature(projection, cameras, PassEvent::BeforeEarlyDrawPass, true, nullptr, true);
    features.AddFeature(
        projection, cameras,
        isUIProjector ? PassEvent::BeforeRenderingTransparents : PassEvent::AfterRenderingOpaques, true,
        nullptr, true);
    if (!isUIProjector) UpdateForward();
}
void ShadowProjector::OnDisable() { Features::Instance().RemoveFeature(projection); }
void ShadowProjector::OnDestroy() {
    projection = nullptr;
    if (SystemInfos::s_isAssetBundle)
        for (int32_t id : takenIds) MaterialDatas::ReleaseSharedMaterial(id);
}

void ShadowProjector::SetProjectorSize(float size) {
    auto projector = Get<engine::Projector>();
    if (!projector) return;
    projector->orthographicSize = size;
    UpdateCullingMask();  // it reaches further now
}
// Copies the component's settings into the projection. Setters such as SetIsReplaceShadow change
// just the field, so call this afterwards; before the first OnEnable it does nothing, and OnEnable
// calls it itself.
void ShadowProjector::UpdateCullingMask() {
    auto projector = Get<engine::Projector>();
    if (!projection || !projector) return;
    projector->material = shadowReceive;
    projection->SetProjector(projector, isReplaceShadow ? shadowCaster : nullptr, rtDimensionSize);
}

static bool IsZero(Vector3 v) { return engine::AreNear(v, {}); }

void ShadowProjector::SetLightForward(Vector3 forward) {
    overrideLightForward = forward;
    UpdateForward();
}
// Stores the light's direction as of this call. LateUpdate reads the stored value, so a light that
// turns later needs another call. With no light the direction stays zero.
void ShadowProjector::UpdateForward() {
    lightForward = {};
    const Ref<engine::Light> light = HeroLight::GetHeroLight ? HeroLight::GetHeroLight() : nullptr;
    if (!light) return;
    const Vector3 turn = HeroLight::GetShadowLightRotation ? HeroLight::GetShadowLightRotation() : Vector3{};
    const engine::Quaternion rotation = light->Transform().Rotation();
    // The extra turn is on the right, so it is applied first, in the light's own axes, and the
    // light's rotation follows.
    lightForward = (IsZero(turn) ? rotation : rotation * engine::Euler(turn)) * Vector3{0, 0, 1};
}

void ShadowProjector::LateUpdate() {
    if (!target) return;
    const Vector3 at = target->Position();
    // With the target at {0, 1, 0}, a direction of {0, -0.6, 0.8} and an offset of -5, way is {0,
    // 3, -4}: the projector stands at {0, 4, -4} and looks along {0, -3, 4}, back at the target.
    const Vector3 way = (IsZero(overrideLightForward) ? lightForward : overrideLightForward) * offset;
    Transform().SetPosition(at + way);
    // A zero way has no direction to look along, so the last rotation is kept.
    if (!IsZero(way)) Transform().SetRotation(engine::LookRotation(way * -1, target->Up()));
}

}  // namespace QelEngine
