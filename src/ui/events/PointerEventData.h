// What a pointer did: handed to every listener of one click, press or drag.
#pragma once

#include "base/Typed.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"

class PointerEventData final : public base::Typed {
    TYPED(PointerEventData, base::Typed, "Engine.EventSystems.PointerEventData")

    int32_t pointerId = 0;
    engine::Vector2 position, pressPosition, delta;
    engine::Ref<engine::SceneObject> pointerPress, pointerDrag, pointerEnter;
    int32_t clickCount = 0;
    bool dragging = false;
};
