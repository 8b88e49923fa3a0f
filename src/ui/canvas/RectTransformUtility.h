// From the screen to the rectangles of the UI.
#pragma once

#include <optional>

#include "engine/Transform.h"
#include "ui/canvas/Canvas.h"

class RectTransformUtility {
public:
    // Where the pixel lies on the rectangle's plane, in the world, as the canvas's camera sees it. Without a
    // camera the canvas lies on the screen. Nothing when the plane can't be seen there.
    static std::optional<engine::Vector3> ScreenPointToWorldPoint(const engine::RectTransform& rect,
                                                                  engine::Vector2 screenPoint,
                                                                  const engine::Ref<Canvas>& canvas);
};
