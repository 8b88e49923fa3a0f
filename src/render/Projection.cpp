/*
 * Finds the renderers inside a projector's volume and draws them again with the projector's
 * material. The volume's corners are worked out once, when a projector is set, and moved into the
 * world at each execution, where they become the planes for a cull of their own. The derived
 * classes then decide what to do with the results: one also hands the material a matrix into
 * texture space, the other just draws. A component drives the second kind and changes its picture
 * at a fixed rate.
 */
#include "render/Projection.h"

#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/Cameras.h"
#include "render/RenderPipelineUtil.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Matrix4x4;
using engine::Vector3;

// ---- what the projector reaches -----------------------------------------------------------------

void ProjectionBase::UpdateFrustum(bool orthographic) {
    // Runs only when a projector is set, so later changes to its angle, size or clip planes need
    // another call. Moving it doesn't.
    const engine::Projector& p = *projector;
    auto half = [&](float distance) {
        // The factor is pi/360, which turns the full angle in degrees into half of it in radians:
        // 90 degrees gives tan(0.785) = 1, a half height equal to the distance.
        return orthographic ? p.orthographicSize : std::tan(p.fieldOfView * 0.008726646f) * distance;
    };
    size_t i = 0;
    for (float z : {p.nearClipPlane, p.farClipPlane}) {
        const float y = half(z), x = y * p.aspectRatio;
        // The order is relied on by GetCullingParameters: 0 to 3 are near and 4 to 7 far, an odd
        // index is the upper edge, and within each four the last two have positive x.
        for (Vector3 corner : {Vector3{-x, -y, z}, {-x, y, z}, {x, -y, z}, {x, y, z}})
            verticesVS[i++] = corner;
    }
}

Matrix4x4 ProjectionBase::ProjectorPlace() const {
    const engine::Transform& place = projector->Transform();
    // Scale is left at 1 because the corners are already in world units.
    return Matrix4x4::Place(place.Position(), place.Rotation(), {1, 1, 1});
}

engine::CullingParameters ProjectionBase::GetCullingParameters(const PipelineContext& context) {
    const Matrix4x4 place = ProjectorPlace();
    std::array<Vector3, 8> corners;
    for (size_t i = 0; i < 8; ++i) corners[i] = place.Point(verticesVS[i]);
    // Three corners of each side, wound so that the normal points inward: left, right, bottom,
    // top, near, far. Swapping two of them would turn the plane and cull what should be kept.
    constexpr size_t sides[6][3] = {{0, 1, 4}, {3, 2, 7}, {2, 0, 6}, {1, 3, 5}, {0, 2, 1}, {4, 5, 6}};

    engine::CullingParameters parameters = engine::CullingParametersOf(*context.camera);
    parameters.options = engine::CullNothingMore;
    parameters.isOrthographic = projector->orthographic;
    for (size_t i = 0; i < 6; ++i) {
        const Vector3 a = corners[sides[i][0]], b = corners[sides[i][1]], c = corners[sides[i][2]];
        const Vector3 n = engine::Normalized(Cross(b - a, c - a));
        // With an unrotated projector at the origin and a near plane of 0.5 this gives (0, 0, 1,
        // -0.5): a point at z = 2 comes to 1.5, inside, and one at z = 0 to -0.5, outside.
        parameters.planes[i] = {n.x, n.y, n.z, -Dot(n, a)};
    }
    return parameters;
}

void ProjectionBase::Execute(PassEvent, PipelineContext& context) {
    if (!projector || !projector->material) return;
    RenderInCullingResults(context, context.context->Cull(GetCullingParameters(context)));
}

void ProjectionBase::DrawReceivers(PipelineContext& context, const engine::CullingHandle& results,
                                   const engine::FilteringSettings& filtering) {
    auto drawing = RenderPipelineUtil::CreateDrawingSettings(
        context, ShaderTagIds::Lit, isTransparent ? engine::SortTransparent : engine::SortOpaque);
    drawing.perObjectData = engine::PerObjectNone;
    drawing.overrideMaterial = projector->material;
    context.context->DrawRenderers(results, drawing, filtering);
}

