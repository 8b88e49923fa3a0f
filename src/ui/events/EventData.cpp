/*
 * Finds the camera through the raycaster of the press, null without one.
 */
#include "ui/events/EventData.h"

#include "ui/events/BaseRaycaster.h"

engine::Ref<engine::Camera> PointerEventData::PressEventCamera() const {
    return pointerPressRaycast.module ? pointerPressRaycast.module->EventCamera() : nullptr;
}
