// A control that is there to be clicked.
#pragma once

#include "script/CallbackTypes.h"
#include "ui/controls/ControlEvent.h"
#include "ui/controls/Selectable.h"

// Adds a click event to what Selectable does; a pointer click and a submit raise the same onClick,
// which tells own listeners before scripts.
class Button : public Selectable, public IPointerClickHandler, public ISubmitHandler {
    TYPED(Button, Selectable, "Engine.UI.Button")

    void OnPointerClick(const PointerEvent& eventData) override;
    void OnSubmit(const UIEvent& eventData) override;

    ControlEvent<EventAction> onClick;

private:
    void Press();
};
