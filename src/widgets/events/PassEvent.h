// Components that hand what comes to their object on to what lies below it.
#pragma once

#include "ui/events/ExecuteEvents.h"

namespace Kestrel {

class PassEvent : public engine::Component {
    TYPED(PassEvent, engine::Component, "Kestrel.PassEvent")

protected:
    // What is below may hand it on, too; coming back here ends it.
    // Several events go to the same object, also when the first one opens a window in between.
    template <class... Handler, class... Data>
    void PassEventDown(const PointerEvent& eventData,
                       void (Handler::*... tell)(const std::shared_ptr<Data>&)) {
        if (std::exchange(passing, true)) return;
        const auto below = Below(*eventData);
        (ExecuteEvents::Execute(below, tell, eventData), ...);
        passing = false;
    }

private:
    engine::Ref<engine::SceneObject> Below(const PointerEventData& eventData) const;

    bool passing = false;
};

// Below, it counts as the key that presses a control, and then as a click.
class PassPointerClickEvent : public PassEvent, public IPointerClickHandler {
    TYPED(PassPointerClickEvent, PassEvent, "Kestrel.PassPointerClickEvent")

    void OnPointerClick(const PointerEvent& eventData) override {
        PassEventDown(eventData, &ISubmitHandler::OnSubmit, &IPointerClickHandler::OnPointerClick);
    }
};
class PassPointerDownEvent final : public PassEvent, public IPointerDownHandler {
    TYPED(PassPointerDownEvent, PassEvent, "Kestrel.PassPointerDownEvent")

    void OnPointerDown(const PointerEvent& eventData) override {
        PassEventDown(eventData, &IPointerDownHandler::OnPointerDown);
    }
};
class PassPointerUpEvent final : public PassEvent, public IPointerUpHandler {
    TYPED(PassPointerUpEvent, PassEvent, "Kestrel.PassPointerUpEvent")

    void OnPointerUp(const PointerEvent& eventData) override {
        PassEventDown(eventData, &IPointerUpHandler::OnPointerUp);
    }
};

}  // namespace Kestrel

class PenetratEvent final : public Kestrel::PassPointerClickEvent {
    TYPED(PenetratEvent, Kestrel::PassPointerClickEvent, "PenetratEvent")
};
