// Hands the events of its object to scripts. Those that it has an event for don't reach the authored
// triggers.
#pragma once

#include "script/CallbackTypes.h"
#include "ui/events/EventTrigger.h"

namespace Kestrel {

// Each override raises the event of the same name with the data it was given and does nothing
// more. None of them calls the base method, so what EventTrigger would do with the call is left
// out, also while nobody has subscribed. The events differ in what they carry: pointer data, plain
// UI data or axis data, and a subscriber needs the delegate type that goes with it.
class EventTriggerListener final : public EventTrigger {
    TYPED(EventTriggerListener, EventTrigger, "Kestrel.EventTriggerListener")

    using BaseEventDelegate = base::Delegate<void(const UIEvent&), struct BaseTriggered>;
    using AxisEventDelegate = base::Delegate<void(const AxisEvent&), struct AxisTriggered>;

    void OnBeginDrag(const PointerEvent& eventData) override { BeginDragEvent.Raise(eventData); }
    void OnCancel(const UIEvent& eventData) override { CancelEvent.Raise(eventData); }
    void OnDrag(const PointerEvent& eventData) override { DragEvent.Raise(eventData); }
    void OnDrop(const PointerEvent& eventData) override { DropEvent.Raise(eventData); }
    void OnEndDrag(const PointerEvent& eventData) override { EndDragEvent.Raise(eventData); }
    void OnPointerClick(const PointerEvent& eventData) override { PointerClickEvent.Raise(eventData); }
    void OnPointerDown(const PointerEvent& eventData) override { PointerDownEvent.Raise(eventData); }
    void OnPointerEnter(const PointerEvent& eventData) override { PointerEnterEvent.Raise(eventData); }
    void OnPointerExit(const PointerEvent& eventData) override { PointerExitEvent.Raise(eventData); }
    void OnPointerUp(const PointerEvent& eventData) override { PointerUpEvent.Raise(eventData); }
    void OnSelect(const UIEvent& eventData) override { SelectEvent.Raise(eventData); }
    void OnDeselect(const UIEvent& eventData) override { DeselectEvent.Raise(eventData); }
    void OnUpdateSelected(const UIEvent& eventData) override { UpdateSelectedEvent.Raise(eventData); }
    // An override added here for a further event takes it from the base at once, not just when the
    // first subscriber comes.
    void OnMove(const AxisEvent& eventData) override { MoveEvent.Raise(eventData); }

    base::Event<PointerEventDelegate> BeginDragEvent, DragEvent, DropEvent, EndDragEvent, PointerClickEvent,
        PointerDownEvent, PointerEnterEvent, PointerExitEvent, PointerUpEvent;
    // These four arrive as a plain UIEvent, so a subscriber has no pointer position to go by.
    base::Event<BaseEventDelegate> CancelEvent, SelectEvent, DeselectEvent, UpdateSelectedEvent;
    base::Event<AxisEventDelegate> MoveEvent;
};

}  // namespace Kestrel
