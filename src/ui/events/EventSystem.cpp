/*
 * Runs the UI's input once a frame from the first enabled event system: the selected object is
 * told first, then the input module beside that system makes its events. Ray casts gather the hits
 * of all enabled raycasters and sort them front to back. Fingers under a swipe hold slots stamped
 * with the frame count, by which IsStopped decides whether their ray casts come back empty.
 */
#include "ui/events/EventSystem.h"

#include <algorithm>

#include "ui/events/BaseInputModule.h"
#include "ui/events/BaseRaycaster.h"
#include "ui/events/ExecuteEvents.h"

using engine::Ref;

static std::vector<Ref<EventSystem>> all;  // the first enabled one is in charge

void EventSystem::OnEnable() { all.push_back(this); }
void EventSystem::OnDisable() { std::erase(all, Ref<EventSystem>(this)); }

void EventSystem::Update() {
    if (all.front().Get() != this) return;
    // Counted by the system in charge alone; with several counting, the swipe stamps would age too
    // fast.
    ++s_raycastStopFrameCount;
    if (selected)
        ExecuteEvents::Execute(selected, &IUpdateSelectedHandler::OnUpdateSelected,
                               std::make_shared<BaseEventData>());
    if (const auto module = InputModule()) module->Process();
}

Ref<BaseInputModule> EventSystem::InputModule() {
    const auto module = all.empty() ? nullptr : all.front()->Get<BaseInputModule>();
    return module && module->IsActiveAndEnabled() ? module : nullptr;
}
bool EventSystem::IsPointerOverSceneObject(int32_t pointerId) {
    const auto module = InputModule();
    return module && module->IsPointerOverSceneObject(pointerId);
}

void EventSystem::SetSelectedObject(const engine::Ref<engine::SceneObject>& object) {
    if (selected == object) return;
    // Replaced before anybody is told, so a handler of OnDeselect already sees the new object. If
    // it selects yet another, that nested call tells its own, and the check below keeps this
    // object from hearing OnSelect too late.
    const auto last = std::exchange(selected, object);
    const auto event = std::make_shared<BaseEventData>();
    ExecuteEvents::Execute(last, &IDeselectHandler::OnDeselect, event);
    if (selected == object) ExecuteEvents::Execute(object, &ISelectHandler::OnSelect, event);
}

// ---- ray casts ----------------------------------------------------------------------------------

// The way down to it, each step by its place among the siblings.
static std::vector<size_t> PlaceInTree(const engine::SceneObject& object) {
    // Gathered from the object upwards, then reversed, so that comparison starts at the root: {0,
    // 2} lies in front of {0, 1, 5}, and a child {0, 2, 0} in front of its parent {0, 2}.
    std::vector<size_t> place;
    for (const engine::SceneObject* at = &object; at; at = at->Parent()) place.push_back(at->SiblingIndex());
    std::reverse(place.begin(), place.end());
    return place;
}
// Drawn after the other: what lies on the screen itself, then by cameras, orders and places in the tree.
static bool IsInFront(const RaycastResult& a, const RaycastResult& b) {
    if (a.module == b.module) return a.depth > b.depth;
    const auto eye = a.module->EventCamera(), other = b.module->EventCamera();
    // Just one of the two has a camera: the one without it is in front.
    if (!eye != !other) return !eye;
    if (eye && eye->depth != other->depth) return eye->depth > other->depth;
    if (a.sortingOrder != b.sortingOrder) return a.sortingOrder > b.sortingOrder;
    return PlaceInTree(a.module->Owner()) > PlaceInTree(b.module->Owner());
}

// The finger still hits in the frame of the swipe and in the next one.
bool EventSystem::IsStopped(int32_t pointerId) {
    // The mouse must leave here: its id -1 is also the mark of a free slot and would match one.
    if (!isRaycastIsStopOptimize || !s_raycastIsStopInSwipe || pointerId == -1) return false;
    // Stamped at frame 10, a finger hits in 10 and 11 and is stopped from 12 on, unless a new
    // stamp comes.
    for (size_t i = 0; i < s_raycastStopFigerids.size(); ++i)
        if (s_raycastStopFigerids[i] == pointerId &&
            s_raycastStopFrameCount - s_raycastStopFrameCounts[i] > 1)
            return true;
    return false;
}

void EventSystem::RaycastAll(const PointerEventData& eventData, std::vector<RaycastResult>& results,
                             bool isForceRaycast) {
    results.clear();
    if (isRaycastIsStopDebug || (!isForceRaycast && IsStopped(eventData.pointerId))) return;
    // A copy, so that a raycaster enabled or disabled meanwhile doesn't disturb the loop.
    for (const Ref<BaseRaycaster>& raycaster : std::vector(BaseRaycaster::All()))
        if (raycaster) raycaster->Raycast(eventData, results);
    // Stable, so hits that tie keep the order in which they were found.
    std::stable_sort(results.begin(), results.end(), IsInFront);
}

void EventSystem::UseRaycastStopOptimizeInSwipe(int32_t figerId) {
    s_raycastIsStopInSwipe = true;
    auto& slots = s_raycastStopFigerids;
    auto slot = std::ranges::find(slots, figerId);
    if (slot == slots.end()) slot = std::ranges::find(slots, -1);
    // All five slots belong to other fingers: this one goes on hitting the UI.
    if (slot == slots.end()) return;
    *slot = figerId;
    s_raycastStopFrameCounts[size_t(slot - slots.begin())] = s_raycastStopFrameCount;
}

void EventSystem::UnUseRaycastStopOptimizeInSwipe(int32_t figerId) {
    s_raycastIsStopInSwipe = false;
    auto slot = std::find(s_raycastStopFigerids.begin(), s_raycastStopFigerids.end(), figerId);
    if (slot == s_raycastStopFigerids.end()) return;
    s_raycastStopFrameCounts[slot - s_raycastStopFigerids.begin()] = -1;
    *slot = -1;
}

void EventSystem::ClearAllUseRaycastStopOptimizeInSwipe() {
    s_raycastStopFigerids.fill(-1);
    s_raycastStopFrameCounts.fill(-1);
}
