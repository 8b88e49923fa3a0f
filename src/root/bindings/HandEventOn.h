// For the handlers of events that scripts may call: without an event it is the script's error.
#pragma once

#include <stdexcept>

#include "ui/events/EventData.h"

template <auto handler>
struct HandlerOf;
template <class C, void (C::*handler)(const PointerEvent&)>
struct HandlerOf<handler> {
    static void Call(C& target, const PointerEvent& eventData) {
        if (!eventData) throw std::invalid_argument("event data expected, got nil");
        (target.*handler)(eventData);
    }
};
template <auto handler>
inline constexpr auto HandEventOn = &HandlerOf<handler>::Call;
