// What happened to an object of the UI: handed to everybody who handles one event.
#pragma once

#include <memory>

#include "base/Typed.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"

class BaseRaycaster;

class BaseEventData : public base::Typed {
    TYPED(BaseEventData, base::Typed, "Engine.EventSystems.BaseEventData")

    bool used = false;
};

// The object that a ray through a pixel has met.
struct RaycastResult {
    engine::Ref<engine::SceneObject> sceneObject;
    engine::Ref<BaseRaycaster> module;
    int32_t depth = 0;  // of its graphic in the canvas
    int32_t sortingOrder = 0;
    engine::Vector2 screenPosition;
};

// A key that moves the selection.
class AxisEventData final : public BaseEventData {
    TYPED(AxisEventData, BaseEventData, "Engine.EventSystems.AxisEventData")

    engine::Vector2 moveVector;
};

class PointerEventData final : public BaseEventData {
    TYPED(PointerEventData, BaseEventData, "Engine.EventSystems.PointerEventData")

    enum class InputButton : int32_t { Left, Right, Middle };

    int32_t pointerId = 0;  // -1: the mouse; otherwise the finger
    InputButton button = InputButton::Left;
    engine::Vector2 position, pressPosition, delta, scrollDelta;  // pixels from the lower left corner
    engine::Ref<engine::SceneObject> pointerPress, pointerClick, pointerDrag, pointerEnter, rawPointerPress;
    std::vector<engine::Ref<engine::SceneObject>> hovered;  // what it is over, and all above
    RaycastResult pointerCurrentRaycast, pointerPressRaycast;
    int32_t clickCount = 0;
    double clickTime = 0;
    bool dragging = false, eligibleForClick = false, useDragThreshold = true;

    bool IsDown() const { return eligibleForClick || dragging; }
    engine::Ref<engine::Camera> PressEventCamera() const;  // that saw what was pressed
};
using PointerEvent = std::shared_ptr<PointerEventData>;
using AxisEvent = std::shared_ptr<AxisEventData>;
using UIEvent = std::shared_ptr<BaseEventData>;
