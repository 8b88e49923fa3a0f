/*
 * Keeps a value within a range and places a fill and a handle by it. Setters and drags alike go
 * through SetValue, which limits the value, shows it and raises the event only on a difference. A
 * press notes where the handle was caught, and Follow then turns the finger's place into a part of
 * the bar and so into a value.
 */
#include "ui/controls/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/FieldVisitor.h"
#include "ui/canvas/RectTransformUtility.h"

using engine::RectTransform;

void Slider::Fields(engine::FieldVisitor& v) {
    Selectable::Fields(v);
    v("value", value);
    v("minValue", minValue);
    v("maxValue", maxValue);
    v("wholeNumbers", wholeNumbers);
    v("fillRect", fillRect);
    v("handleRect", handleRect);
}
void Slider::OnEnable() {
    Selectable::OnEnable();
    // The loaded value may lie outside the loaded range; this sets it right without an event.
    value = Allowed(value);
    Show();
}

// ---- the value ----------------------------------------------------------------------------------

float Slider::Allowed(float wanted) const {
    if (wholeNumbers) wanted = std::nearbyint(wanted);
    // Not a number fails the comparison and gives minValue, as does a maxValue below minValue.
    return wanted >= minValue ? std::max(minValue, std::min(wanted, maxValue)) : minValue;
}
void Slider::SetValue(float to) {
    to = Allowed(to);
    if (value == to) return;
    value = to;
    Show();
    onValueChanged.Raise(to);
}
void Slider::SetMinValue(float to) {
    minValue = to;
    SetValue(value);
    Show();
}
void Slider::SetMaxValue(float to) {
    maxValue = to;
    SetValue(value);
    // SetValue draws only a changed value: 5 of 10 stays 5 when maxValue becomes 20, but moves
    // from a half to a quarter.
    Show();
}
void Slider::SetWholeNumbers(bool to) {
    wholeNumbers = to;
    SetValue(value);
}
float Slider::NormalizedValue() const {
    return maxValue > minValue ? (value - minValue) / (maxValue - minValue) : 0;
}

void Slider::Show() {
    const float part = NormalizedValue();
    if (fillRect) fillRect->SetAnchorMax({part, fillRect->AnchorMax().y});
    if (!handleRect) return;
    handleRect->SetAnchorMin({part, handleRect->AnchorMin().y});
    handleRect->SetAnchorMax({part, handleRect->AnchorMax().y});
}

// ---- the finger ---------------------------------------------------------------------------------

bool Slider::MayDrag(const PointerEventData& eventData) const {
    return IsActiveAndEnabled() && IsInteractable() &&
           eventData.button == PointerEventData::InputButton::Left;
}
void Slider::OnPointerDown(const PointerEvent& eventData) {
    if (!MayDrag(*eventData)) return;
    Selectable::OnPointerDown(eventData);
    const PixelRay ray(eventData->position, eventData->PressEventCamera());
    // Caught off its pivot, the handle keeps that distance and doesn't jump; pressed elsewhere on
    // the bar, it comes to the finger.
    grip = handleRect && ray.Hits(*handleRect) ? ray.On(*handleRect)->x : 0;
    Follow(*eventData);
}
void Slider::OnInitializePotentialDrag(const PointerEvent& eventData) { eventData->useDragThreshold = false; }
void Slider::OnDrag(const PointerEvent& eventData) {
    if (MayDrag(*eventData)) Follow(*eventData);
}

void Slider::Follow(const PointerEventData& eventData) {
    const auto& moved = handleRect ? handleRect : fillRect;
    const engine::Transform* outer = moved ? moved->Parent() : nullptr;
    const RectTransform* bar = outer ? outer->AsRect() : nullptr;
    if (!bar || bar->Rect().width <= 0) return;
    const auto at = PixelRay(eventData.position, eventData.PressEventCamera()).On(*bar);
    if (!at) return;
    // Bar from -100, 200 wide, finger at 53, grip 3: 150 of 200 is 0.75, or 7.5 in a range of 0 to
    // 10.
    const float part = std::clamp((at->x - grip - bar->Rect().x) / bar->Rect().width, 0.0f, 1.0f);
    SetValue(minValue + (maxValue - minValue) * part);
}
