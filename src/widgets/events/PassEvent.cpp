#include "widgets/events/PassEvent.h"

#include <algorithm>

#include "ui/events/EventSystem.h"

namespace Kestrel {

// A label on the object belongs to it, so it is passed over, too.
engine::Ref<engine::SceneObject> PassEvent::Below(const PointerEventData& eventData) const {
    const auto isOwn = [&](const RaycastResult& hit) {
        return hit.sceneObject && hit.sceneObject->IsPartOf(&Owner());
    };
    std::vector<RaycastResult> hits;
    EventSystem::RaycastAll(eventData, hits);
    const auto own = std::ranges::find_if(hits, isOwn);
    const auto below = std::find_if(own == hits.end() ? hits.begin() : own, hits.end(), [&](const auto& hit) {
        return !isOwn(hit) && hit.sceneObject != eventData.pointerCurrentRaycast.sceneObject;
    });
    return below == hits.end() ? nullptr : below->sceneObject;
}

}  // namespace Kestrel
