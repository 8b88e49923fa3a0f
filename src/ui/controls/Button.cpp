/*
 * Left clicks and submits both go through Press, which raises onClick only while the button is
 * enabled and interactable.
 */
#include "ui/controls/Button.h"

void Button::OnPointerClick(const PointerEvent& eventData) {
    if (eventData->button == PointerEventData::InputButton::Left) Press();
}
void Button::OnSubmit(const UIEvent&) { Press(); }
void Button::Press() {
    if (IsActiveAndEnabled() && IsInteractable()) onClick.Raise();
}
