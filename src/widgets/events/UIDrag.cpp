#include "widgets/events/UIDrag.h"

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
    Resume();
}

void UIDrag::OnBeginDrag(const PointerEvent&) {
    if (!isCanDrag) return;
    drag = Drag::Held;
    const auto canvas = Owner().GetOrAdd<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(AboveAll);
    orginalPos = Transform().Position();
    beginDragCallback();
    engine::LogInfo("OnBeginDrag");
}
void UIDrag::OnDrag(const PointerEvent& eventData) {
    const engine::RectTransform* place = Transform().AsRect();
    if (!isCanDrag || drag == Drag::CutOff || !place) return;
    const auto at = RectTransformUtility::ScreenPointToWorldPoint(*place, eventData->position,
                                                                  eventData->PressEventCamera());
    if (at) Transform().SetPosition(*at);
}
void UIDrag::OnEndDrag(const PointerEvent&) {
    if (!isCanDrag) return;
    if (std::exchange(drag, Drag::None) != Drag::CutOff) Resume();
    endDragCallback();
    engine::LogInfo("OnEndDrag");
}

void UIDrag::Resume() {
    if (orginalPos != engine::Vector3()) Transform().SetPosition(orginalPos);
    engine::DestroyImmediate(Get<Canvas>());  // at once: the next drag may begin in this frame
}

void UIDrag::OnDrop(const PointerEvent& eventData) {
    const auto dropped = eventData->pointerDrag ? eventData->pointerDrag->Get<UIDrag>() : nullptr;
    if (!isCanDrop || !dropped || dropped->drag == Drag::CutOff) return;
    dropCallback(dropped->dragData, eventData->pointerDrag);
    engine::LogInfo("OnDrop");
}
