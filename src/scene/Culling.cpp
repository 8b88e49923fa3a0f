/*
 * Decides by distance whether a thing in a scene is drawn, and applies that to its renderer. Size
 * and layer give a thing its class, the class picks a distance from a table, and
 * CalcDistanceVisible compares squares so that no root is needed. CullingCenter supplies the place
 * to measure from, DistanceSweep notices when that place has come to rest, and CullingRenderItem
 * combines its flags into one shown or hidden state.
 */
#include "scene/Culling.h"

#include "assets/RendererVisibles.h"
#include "core/GameLayers.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "render/Cameras.h"

namespace QelEngine::WebGL {

static float SquaredDistance(engine::Vector3 a, engine::Vector3 b) {
    engine::Vector3 difference = a - b;
    return Dot(difference, difference);
}

bool CalcDistanceVisible(const CullingDistances& distances, float factor, CullingDisType type,
                         engine::Vector3 position, engine::Vector3 center, float distanceLimit) {
    float visible = 1e11f;  // squared
    // A type past the end of the table keeps the 1e11, a radius of about 316 km.
    if (size_t(type) < distances.size()) {
        float distance = distances[size_t(type)] * factor;
        visible = distance * distance;
        if (visible <= 0) return true;
    }
    float squared = SquaredDistance(position, center);
    return squared <= visible || squared <= distanceLimit * distanceLimit;
}

static int32_t ClassOfSize(float squaredSize) {
    constexpr std::array<float, 10> Limits{100, 625, 900, 1225, 1600, 2500, 3600, 10000, 40000, 90000};
    // Counts the limits that are not above the size: 99 gives class 0, 100 gives 1 and 1000 gives
    // 3.
    return int32_t(std::upper_bound(Limits.begin(), Limits.end(), squaredSize) - Limits.begin());
}

CullingDisType CalcCullingDisType(float squaredSize, int32_t layer, int32_t lower) {
    constexpr int32_t None = int32_t(CullingDisType::CullNone);
    if (layer == GameLayers::ImportantCullingMax()) return CullingDisType::CullNone;
    int32_t type = ClassOfSize(squaredSize);
    // May go below 0 here; only the clamp at the end mends that, after the layer has had its say.
    if (type < None) type -= lower;
    if (layer == GameLayers::ImportantCullingDec1()) type -= 1;
    if (layer == GameLayers::ImportantCullingDec2()) type -= 2;
    if (layer == GameLayers::ImportantCulling1()) type += 1;
    if (layer == GameLayers::ImportantCulling2()) type += 2;
    return CullingDisType(std::clamp(type, 0, None));
}

CullingDisType ToCullingDisType(int32_t authored) {
    const bool isClass = authored >= 0 && authored < int32_t(CullingDisType::CullNone);
    return isClass ? CullingDisType(authored) : CullingDisType::CullNone;
}

std::optional<engine::Vector3> CullingCenter::Position() {
    if (transform) return transform->Position();
    if (const auto camera = Cameras::mainCamera()) transform = &camera->Transform();
    return std::nullopt;
}

bool DistanceSweep::IsResting(engine::Vector3 center) {
    // The centre is compared only after two full rounds, so entries passed before it stopped are
    // examined again. The unsigned difference also survives a wrap of the counter.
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
    // Things on the walkable layer keep it even while hidden.
    if (layer != GameLayers::Walkable()) layer = shown ? GameLayers::Default() : GameLayers::Invisible();
}

}  // namespace QelEngine::WebGL
