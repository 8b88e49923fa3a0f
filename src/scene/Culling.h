// What scenes share for showing only what is near: the distances, the walk over all things a few a frame, and
// the renderer that is shown or hidden.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>

#include "engine/Renderer.h"
#include "scene/RSceneData.h"

namespace QelEngine::WebGL {

// In metres, by class.
using CullingDistances = std::array<float, 10>;
constexpr CullingDistances ModelCullingDistances{70, 80, 90, 110, 120, 150, 180, 220, 260, 300};
constexpr CullingDistances EffectCullingDistances{30, 50, 70, 90, 120, 150, 180, 220, 260, 300};

// Also true for what is within `distanceLimit`, whatever its class. A factor of 0 shows everything.
bool CalcDistanceVisible(const CullingDistances& distances, float factor, CullingDisType type,
                         engine::Vector3 position, engine::Vector3 center, float distanceLimit = 0);

// The class of a thing by the square of its size and by its layer, where nobody has set one; `lower` classes
// less than so large a thing has by itself.
CullingDisType CalcCullingDisType(float squaredSize, int32_t layer, int32_t lower = 0);
CullingDisType ToCullingDisType(int32_t authored);  // shown at any distance for what is no class

// What things are near to: the main camera where nobody has set another place.
struct CullingCenter {
    engine::Ref<engine::Transform> transform;
    // None in the call that takes the camera, and without one.
    std::optional<engine::Vector3> Position();
};

// Goes round a list a few entries at a step, and rests two rounds after the centre has come to rest.
class DistanceSweep {
public:
    // Calls `examine(index)`. A step's last entry is the next one's first.
    template <class Examine>
    void Step(int32_t maxCheckCount, size_t itemCount, engine::Vector3 center, Examine examine) {
        if (IsResting(center)) return;
        int64_t first = curCheckCullingIndex, last = int64_t(itemCount) - 1, end = first + maxCheckCount;
        curCheckCullingIndex = end < last ? end : 0;
        if (end >= last) ++curCheckCullingLoop;
        for (int64_t i = first; i <= std::min(end, last); ++i) examine(size_t(i));
    }

private:
    bool IsResting(engine::Vector3 center);

    int64_t curCheckCullingIndex = 0;
    uint32_t curCheckCullingLoop = 0, lastCheckCullingLoop = 0;  // rounds
    engine::Vector3 lastCenterPosition{-999999, -999999, 999999};
};

// Shown while it is near enough and its material can draw it.
class CullingRenderItem {
public:
    CullingRenderItem(engine::Ref<engine::Renderer> itsRenderer, CullingDisType type, engine::Vector3 place,
                      bool isMaterialReady = false)
        : renderer(std::move(itsRenderer)),
          cullingDisType(type),
          position(place),
          isMaterialCanRendering(isMaterialReady) {}

    void SetIsActive(bool value);
    void SetIsMaterialCanRendering(bool value);
    bool IsActive() const { return isActive; }
    void UpdateRenderVisibility();

    const engine::Ref<engine::Renderer> renderer;
    const CullingDisType cullingDisType;
    const engine::Vector3 position;  // scene renderers don't move

    bool isCollider = false;  // shown without waiting for its material

private:
    bool isActive = true, isMaterialCanRendering;
};

}  // namespace QelEngine::WebGL
