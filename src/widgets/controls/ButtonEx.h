// A button that tells how it should look, and what reacts to buttons.
#pragma once

#include "ui/controls/Button.h"

class UIGrayscale;

namespace Kestrel {

class ButtonEx final : public Button {
    TYPED(ButtonEx, Button, "Kestrel.ButtonEx")

    base::Event<EventAction> ToNormalEvent, ToHighlightedEvent, ToPressedEvent, ToDisabledEvent;

protected:
    void DoStateTransition(SelectionState state, bool instant) override;
};

// Takes the colour from a graphic, as much as the state of the button beside it asks for.
class ButtonTransition final : public engine::Component {
    TYPED(ButtonTransition, engine::Component, "Kestrel.ButtonTransition")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;

private:
    void ToNormal() { Show(normalGray); }
    void ToHighlighted() { Show(highlightedGray); }
    void ToPressed() { Show(pressedGray); }
    void ToDisabled() { Show(disabledGray); }
    void Show(int32_t gray) const;

    engine::Ref<UIGrayscale> gryascale;
    int32_t normalGray = 255, highlightedGray = 255, pressedGray = 255, disabledGray = 0;
};

// Shows what was hidden and hides what was shown, with each click on the button beside it, or whenever the
// toggle there goes on.
class ButtonActivator final : public engine::Component {
    TYPED(ButtonActivator, engine::Component, "Kestrel.ButtonActivator")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;

private:
    void Invert();
    void OnValueChanged(bool isOn) {
        if (isOn) Invert();
    }

    std::vector<engine::Ref<engine::SceneObject>> objects;
};

}  // namespace Kestrel
