// A bar whose handle the finger moves from its left end to its right one.
#pragma once

#include "engine/Transform.h"
#include "script/CallbackTypes.h"
#include "ui/controls/ControlEvent.h"
#include "ui/controls/Selectable.h"

class Slider final : public Selectable, public IInitializePotentialDragHandler, public IDragHandler {
    TYPED(Slider, Selectable, "Engine.UI.Slider")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnPointerDown(const PointerEvent& eventData) override;
    void OnInitializePotentialDrag(const PointerEvent& eventData) override;
    void OnDrag(const PointerEvent& eventData) override;

    float Value() const { return value; }
    void SetValue(float to);  // kept within the range
    float MinValue() const { return minValue; }
    void SetMinValue(float to);
    float MaxValue() const { return maxValue; }
    void SetMaxValue(float to);
    bool WholeNumbers() const { return wholeNumbers; }
    void SetWholeNumbers(bool to);
    float NormalizedValue() const;  // from 0 to 1

    ControlEvent<EventAction_float> onValueChanged;

private:
    float Allowed(float wanted) const;
    bool MayDrag(const PointerEventData& eventData) const;
    void Follow(const PointerEventData& eventData);
    void Show();

    float value = 0, minValue = 0, maxValue = 1;
    bool wholeNumbers = false;
    engine::Ref<engine::RectTransform> fillRect, handleRect;  // each moves within what it hangs in
    float grip = 0;                                           // where on the handle the finger came down
};
