/*
 * Follows touches by finger id, or the mouse when there are no touches, and turns what changed
 * into handler calls. Process first forgets fingers that vanished without an end, then passes on
 * the touches, then the mouse. Place runs first for a pointer that has moved, as Press, Hover,
 * Drag and Lift read the position, delta and hit that it stores. Press picks the objects to press,
 * click and drag, and Drag and Lift work on those picks later, wherever the pointer is by then.
 */
#include "ui/events/StandaloneInputModule.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "ui/events/EventSystem.h"
#include "ui/events/ExecuteEvents.h"

using engine::Ref;
using engine::SceneObject;
using engine::TouchPhase;

static constexpr int32_t MouseId = -1;
static constexpr float DragThreshold = 10;  // pixels

// ---- one pointer --------------------------------------------------------------------------------

static void Place(PointerEventData& e, engine::Vector2 position) {
    e.used = false;
    e.delta = position - e.position;
    e.position = position;
    std::vector<RaycastResult> hits;
    EventSystem::RaycastAll(e, hits);
    e.pointerCurrentRaycast = hits.empty() ? RaycastResult() : hits.front();
}

// The object and all above it are entered, and left when it leaves all that hangs below them.
static void Hover(const PointerEvent& e, const Ref<SceneObject>& over) {
    if (e->pointerEnter == over) return;
    std::vector<Ref<SceneObject>> now;
    for (SceneObject* at = over.Get(); at; at = at->Parent()) now.push_back(at);
    // Both fields change before anyone is told, so a handler that looks at the pointer finds the
    // new state.
    const auto before = std::exchange(e->hovered, now);
    e->pointerEnter = over;
    const auto tell = [&](const auto& objects, const auto& except, auto handler) {
        for (const auto& object : objects)
            if (std::find(except.begin(), except.end(), object) == except.end())
                ExecuteEvents::Execute(object, handler, e);
    };
    // From child B to its sibling C under A, before is {B, A} and now is {C, A}: B is left, then C
    // entered, and A hears nothing.
    tell(before, now, &IPointerExitHandler::OnPointerExit);
    tell(now, before, &IPointerEnterHandler::OnPointerEnter);
}

static void Press(const PointerEvent& e) {
    const auto over = e->pointerCurrentRaycast.sceneObject;
    // Place may have measured from an old or starting position; without a delta, Drag does nothing
    // in the frame of the press.
    e->delta = {};
    e->pressPosition = e->position;
    e->pointerPressRaycast = e->pointerCurrentRaycast;
    e->eligibleForClick = e->useDragThreshold = true;
    e->dragging = false;
    e->clickCount = 1;
    e->clickTime = engine::Current().time.Realtime();
    e->rawPointerPress = over;

    // A press within the selected object keeps the selection, one elsewhere clears it; nothing new
    // is selected here.
    if (ExecuteEvents::GetEventHandler<ISelectHandler>(over) != EventSystem::SelectedObject())
        EventSystem::SetSelectedObject(nullptr);
    Hover(e, over);
    e->pointerPress = ExecuteEvents::ExecuteHierarchy(over, &IPointerDownHandler::OnPointerDown, e);
    e->pointerClick = ExecuteEvents::GetEventHandler<IPointerClickHandler>(over);
    // What hears clicks but not presses still counts as pressed, so it gets the pointer up and
    // Drag can compare it with what is dragged.
    if (!e->pointerPress) e->pointerPress = e->pointerClick;
    e->pointerDrag = ExecuteEvents::GetEventHandler<IDragHandler>(over);
    ExecuteEvents::Execute(e->pointerDrag, &IInitializePotentialDragHandler::OnInitializePotentialDrag, e);
}

static void EndPress(const PointerEvent& e, const Ref<SceneObject>& clicked) {
    ExecuteEvents::Execute(e->pointerPress, &IPointerUpHandler::OnPointerUp, e);
    ExecuteEvents::Execute(clicked, &IPointerClickHandler::OnPointerClick, e);
    e->eligibleForClick = false;
    e->pointerPress = e->pointerClick = e->rawPointerPress = nullptr;
}

static void Drag(const PointerEvent& e) {
    if (!e->pointerDrag || e->delta == engine::Vector2()) return;
    if (!e->dragging) {
        if (!e->pointerDrag->IsActive()) return;  // it wouldn't hear the beginning
        const engine::Vector2 way = e->position - e->pressPosition;
        // The distance counts from the press, not from the last frame: (6, 8) is 10 pixels and
        // starts the drag, (6, 7) is about 9.2 and doesn't.
        if (e->useDragThreshold && std::hypot(way.x, way.y) < DragThreshold) return;
        e->dragging = true;
        ExecuteEvents::Execute(e->pointerDrag, &IBeginDragHandler::OnBeginDrag, e);
        // What scrolls takes the finger from the button on which it came down.
        if (e->pointerPress != e->pointerDrag) EndPress(e, nullptr);
    }
    ExecuteEvents::Execute(e->pointerDrag, &IDragHandler::OnDrag, e);
}

