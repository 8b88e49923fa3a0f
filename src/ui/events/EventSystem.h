// Drives the UI's input; a finger under a swipe can be kept from ray-casting the UI.
#pragma once

#include <array>

#include "engine/SceneObject.h"

class EventSystem final : public engine::Component {
    TYPED(EventSystem, engine::Component, "Engine.EventSystems.EventSystem")

    void Update() override;

    // The one that the keyboard speaks to; it and the last one are told.
    static void SetSelectedObject(const engine::Ref<engine::SceneObject>& object);
    static const engine::Ref<engine::SceneObject>& SelectedObject() { return selected; }

    static void UseRaycastStopOptimizeInSwipe(int32_t figerId);
    static void UnUseRaycastStopOptimizeInSwipe(int32_t figerId);

    static inline bool s_raycastIsStopInSwipe = false;
    // A slot for each finger stopped, with the frame when it was; -1 where free.
    static inline std::array<int32_t, 5> s_raycastStopFigerids{-1, -1, -1, -1, -1};
    static inline std::array<int32_t, 5> s_raycastStopFrameCounts{-1, -1, -1, -1, -1};
    static inline int32_t s_raycastStopFrameCount = 0;

private:
    static inline engine::Ref<engine::SceneObject> selected;
};