// ---- with a matrix for the picture --------------------------------------------------------------

void Projection::SetProjector(const engine::Ref<engine::Projector>& value) {
    // Null is stored too, which makes Execute return early and so turns the projection off.
    projector = value;
    if (!projector) return;
    UpdateFrustum(projector->orthographic);
    const engine::Projector& p = *projector;
    const float up = p.orthographicSize, side = up * p.aspectRatio, near = p.nearClipPlane,
                far = p.farClipPlane;
    const Matrix4x4 m = p.orthographic ? Matrix4x4::Orthographic(side, -side, up, -up, near, far)
                                       : Matrix4x4::Perspective(p.fieldOfView, p.aspectRatio, near, far);
    projectionMatrix = m;
    for (int row = 0; row < 2; ++row) {
        projectionMatrix.m[row][row] = -0.5f * m.m[row][row];
        // Adding half of the fourth row shifts the result by 0.5 after the divide by w, so a range
        // of -1..1, halved by the line above, lands in 0..1.
        projectionMatrix.m[row][2] = m.m[row][2] + 0.5f * m.m[3][2];
        projectionMatrix.m[row][3] = m.m[row][3] + 0.5f * m.m[3][3];
    }
    // Depth becomes a straight ramp before any divide: with near 1 and far 11 the row is 0.1 * z -
    // 0.1, giving 0 at near and 1 at far.
    projectionMatrix.m[2][2] = 1 / (far - near);
    projectionMatrix.m[2][3] = -near / (far - near);
}

void Projection::RenderInCullingResults(PipelineContext& context, const engine::CullingHandle& results) {
    // Set before the isDraw test, so the material has the current matrix even when nothing is
    // drawn here.
    projector->material->matrices["_ProjectionMatrix"] = projectionMatrix * ProjectorPlace().Inverse();
    if (!isDraw) return;
    DrawReceivers(
        context, results,
        RenderPipelineUtil::CreateFilteringSettings(context, Receivers(), ~projector->ignoreLayers, 9));
}

void ProjectorEx::RenderInCullingResults(PipelineContext& context, const engine::CullingHandle& results) {
    if (isDraw) DrawReceivers(context, results, {Receivers(), ~projector->ignoreLayers});
}

// ---- a moving picture ---------------------------------------------------------------------------

void ProjectorStartup::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("fps", fps);
    v("frames", frames);
    v("waterLevel", waterLevel);
}

void ProjectorStartup::OnEnable() {
    projector = Get<engine::Projector>();
    if (!projector) return;
    if (!projectorEx) projectorEx = std::make_shared<ProjectorEx>(projector);
    Features::Instance().AddFeature(projectorEx, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques,
                                    false);
    // Shows a picture at once instead of after the first step. The index isn't reset, so enabling
    // again goes on where it stopped.
    NextFrame();
    passed = 0;
}
void ProjectorStartup::OnDisable() {
    if (projectorEx) Features::Instance().RemoveFeature(projectorEx);
}

void ProjectorStartup::Update() {
    // Written this way round so that NaN is refused as well as zero, before the division.
    if (!(fps > 0)) return;
    const double step = 1 / double(fps);
    passed += engine::Current().time.delta;
    if (passed < step) return;
    // After a long pause the picture goes on, it doesn't catch up.
    passed = std::fmod(passed, step);
    NextFrame();
}

void ProjectorStartup::NextFrame() {
    if (frames.empty() || !projector || !projector->material) return;
    // Taken modulo the size again, as the list may have become shorter since the last call.
    projector->material->textures["_Texture"] = frames[frameIndex % frames.size()];
    frameIndex = (frameIndex + 1) % frames.size();
}

}  // namespace QelEngine
