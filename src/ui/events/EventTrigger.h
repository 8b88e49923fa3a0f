// Calls what the template's author has listed for each event of its object.
#pragma once

#include "engine/SignalReceiver.h"
#include "ui/events/Handlers.h"

// Handles all these events by being each of their handlers, which is how ExecuteEvents finds it.
// It counts as a handler even of events that no entry lists: ExecuteHierarchy stops at its object,
// so a scroll over it doesn't reach a scrolling parent, although nothing is called here.
class EventTrigger : public engine::Component,
                     public IPointerEnterHandler,
                     public IPointerExitHandler,
                     public IPointerDownHandler,
                     public IPointerUpHandler,
                     public IPointerClickHandler,
                     public IDragHandler,
                     public IDropHandler,
                     public IScrollHandler,
                     public IUpdateSelectedHandler,
                     public ISelectHandler,
                     public IDeselectHandler,
                     public IMoveHandler,
                     public IInitializePotentialDragHandler,
                     public IBeginDragHandler,
                     public IEndDragHandler,
                     public ISubmitHandler,
                     public ICancelHandler {
    TYPED(EventTrigger, engine::Component, "Engine.EventSystems.EventTrigger")

    enum class EventID : int32_t {
        // The numbers follow from the order, from 0 here to 16 for Cancel. An event inserted in
        // between would renumber those behind it, and with them what a stored eventID number
        // stands for.
        PointerEnter,
        PointerExit,
        PointerDown,
        PointerUp,
        PointerClick,
        Drag,
        Drop,
        Scroll,
        UpdateSelected,
        Select,
        Deselect,
        Move,
        InitializePotentialDrag,
        BeginDrag,
        EndDrag,
        Submit,
        Cancel
    };
    // Several entries may name the same event; Run takes the listeners of all of them, in the
    // order of the list.
    struct Entry {
        EventID eventID = EventID::PointerEnter;
        std::vector<engine::SignalReceiver::Listener> listeners;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    // Each handler passes on just the kind of event: its data is dropped, so listeners don't learn
    // the pointer or its position.
    void OnPointerEnter(const PointerEvent&) override { Run(EventID::PointerEnter); }
    void OnPointerExit(const PointerEvent&) override { Run(EventID::PointerExit); }
    void OnPointerDown(const PointerEvent&) override { Run(EventID::PointerDown); }
    void OnPointerUp(const PointerEvent&) override { Run(EventID::PointerUp); }
    void OnPointerClick(const PointerEvent&) override { Run(EventID::PointerClick); }
    void OnDrag(const PointerEvent&) override { Run(EventID::Drag); }
    void OnDrop(const PointerEvent&) override { Run(EventID::Drop); }
    void OnScroll(const PointerEvent&) override { Run(EventID::Scroll); }
    void OnUpdateSelected(const UIEvent&) override { Run(EventID::UpdateSelected); }
    void OnSelect(const UIEvent&) override { Run(EventID::Select); }
    void OnDeselect(const UIEvent&) override { Run(EventID::Deselect); }
    void OnMove(const AxisEvent&) override { Run(EventID::Move); }
    void OnInitializePotentialDrag(const PointerEvent&) override { Run(EventID::InitializePotentialDrag); }
    void OnBeginDrag(const PointerEvent&) override { Run(EventID::BeginDrag); }
    void OnEndDrag(const PointerEvent&) override { Run(EventID::EndDrag); }
    void OnSubmit(const UIEvent&) override { Run(EventID::Submit); }
    void OnCancel(const UIEvent&) override { Run(EventID::Cancel); }

private:
    // Does nothing for an event that no entry names.
    void Run(EventID id) const;

    // Filled through Fields; Run leaves it as it is.
    std::vector<Entry> triggers;
};
