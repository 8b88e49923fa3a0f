// Drives the UI's input; a finger under a swipe can be kept from ray-casting the UI.
#pragma once

#include <array>

#include "engine/SceneObject.h"
#include "ui/events/EventData.h"

class BaseInputModule;

class EventSystem final : public engine::Component {
    TYPED(EventSystem, engine::Component, "Engine.EventSystems.EventSystem")

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    static engine::Ref<BaseInputModule> InputModule();  // that makes the events now; null without one
    static bool IsPointerOverSceneObject(int32_t pointerId);

    // The one that the keyboard speaks to; it and the last one are told.
    static void SetSelectedObject(const engine::Ref<engine::SceneObject>& object);
    static const engine::Ref<engine::SceneObject>& SelectedObject() { return selected; }

    // All that lies under the pointer, what is drawn last first.
    static void RaycastAll(const PointerEventData& eventData, std::vector<RaycastResult>& results) {
        RaycastAll(eventData, results, false);
    }
    static void RaycastAll(const PointerEventData& eventData, std::vector<RaycastResult>& results,
                           bool isForceRaycast);  // also under a swipe

    static void SetIsUseRaycastStopDebug(bool value) { isRaycastIsStopDebug = value; }
    static void SetIsUseRaycastStopOptimize(bool value) { isRaycastIsStopOptimize = value; }
    static void UseRaycastStopOptimizeInSwipe(int32_t figerId);
    static void UnUseRaycastStopOptimizeInSwipe(int32_t figerId);
    static void ClearAllUseRaycastStopOptimizeInSwipe();

    static inline bool isRaycastIsStopDebug = false;  // nothing is ever hit
    static inline bool isRaycastIsStopOptimize = false;
    static inline bool s_raycastIsStopInSwipe = false;
    // A slot for each finger stopped, with the frame when it was; -1 where free.
    static inline std::array<int32_t, 5> s_raycastStopFigerids{-1, -1, -1, -1, -1};
    static inline std::array<int32_t, 5> s_raycastStopFrameCounts{-1, -1, -1, -1, -1};
    static inline int32_t s_raycastStopFrameCount = 0;

private:
    static bool IsStopped(int32_t pointerId);

    static inline engine::Ref<engine::SceneObject> selected;
};
