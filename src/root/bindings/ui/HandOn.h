// For handlers of events that scripts hand on. Without an event there is nothing to handle, and the script
// hears of it.
#pragma once

#include "script/Binding.h"
#include "ui/events/EventData.h"

template <auto Handler>
void HandOn(typename script::PointerTo<decltype(Handler)>::Class& self, const PointerEvent& eventData) {
    if (!eventData) throw script::MissingObject();
    (self.*Handler)(eventData);
}
