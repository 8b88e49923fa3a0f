// Turns taps on the screen into clicks on objects of the world or, where there are none, on the ground.
#pragma once

#include <span>

#include "engine/Camera.h"
#include "engine/Physics.h"
#include "script/CallbackTypes.h"

namespace engine {
class RectTransform;
}

// Beside the main camera.
class ClickManager final : public engine::Component {
    TYPED(ClickManager, engine::Component, "ClickManager")

    void Awake() override;
    void OnDestroy() override;

    static const engine::Ref<ClickManager>& Instance() { return instance; }

    // Returns the listener, for UnlistenClickGround.
    ClickGroundDelegate ListenClickGround(const ClickGroundDelegate& listener);
    void UnlistenClickGround(const ClickGroundDelegate& listener) { clickGroundEvent -= listener; }

    // Taps inside this rectangle are ignored; its offsets count as pixels of the screen.
    void SetResearveArea(const engine::RectTransform& area);

    void HandleOnTap(const PackageObject& gesture);

private:
    using Hits = std::span<const engine::RaycastHit>;
    static bool ProcessClickableHit(Hits hits);
    bool ProcessSceneHit(Hits hits) const;

    static inline engine::Ref<ClickManager> instance;

    engine::Rect reserveRect;
    engine::Ref<engine::Camera> lookCamera;
    ClickGroundDelegate clickGroundEvent;
};
