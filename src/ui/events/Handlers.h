// What a component implements to hear of events; all of them on one object are told.
#pragma once

#include "ui/events/EventData.h"

// Told to the object hit and to its ancestors that weren't entered yet, so moving between two
// children doesn't tell their parent again.
class IPointerEnterHandler {
public:
    virtual ~IPointerEnterHandler() = default;
    virtual void OnPointerEnter(const PointerEvent& eventData) = 0;
};
// Told before the enters of the same move, and also when a pointer is lifted for good or
// forgotten.
class IPointerExitHandler {
public:
    virtual ~IPointerExitHandler() = default;
    virtual void OnPointerExit(const PointerEvent& eventData) = 0;
};
// What ExecuteHierarchy returns for it becomes pointerPress, which later gets the pointer up.
class IPointerDownHandler {
public:
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(const PointerEvent& eventData) = 0;
};
class IPointerUpHandler {
public:
    virtual ~IPointerUpHandler() = default;
    virtual void OnPointerUp(const PointerEvent& eventData) = 0;
};
// Follows the pointer up, if the click handler under the pointer is still the one found at the
// press.
class IPointerClickHandler {
public:
    virtual ~IPointerClickHandler() = default;
    virtual void OnPointerClick(const PointerEvent& eventData) = 0;
};
// Told at the press itself, before it is known whether the pointer will move.
class IInitializePotentialDragHandler {
public:
    virtual ~IInitializePotentialDragHandler() = default;
    virtual void OnInitializePotentialDrag(const PointerEvent& eventData) = 0;
};
class IBeginDragHandler {
public:
    virtual ~IBeginDragHandler() = default;
    virtual void OnBeginDrag(const PointerEvent& eventData) = 0;
};
// The first call follows OnBeginDrag in the same step; a step without movement makes none.
class IDragHandler {
public:
    virtual ~IDragHandler() = default;
    virtual void OnDrag(const PointerEvent& eventData) = 0;
};
class IEndDragHandler {
public:
    virtual ~IEndDragHandler() = default;
    virtual void OnEndDrag(const PointerEvent& eventData) = 0;
};
// Goes to what lies under the pointer, not to what is dragged, and comes before OnEndDrag.
class IDropHandler {
public:
    virtual ~IDropHandler() = default;
    virtual void OnDrop(const PointerEvent& eventData) = 0;
};
class IScrollHandler {
public:
    virtual ~IScrollHandler() = default;
    virtual void OnScroll(const PointerEvent& eventData) = 0;
};
class ISelectHandler {
public:
    virtual ~ISelectHandler() = default;
    virtual void OnSelect(const UIEvent& eventData) = 0;
};
class IDeselectHandler {
public:
    virtual ~IDeselectHandler() = default;
    virtual void OnDeselect(const UIEvent& eventData) = 0;
};
class IUpdateSelectedHandler {
public:
    virtual ~IUpdateSelectedHandler() = default;
    virtual void OnUpdateSelected(const UIEvent& eventData) = 0;
};
class ISubmitHandler {
public:
    virtual ~ISubmitHandler() = default;
    virtual void OnSubmit(const UIEvent& eventData) = 0;
};
class ICancelHandler {
public:
    virtual ~ICancelHandler() = default;
    virtual void OnCancel(const UIEvent& eventData) = 0;
};
class IMoveHandler {
public:
    virtual ~IMoveHandler() = default;
    virtual void OnMove(const AxisEvent& eventData) = 0;
};
