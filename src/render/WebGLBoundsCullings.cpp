/*
 * Tests registered boxes against the main camera and tells their observers when the result
 * changes. The work hangs on the Executers: at the end of each main camera render a stretch of the
 * list is tested, and calcCullingIndex remembers where the next one goes on. A result can
 * therefore be some frames old when the list is long.
 */
#include "render/WebGLBoundsCullings.h"

#include <algorithm>
#include <cmath>

#include "render/Cameras.h"

namespace QelEngine {

using engine::Vector3;

float CPUCullingUtility::CalcEvaluteSize(Vector3 cameraPos, float fov, Vector3 center, Vector3 extents) {
    // Compares the largest extent with half the height of the view at that distance; 0.017453292
    // turns degrees into radians. An extent of 1 at distance 10 with a field of view of 60 gives 1
    // / (10 * 0.577), about 0.17. At distance 0 a positive extent gives infinity and passes any
    // finite threshold.
    const float distance = (cameraPos - center).Length();
    return std::max({extents.x, extents.y, extents.z}) / (distance * std::tan(fov * 0.017453292f * 0.5f));
}

// ---- registering --------------------------------------------------------------------------------

WebGLBoundsCullings& WebGLBoundsCullings::Instance() {
    static WebGLBoundsCullings instance;
    return instance;
}
void WebGLBoundsCullings::Initialize() {
    // The flag lets repeated calls register only once, and Dispose removes only what was
    // registered.
    if (!std::exchange(isInitialized, true)) Executers::Instance().AddExecuter(this, true);
}
void WebGLBoundsCullings::Dispose() {
    if (std::exchange(isInitialized, false)) Executers::Instance().RemoveExectuter(this);
}

int32_t WebGLBoundsCullings::AddCullingBounds(Vector3 center, Vector3 extents, float cullingNear,
                                              float sizeCulling, IBoundsCullingObserver* cullingObserver,
                                              int32_t observeParam) {
    // The returned index is the handle for updating and removing. A new box counts as active and
    // as told so, and its observer hears nothing until a test fails.
    return cullingInfos.Add({center, extents, cullingNear, sizeCulling, cullingObserver, observeParam});
}
void WebGLBoundsCullings::UpdateCullingBounds(int32_t index, Vector3 center, Vector3 extents,
                                              float cullingNear, float sizeCulling) {
    WebGLCullingInfo* info = cullingInfos.Get(index);
    // An index without an entry is ignored.
    if (!info) return;
    info->center = center;
    info->extents = extents;
    info->cullingNear = cullingNear;
    info->sizeCulling = sizeCulling;
}
void WebGLBoundsCullings::RemoveCullingBounds(int32_t index) { cullingInfos.Remove(index); }

// ---- looking ------------------------------------------------------------------------------------

void WebGLBoundsCullings::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep == ProcessStep::CamerRenderEnd && context.isMainCamera) CullingInWeb(context);
}

void WebGLBoundsCullings::WebGLCullingInfo::TrySyncToObserver() {
    if (isActive == lastSyncActiveState) return;
    // Noted before the call, so the state is already up to date while the observer reacts.
    lastSyncActiveState = isActive;
    if (cullingObserver) cullingObserver->OnCullingInvoke(isActive, observeParam);
}

void WebGLBoundsCullings::CullingInWeb(PipelineContext& context) {
    if (!context.modulesSetting) return;
    const auto& setting = context.modulesSetting->boundsCPUCulling;
    if (!setting.useBoundsCpuCulling || !isInitialized) return;
    const engine::FrustumPlanes& planes = Cameras::GetFrustumPlanes(context);
    const Vector3 camera = Cameras::cameraCullingPosition();
    const float fov = context.camera->fieldOfView;

    constexpr int32_t Window = 201;
    int32_t budget = setting.budgetPerFrame;
    // With a budget of 1000 a test costs 20, so the loop stops after 50 boxes. Below 50 the cost
    // rounds down to 0, and for a positive budget only the window then limits the loop.
    const int32_t cost = budget / 50;
    const int32_t end = std::min(calcCullingIndex + Window, cullingInfos.Size());
    while (calcCullingIndex < end) {
        WebGLCullingInfo* info = cullingInfos.Get(calcCullingIndex++);
        // Empty slots and resting observers cost no budget, but do use up the window. Their last
        // state stays as it is.
        if (!info || (info->cullingObserver && !info->cullingObserver->IsActive())) continue;
        const Vector3 way = camera - info->center;
        // Squared lengths are compared, which spares the root.
        const bool isFar = Dot(way, way) > info->cullingNear * info->cullingNear;
        // A near box skips the size test, but must still be within the view.
        info->isActive = (!isFar || CPUCullingUtility::SizeTestInEvalute(camera, fov, info->center,
                                                                         info->extents, info->sizeCulling)) &&
                         CPUCullingUtility::TestPlanesAABB(planes, info->center, info->extents);
        info->TrySyncToObserver();
        budget -= cost;
        if (budget < 1) break;
    }
    // Starts over after the last slot, and also when the index stands at the end of the list.
    if (calcCullingIndex >= cullingInfos.Size()) calcCullingIndex = 0;
}

}  // namespace QelEngine
