// The finger that drags a component. While it is down, others that begin to are refused, and stay unheard
// until they lift.
#pragma once

#include "ui/events/EventData.h"

class DragFinger {
public:
    bool Begin(const PointerEvent& eventData) {  // false: refused
        if (IsDown() && eventData != finger) return false;
        finger = eventData;
        return true;
    }
    bool Is(const PointerEvent& eventData) const { return finger && eventData == finger; }
    bool End(const PointerEvent& eventData) {  // false: it is another's
        if (!Is(eventData)) return false;
        finger = nullptr;
        return true;
    }
    void Forget() { finger = nullptr; }

    explicit operator bool() const { return bool(finger); }  // its end hasn't been told
    bool IsDown() const { return finger && finger->IsDown(); }
    PointerEvent Event() const { return finger; }  // null when nobody drags

private:
    PointerEvent finger;
};
