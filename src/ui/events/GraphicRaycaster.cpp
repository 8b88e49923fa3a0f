/*
 * Collects the graphics of one canvas that lie under a pointer. One ray is made from the pointer's
 * position and the canvas's camera. A graphic must pass the flag tests, then the hit on its
 * rectangle, and last its own Raycast, which walks up the hierarchy.
 */
#include "ui/events/GraphicRaycaster.h"

#include "ui/canvas/RectTransformUtility.h"
#include "ui/graphics/Graphic.h"

using engine::Ref;

Ref<engine::Camera> GraphicRaycaster::EventCamera() const {
    return RectTransformUtility::CameraOf(Get<Canvas>());
}

void GraphicRaycaster::Raycast(const PointerEventData& eventData, std::vector<RaycastResult>& results) {
    const auto canvas = Get<Canvas>();
    if (!canvas || !canvas->IsActiveAndEnabled()) return;
    const auto camera = EventCamera();
    const PixelRay ray(eventData.position, camera);
    const int32_t order = canvas->DrawnOrder();
    int32_t depth = 0;
    for (const Ref<Graphic>& graphic : canvas->Graphics()) {
        // Counted before the skips: the third graphic gets depth 3 even if the first two are
        // culled.
        ++depth;
        if (!graphic || !graphic->IsRaycastTarget() || graphic->renderer.IsCulled()) continue;
        const engine::RectTransform* place = graphic->Transform().AsRect();
        if (!place || !ray.Hits(*place) || !graphic->Raycast(eventData.position, camera)) continue;
        results.push_back({.sceneObject = &graphic->Owner(),
                           .module = this,
                           .depth = depth,
                           .sortingOrder = order,
                           .screenPosition = eventData.position});
    }
}
