#include "ui/events/EventData.h"

#include "ui/events/BaseRaycaster.h"

static engine::Ref<engine::Camera> CameraOf(const RaycastResult& hit) {
    return hit.module ? hit.module->EventCamera() : nullptr;
}
engine::Ref<engine::Camera> PointerEventData::PressEventCamera() const {
    return CameraOf(pointerPressRaycast);
}
engine::Ref<engine::Camera> PointerEventData::EnterEventCamera() const {
    return CameraOf(pointerCurrentRaycast);
}
