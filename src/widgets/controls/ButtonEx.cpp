/*
 * Turns a button's state changes into events and lets components beside it react. ButtonEx lets
 * the base button make its transition first and then raises the matching event. ButtonTransition
 * subscribes in Awake and turns each event into a gray value for a UIGrayscale. ButtonActivator
 * needs no ButtonEx: it listens to a Button or a Toggle and flips a list of objects.
 */
#include "widgets/controls/ButtonEx.h"

#include "engine/Bind.h"
#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"
#include "ui/controls/Toggle.h"
#include "widgets/effects/UIGrayscale.h"

namespace Kestrel {

void ButtonEx::DoStateTransition(SelectionState state, bool instant) {
    Button::DoStateTransition(state, instant);
    switch (state) {
        case SelectionState::Normal:
            return ToNormalEvent.Raise();
        case SelectionState::Highlighted:
            return ToHighlightedEvent.Raise();
        case SelectionState::Pressed:
            return ToPressedEvent.Raise();
        case SelectionState::Disabled:
            return ToDisabledEvent.Raise();
        case SelectionState::Selected:
            // No event is raised here, so a ButtonTransition keeps the gray of the state before.
            return;
    }
}

// ---- ButtonTransition ---------------------------------------------------------------------------

void ButtonTransition::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("gryascale", gryascale);
    v("normalGray", normalGray);
    v("highlightedGray", highlightedGray);
    v("pressedGray", pressedGray);
    v("disabledGray", disabledGray);
}
void ButtonTransition::Awake() {
    const auto button = Get<ButtonEx>();
    if (!button) return;
    button->ToNormalEvent += engine::Bind<&ButtonTransition::ToNormal>(this);
    button->ToHighlightedEvent += engine::Bind<&ButtonTransition::ToHighlighted>(this);
    button->ToPressedEvent += engine::Bind<&ButtonTransition::ToPressed>(this);
    button->ToDisabledEvent += engine::Bind<&ButtonTransition::ToDisabled>(this);
}
void ButtonTransition::OnEnable() {
    // The events tell only of changes, so the present look has to be set here; it can only be the
    // normal or the disabled one.
    if (const auto button = Get<ButtonEx>()) button->Interactable() ? ToNormal() : ToDisabled();
}
void ButtonTransition::Show(int32_t gray) const {
    if (gryascale) gryascale->SetGrayScale(gray);
}

// ---- ButtonActivator ----------------------------------------------------------------------------

void ButtonActivator::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("objects", objects);
}
void ButtonActivator::Awake() {
    // If the object has both, the Button wins and the Toggle is not listened to.
    if (const auto button = Get<Button>())
        button->onClick.own += engine::Bind<&ButtonActivator::Invert>(this);
    else if (const auto toggle = Get<Toggle>())
        toggle->onValueChanged.own += engine::Bind<&ButtonActivator::OnValueChanged>(this);
}
void ButtonActivator::Invert() {
    // Each object is flipped by its own flag, so one shown and one hidden swap places. An inactive
    // parent makes no difference to that flag.
    for (const auto& object : objects)
        if (object) object->SetActive(!object->IsActiveSelf());
}

}  // namespace Kestrel
