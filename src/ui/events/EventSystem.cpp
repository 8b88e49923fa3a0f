#include "ui/events/EventSystem.h"

#include <algorithm>

#include "ui/events/ExecuteEvents.h"

void EventSystem::Update() { ++s_raycastStopFrameCount; }

void EventSystem::SetSelectedObject(const engine::Ref<engine::SceneObject>& object) {
    if (selected == object) return;
    const auto last = std::exchange(selected, object);
    const auto event = std::make_shared<BaseEventData>();
    ExecuteEvents::Execute(last, &IDeselectHandler::OnDeselect, event);
    ExecuteEvents::Execute(object, &ISelectHandler::OnSelect, event);
}

void EventSystem::UseRaycastStopOptimizeInSwipe(int32_t figerId) {
    s_raycastIsStopInSwipe = true;
    for (size_t i = 0; i < s_raycastStopFigerids.size(); ++i) {
        if (s_raycastStopFigerids[i] != figerId && s_raycastStopFigerids[i] != -1) continue;
        s_raycastStopFigerids[i] = figerId;
        s_raycastStopFrameCounts[i] = s_raycastStopFrameCount;
        return;
    }
}

void EventSystem::UnUseRaycastStopOptimizeInSwipe(int32_t figerId) {
    s_raycastIsStopInSwipe = false;
    auto slot = std::find(s_raycastStopFigerids.begin(), s_raycastStopFigerids.end(), figerId);
    if (slot == s_raycastStopFigerids.end()) return;
    s_raycastStopFrameCounts[slot - s_raycastStopFigerids.begin()] = -1;
    *slot = -1;
}
