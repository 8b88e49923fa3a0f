// From the screen to the rectangles of the UI.
#pragma once

#include <optional>

#include "engine/Ray.h"
#include "engine/Transform.h"
#include "ui/canvas/Canvas.h"

// All that lies under one pixel, to be held against many rectangles.
class PixelRay {
public:
    // Without a camera the rectangles lie on the screen itself.
    PixelRay(engine::Vector2 screenPoint, const engine::Ref<engine::Camera>& camera);

    // Where it meets the rectangle's plane, in the rectangle's space; nothing when it can't be seen there.
    std::optional<engine::Vector2> On(const engine::RectTransform& rect) const;
    bool Hits(const engine::RectTransform& rect) const;
    // The same in the world, also while the rectangle is scaled to nothing.
    std::optional<engine::Vector3> OnPlaneOf(const engine::Transform& place) const;

private:
    engine::Ray ray;
    bool isOnScreen;
};

class RectTransformUtility {
public:
    // That shows the canvas; null when it lies on the screen itself.
    static engine::Ref<engine::Camera> CameraOf(const engine::Ref<Canvas>& canvas);

    static std::optional<engine::Vector2> ScreenPointToLocalPoint(const engine::RectTransform& rect,
                                                                  engine::Vector2 screenPoint,
                                                                  const engine::Ref<engine::Camera>& camera) {
        return PixelRay(screenPoint, camera).On(rect);
    }
    static std::optional<engine::Vector3> ScreenPointToWorldPoint(const engine::RectTransform& rect,
                                                                  engine::Vector2 screenPoint,
                                                                  const engine::Ref<engine::Camera>& camera) {
        return PixelRay(screenPoint, camera).OnPlaneOf(rect);
    }
    // As the canvas's camera sees it.
    static std::optional<engine::Vector3> ScreenPointToWorldPoint(const engine::RectTransform& rect,
                                                                  engine::Vector2 screenPoint,
                                                                  const engine::Ref<Canvas>& canvas) {
        return ScreenPointToWorldPoint(rect, screenPoint, CameraOf(canvas));
    }
};
