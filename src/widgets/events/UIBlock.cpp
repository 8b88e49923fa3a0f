/*
 * Narrows the hit test of an unseen blocker to a polygon collider, which is looked up once and
 * kept; the inherited test must pass, too.
 */
#include "widgets/events/UIBlock.h"

#include "engine/SceneObject.h"
#include "ui/canvas/RectTransformUtility.h"

namespace Kestrel {

bool UIBlockPolygon::Raycast(engine::Vector2 screenPoint, const engine::Ref<engine::Camera>& camera) {
    if (!polygon) polygon = Get<engine::PolygonCollider2D>();
    const engine::RectTransform* place = Transform().AsRect();
    if (!polygon || !place || !UIBlock::Raycast(screenPoint, camera)) return false;
    // Without a camera the screen point serves as the world point.
    if (!camera) return polygon->OverlapPoint(screenPoint);
    const auto at = RectTransformUtility::ScreenPointToWorldPoint(*place, screenPoint, camera);
    return at && polygon->OverlapPoint({at->x, at->y});
}

}  // namespace Kestrel
