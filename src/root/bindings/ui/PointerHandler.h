#pragma once

#include "script/Binding.h"
#include "ui/events/EventData.h"

// A control's handler for scripts that hand an event on: there has to be one.
template <auto handler, class Control = typename script::PointerTo<decltype(handler)>::Class>
void Handle(Control& control, const PointerEvent& eventData) {
    if (!eventData) throw script::MissingObject();
    (control.*handler)(eventData);
}