static void Lift(const PointerEvent& e) {
    const auto over = e->pointerCurrentRaycast.sceneObject;
    const auto click = ExecuteEvents::GetEventHandler<IPointerClickHandler>(over);
    // A click needs the same click handler as at the press, and a press that no drag has ended in
    // between.
    EndPress(e, e->eligibleForClick && click == e->pointerClick ? click : nullptr);
    if (e->dragging) {
        ExecuteEvents::ExecuteHierarchy(over, &IDropHandler::OnDrop, e);
        ExecuteEvents::Execute(e->pointerDrag, &IEndDragHandler::OnEndDrag, e);
    }
    e->dragging = false;
    e->pointerDrag = nullptr;
}

// ---- all of them --------------------------------------------------------------------------------

PointerEvent StandaloneInputModule::Pointer(int32_t id) {
    PointerEvent& pointer = pointers[id];
    if (!pointer) {
        pointer = std::make_shared<PointerEventData>();
        pointer->pointerId = id;
    }
    return pointer;
}

void StandaloneInputModule::Forget(int32_t id) {
    const auto found = pointers.find(id);
    if (found == pointers.end()) return;
    // The copy keeps the pointer alive once its entry is gone. Erasing first means that a handler
    // which disables the module doesn't lift it a second time.
    const PointerEvent pointer = found->second;
    pointers.erase(found);
    // Without a hit Lift has nothing to click or drop on, but pointer up and end of drag are still
    // told.
    pointer->pointerCurrentRaycast = {};
    Lift(pointer);
    Hover(pointer, nullptr);
}
// Takes the first until none is left, as each Forget erases an entry and its handlers may change
// the map.
void StandaloneInputModule::OnDisable() {
    while (!pointers.empty()) Forget(pointers.begin()->first);
}

bool StandaloneInputModule::IsPointerOverSceneObject(int32_t pointerId) const {
    const auto found = pointers.find(pointerId);
    return found != pointers.end() && found->second->pointerEnter;
}

void StandaloneInputModule::DropClicks(const SceneObject& tree) {
    for (const auto& [id, pointer] : pointers) {
        if (pointer->pointerClick && pointer->pointerClick->IsPartOf(&tree)) pointer->pointerClick = nullptr;
        // By what is dragged: the picture that was pressed may be gone. The press camera stays.
        if (pointer->pointerDrag && pointer->pointerDrag->IsPartOf(&tree))
            pointer->pointerPressRaycast.sceneObject = nullptr;
    }
}

// What an event sets off may feed touches, or disable the module.
void StandaloneInputModule::Process() {
    std::vector<engine::Touch> touches;
    for (int32_t i = 0; i < Input().TouchCount(); ++i) touches.push_back(Input().GetTouch(i));
    // Collected first, because Forget erases from the map that is being walked.
    std::vector<int32_t> lost;  // without an end
    for (const auto& [id, pointer] : pointers)
        if (id != MouseId && std::ranges::find(touches, id, &engine::Touch::fingerId) == touches.end())
            lost.push_back(id);
    for (int32_t id : lost) Forget(id);
    for (const engine::Touch& touch : touches)
        if (IsActiveAndEnabled()) ProcessTouch(touch);
    if (touches.empty() && engine::Current().input->mouse.present && IsActiveAndEnabled()) ProcessMouse();
}

void StandaloneInputModule::ProcessTouch(const engine::Touch& touch) {
    const int32_t id = touch.fingerId;
    if (touch.phase == TouchPhase::Canceled) return Forget(id);
    const bool isKnown = pointers.contains(id);
    if (touch.phase == TouchPhase::Ended) {
        if (!isKnown) return;
        const PointerEvent pointer = Pointer(id);
        Place(*pointer, touch.position);
        Drag(pointer);  // in a slow frame the whole flick may lie in this last movement
        pointers.erase(id);
        Lift(pointer);
        return Hover(pointer, nullptr);
    }
    // The finger comes down again while its old press is still held: that one ends before the new
    // one starts.
    if (isKnown && touch.phase == TouchPhase::Began) Forget(id);
    const PointerEvent pointer = Pointer(id);
    Place(*pointer, touch.position);
    // An unknown finger is pressed in whatever phase it is met, such as one still down when the
    // module is enabled again.
    if (!isKnown || touch.phase == TouchPhase::Began) return Press(pointer);
    Hover(pointer, pointer->pointerCurrentRaycast.sceneObject);
    Drag(pointer);
}

void StandaloneInputModule::ProcessMouse() {
    const engine::Mouse mouse = engine::Current().input->mouse;
    const PointerEvent pointer = Pointer(MouseId);
    Place(*pointer, mouse.position);
    const auto over = pointer->pointerCurrentRaycast.sceneObject;
    Hover(pointer, over);
    if (mouse.pressed) Press(pointer);
    // Before the lift, so that movement in the frame of the release still drags. Unlike a touch,
    // the mouse stays in the map afterwards and goes on hovering.
    Drag(pointer);
    if (mouse.released) Lift(pointer);
    pointer->scrollDelta = mouse.scrollDelta;
    if (mouse.scrollDelta != engine::Vector2())
        ExecuteEvents::ExecuteHierarchy(over, &IScrollHandler::OnScroll, pointer);
}
