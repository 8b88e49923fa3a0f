/*
 * Switches a toggle on and off, shows its state through the mark's opacity and keeps a group to
 * one that is on. Clicks and submits pass through Press to SetIsOn, which asks the group for leave
 * before going off and has it turn off the others after going on. Toggles enter the group's list
 * through Join and leave it through Leave.
 */
#include "ui/controls/Toggle.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "ui/graphics/Graphic.h"

using engine::Ref;

// ---- the group ----------------------------------------------------------------------------------

void ToggleGroup::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("allowSwitchOff", allowSwitchOff);
}
bool ToggleGroup::AnyTogglesOn() const {
    return std::ranges::any_of(toggles, [](const Ref<Toggle>& toggle) { return toggle && toggle->IsOn(); });
}
bool ToggleGroup::MayGoOff(const Toggle& toggle) const {
    return allowSwitchOff || std::ranges::any_of(toggles, [&](const Ref<Toggle>& other) {
               return other && other.Get() != &toggle && other->IsOn();
           });
}
void ToggleGroup::TurnOffOthers(const Toggle& toggle) const {
    // Goes over a copy: SetIsOn tells listeners, and one that enables or disables a toggle changes
    // the list itself.
    for (const Ref<Toggle>& other : std::vector(toggles))
        if (other && other.Get() != &toggle) other->SetIsOn(false);
}

// ---- one toggle ---------------------------------------------------------------------------------

void Toggle::Fields(engine::FieldVisitor& v) {
    Selectable::Fields(v);
    v("isOn", isOn);
    v("graphic", graphic);
    v("group", group);
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    ShowMark();
    Join();
}
void Toggle::OnDisable() {
    Leave();
    Selectable::OnDisable();
}
// A disabled toggle keeps its group but joins in OnEnable. One that is on when it joins wins over
// the one that was on.
void Toggle::Join() {
    if (!group || !IsActiveAndEnabled()) return;
    group->toggles.push_back(this);
    if (isOn) group->TurnOffOthers(*this);
}
void Toggle::Leave() {
    if (group) std::erase(group->toggles, Ref<Toggle>(this));
}
void Toggle::SetGroup(const Ref<ToggleGroup>& value) {
    if (group == value) return;
    Leave();
    group = value;
    Join();
}

void Toggle::SetIsOn(bool value) {
    if (isOn == value) return;
    const bool isGrouped = group && group->IsActiveAndEnabled() && IsActiveAndEnabled();
    if (isGrouped && !value && !group->MayGoOff(*this)) return;
    // Set before the others are turned off, since each of them asks MayGoOff: with A on and B
    // going on, A may go off because B already counts.
    isOn = value;
    ShowMark();
    if (isGrouped && value) group->TurnOffOthers(*this);
    if (isOn == value) onValueChanged.Raise(value);  // unless a listener of the others has changed it again
}
void Toggle::ShowMark() {
    if (graphic) graphic->renderer.SetColor({1, 1, 1, isOn ? 1.0f : 0.0f});
}

void Toggle::OnPointerClick(const PointerEvent& eventData) {
    if (eventData->button == PointerEventData::InputButton::Left) Press();
}
void Toggle::OnSubmit(const UIEvent&) { Press(); }
void Toggle::Press() {
    if (IsActiveAndEnabled() && IsInteractable()) SetIsOn(!isOn);
}
