/*
 * Turns pointer and selection events into flags, and these into one state that a derived class may
 * show through DoStateTransition. Whether it can be used depends on its own switch and on the
 * canvas groups, which are looked up later, in HandleCanvasGroup. A control that can no longer be
 * used gives up the selection; only when groups forbid it may a control in use on the same object
 * keep it.
 */
#include "ui/controls/Selectable.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/controls/SelectableMgr.h"
#include "ui/events/EventSystem.h"
#include "ui/graphics/Graphic.h"

void Selectable::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("interactable", interactable);
    v("targetGraphic", targetGraphic);
}

void Selectable::OnEnable() {
    SelectableMgr::SetDirtyForCanvasGroup(*this);
    Transit(true);
}
void Selectable::OnDisable() {
    // The events that would end these may not arrive while it is disabled.
    isPressed = isPointerInside = false;
    if (std::exchange(isSelected, false)) EventSystem::SetSelectedObject(nullptr);
}
void Selectable::OnCanvasGroupChanged() { SelectableMgr::SetDirtyForCanvasGroup(*this); }

void Selectable::SetInteractable(bool value) {
    if (interactable == value) return;
    interactable = value;
    value ? Transit() : TransitUnselected();
}
void Selectable::HandleCanvasGroup() {
    const bool allowed = CanvasGroup::On(Owner()).interactable;
    if (std::exchange(groupsAllowInteraction, allowed) == allowed) return;
    // Looks at all controls on the object, as they share one selection: a text being edited keeps
    // it.
    const bool isInUse = std::ranges::any_of(Owner().Components(), [](engine::Component* beside) {
        const auto* control = engine::ComponentAs<Selectable>(beside);
        return control && control->IsInUse();
    });
    allowed || isInUse ? Transit() : TransitUnselected();
}
engine::Ref<Graphic> Selectable::TargetGraphic() const {
    return targetGraphic ? targetGraphic : Get<Graphic>();
}
void Selectable::Select() {
    if (IsActiveAndEnabled() && IsInteractable()) EventSystem::SetSelectedObject(&Owner());
}

void Selectable::OnPointerDown(const PointerEvent& eventData) {
    if (eventData->button != PointerEventData::InputButton::Left) return;
    Select();
    // Noted even if it can't be used; the state is then Disabled, and Pressed once use is allowed
    // while the button is still held.
    isPressed = true;
    Transit();
}
void Selectable::OnPointerUp(const PointerEvent& eventData) {
    if (eventData->button != PointerEventData::InputButton::Left) return;
    isPressed = false;
    Transit();
}
void Selectable::OnPointerEnter(const PointerEvent&) {
    isPointerInside = true;
    Transit();
}
void Selectable::OnPointerExit(const PointerEvent&) {
    isPointerInside = false;
    Transit();
}
void Selectable::OnSelect(const UIEvent&) {
    isSelected = true;
    Transit();
}
void Selectable::OnDeselect(const UIEvent&) {
    isSelected = false;
    Transit();
}

Selectable::SelectionState Selectable::CurrentSelectionState() const {
    if (!IsInteractable()) return SelectionState::Disabled;
    // The first that holds wins: released while selected and still under the pointer, it shows
    // Selected, not Highlighted.
    if (isPressed) return SelectionState::Pressed;
    if (isSelected) return SelectionState::Selected;
    return isPointerInside ? SelectionState::Highlighted : SelectionState::Normal;
}
void Selectable::Transit(bool instant) {
    // Changes while inactive aren't shown; OnEnable catches up with them at once.
    if (IsActiveAndEnabled()) DoStateTransition(CurrentSelectionState(), instant);
}
// Still selected, it would show no state when it can be used again. Giving that up is a transition, too.
void Selectable::TransitUnselected() {
    EventSystem::SelectedObject() == &Owner() ? EventSystem::SetSelectedObject(nullptr) : Transit();
}
