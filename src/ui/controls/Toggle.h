// A switch; of those in one group only one is on.
#pragma once

#include "script/CallbackTypes.h"
#include "ui/controls/ControlEvent.h"
#include "ui/controls/Selectable.h"

class Graphic;
class Toggle;

class ToggleGroup final : public engine::Component {
    TYPED(ToggleGroup, engine::Component, "Engine.UI.ToggleGroup")

    void Fields(engine::FieldVisitor& v) override;

    bool AnyTogglesOn() const;

    bool allowSwitchOff = false;  // all of them may be off

private:
    friend class Toggle;
    bool MayGoOff(const Toggle& toggle) const;
    void TurnOffOthers(const Toggle& toggle) const;

    std::vector<engine::Ref<Toggle>> toggles;  // the enabled ones
};

class Toggle : public Selectable, public IPointerClickHandler, public ISubmitHandler {
    TYPED(Toggle, Selectable, "Engine.UI.Toggle")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerClick(const PointerEvent& eventData) override;
    void OnSubmit(const UIEvent& eventData) override;

    bool IsOn() const { return isOn; }
    void SetIsOn(bool value);  // refused when it is the last one on of a group that needs one
    const engine::Ref<ToggleGroup>& Group() const { return group; }
    void SetGroup(const engine::Ref<ToggleGroup>& value);

    ControlEvent<EventAction_bool> onValueChanged;

private:
    void Press();
    void Join();
    void Leave();
    void ShowMark();

    bool isOn = false;
    engine::Ref<Graphic> graphic;  // its mark, seen while it is on
    engine::Ref<ToggleGroup> group;
};
