// Tells others of the clicks on its object.
#pragma once

#include "script/CallbackTypes.h"
#include "ui/events/Handlers.h"

namespace Kestrel {

// A click goes on, its data unchanged, to whoever has subscribed through AddClickListener or at
// the public event itself.
class ToggleClickHandler final : public engine::Component, public IPointerClickHandler {
    TYPED(ToggleClickHandler, engine::Component, "Kestrel.ToggleClickHandler")

    void OnPointerClick(const PointerEvent& eventData) override { PointerClickEvent.Raise(eventData); }
    void AddClickListener(const PointerEventDelegate& call) { PointerClickEvent += call; }
    // Also drops those that subscribed at the event directly.
    void RemoveAllListeners() { PointerClickEvent.Clear(); }

    base::Event<PointerEventDelegate> PointerClickEvent;
};

}  // namespace Kestrel
