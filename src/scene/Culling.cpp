#include "scene/Culling.h"

#include "assets/RendererVisibles.h"
#include "core/GameLayers.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

static float SquaredDistance(engine::Vector3 a, engine::Vector3 b) {
    engine::Vector3 difference = a - b;
    return Dot(difference, difference);
}

bool CalcDistanceVisible(const CullingDistances& distances, float factor, CullingDisType type,
                         engine::Vector3 position, engine::Vector3 center, float distanceLimit) {
    float visible = 1e11f;  // squared
    if (size_t(type) < distances.size()) {
        float distance = distances[size_t(type)] * factor;
        visible = distance * distance;
        if (visible <= 0) return true;
    }
    float squared = SquaredDistance(position, center);
    return squared <= visible || squared <= distanceLimit * distanceLimit;
}

bool DistanceSweep::IsResting(engine::Vector3 center) {
    if (curCheckCullingLoop - lastCheckCullingLoop < 2) return false;
    if (SquaredDistance(center, lastCenterPosition) < 9.99999944e-11f) return true;
    lastCheckCullingLoop = curCheckCullingLoop;
    lastCenterPosition = center;
    return false;
}

void CullingRenderItem::SetIsActive(bool value) {
    isActive = value;
    UpdateRenderVisibility();
}

void CullingRenderItem::SetIsMaterialCanRendering(bool value) {
    isMaterialCanRendering = value;
    UpdateRenderVisibility();
}

void CullingRenderItem::UpdateRenderVisibility() {
    if (!renderer) return;
    bool shown = isActive && (isMaterialCanRendering || isCollider);
    RendererVisibles::SetForceRenderingOff(renderer, !shown, RenderingReason::Culling);
    int32_t& layer = renderer->Owner().layer;
    if (layer != GameLayers::Walkable()) layer = shown ? GameLayers::Default() : GameLayers::Invisible();
}

}  // namespace QelEngine::WebGL
