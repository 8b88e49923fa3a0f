#include "widgets/events/UIDrag.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "ui/canvas/RectTransformUtility.h"

static constexpr int32_t AboveAll = 999999;

void UIDrag::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("isCanDrag", isCanDrag);
    v("isCanDrop", isCanDrop);
}

void UIDrag::OnDisable() {
    if (drag != Drag::Held) return;
    drag = Drag::CutOff;
    cutOffFrame = engine::Current().time.frameCount;
    cutOffParent = Owner().Parent();
    Resume();
}

// A list that reloads hides its cells and shows them again at once. One that was handed out for another entry
// has lost what was pressed in it; a picture that was only replaced keeps its id.
void UIDrag::OnEnable() {
    if (drag != Drag::CutOff || !isCanDrag || cutOffFrame != engine::Current().time.frameCount ||
        cutOffParent != Owner().Parent() || !finger->IsDown() ||
        !finger->pointerPressRaycast.sceneObject.InstanceId())
        return;
    Hold();
    OnDrag(finger);
}

void UIDrag::LateUpdate() {
    // It was hidden when the finger lifted, or what handed the drag on is gone: nobody has told its end.
    if (finger && !finger->IsDown()) return OnEndDrag(PointerEvent(finger));
    if (drag != Drag::Held) return;
    // A carousel doesn't hide such a cell. What a cell only hands its drag on to may stand elsewhere.
    if (!finger->pointerPressRaycast.sceneObject.InstanceId() &&
        Owner().IsPartOf(finger->pointerDrag.Get())) {
        drag = Drag::CutOff;
        return Resume();
    }
    // Its list may have put the cell elsewhere after showing it, and a finger that rests tells nothing.
    if (std::exchange(cutOffFrame, -1) >= 0) OnDrag(finger);
}

void UIDrag::Hold() {
    drag = Drag::Held;
    const auto canvas = Owner().GetOrAdd<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(AboveAll);
}

bool UIDrag::IsDraggedByOther(const PointerEvent& eventData) const {
    return finger && finger != eventData && finger->IsDown();
}
bool UIDrag::IsRefused(const PointerEvent& eventData) const {
    return IsDraggedByOther(eventData) || std::ranges::find(refused, eventData) != refused.end();
}

void UIDrag::OnBeginDrag(const PointerEvent& eventData) {
    if (!isCanDrag) return;
    std::erase_if(refused, [&](const auto& other) { return other == eventData || !other->IsDown(); });
    if (IsDraggedByOther(eventData)) return refused.push_back(eventData);
    finger = eventData;
    cutOffFrame = -1;
    Hold();
    orginalPos = Transform().Position();
    orginalParent = Owner().Parent();
    if (const engine::RectTransform* place = Transform().AsRect()) orginalPlace = place->AnchoredPlace();
    beginDragCallback();
    engine::LogInfo("OnBeginDrag");
}
void UIDrag::OnDrag(const PointerEvent& eventData) {
    const engine::RectTransform* place = Transform().AsRect();
    if (!isCanDrag || drag == Drag::CutOff || IsRefused(eventData) || !place) return;
    const auto at = RectTransformUtility::ScreenPointToWorldPoint(*place, eventData->position,
                                                                  eventData->PressEventCamera());
    if (at) Transform().SetPosition(*at);
}
void UIDrag::OnEndDrag(const PointerEvent& eventData) {
    if (!isCanDrag || IsRefused(eventData)) return;
    finger = nullptr;
    if (std::exchange(drag, Drag::None) != Drag::CutOff) Resume();
    endDragCallback();
    engine::LogInfo("OnEndDrag");
}

void UIDrag::Resume() {
    if (orginalPos != engine::Vector3()) {
        engine::RectTransform* place = Transform().AsRect();
        if (place && orginalParent == Owner().Parent())
            place->SetAnchoredPlace(orginalPlace);  // what it hangs in may have moved
        else
            Transform().SetPosition(orginalPos);
    }
    engine::DestroyImmediate(Get<Canvas>());  // at once: the next drag may begin in this frame
}

void UIDrag::OnDrop(const PointerEvent& eventData) {
    const auto dropped = eventData->pointerDrag ? eventData->pointerDrag->Get<UIDrag>() : nullptr;
    if (!isCanDrop || !dropped || dropped->drag == Drag::CutOff || dropped->IsRefused(eventData)) return;
    if (!eventData->pointerPressRaycast.sceneObject.InstanceId()) return;  // it shows another entry by now
    dropCallback(dropped->dragData, eventData->pointerDrag);
    engine::LogInfo("OnDrop");
}
