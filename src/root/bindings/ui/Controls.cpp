#include "script/Binding.h"
#include "ui/controls/Button.h"
#include "ui/controls/Dropdown.h"
#include "ui/controls/InputField.h"
#include "ui/controls/Slider.h"
#include "ui/controls/Toggle.h"
#include "widgets/controls/ControlExtensions.h"

void BindSelectable(script::ClassTree& tree) {
    tree.Class<Selectable>()
        .Property<&Selectable::Interactable, &Selectable::SetInteractable>("interactable")
        .Fn<&Selectable::Select>("Select");
}
void BindButton(script::ClassTree& tree) {
    tree.Class<Button>()
        .Event<&Button::onClick>("onClick")
        .Fn<&ButtonExtensions::AddClickListener>("AddClickListener")
        .Fn<&ButtonExtensions::SetClickListener>("SetClickListener");
}
void BindInputField(script::ClassTree& tree) {
    using F = InputField;
    tree.Class<F>()
        .Property<&F::GetText, &F::SetText>("text")
        .Property<&F::CharacterLimit, &F::SetCharacterLimit>("characterLimit")
        .Get<&F::IsFocused>("isFocused")
        .Event<&F::onValueChanged>("onValueChanged")
        .Event<&F::onEndEdit>("onEndEdit")
        .Fn<&InputFieldExtensions::AddEndEditListener>("AddEndEditListener");
}
void BindSlider(script::ClassTree& tree) {
    using S = Slider;
    tree.Class<S>()
        .Property<&S::Value, &S::SetValue>("value")
        .Property<&S::MinValue, &S::SetMinValue>("minValue")
        .Property<&S::MaxValue, &S::SetMaxValue>("maxValue")
        .Property<&S::WholeNumbers, &S::SetWholeNumbers>("wholeNumbers")
        .Event<&S::onValueChanged>("onValueChanged")
        .Fn<&SliderExtensions::AddValueChangedListener>("AddValueChangedListener")
        .Fn<&SliderExtensions::DoValueLiner>("DoValueLiner");
}
void BindToggle(script::ClassTree& tree) {
    using T = Toggle;
    tree.Class<T>()
        .Property<&T::IsOn, &T::SetIsOn>("isOn")
        .Property<&T::Group, &T::SetGroup>("group")
        .Event<&T::onValueChanged>("onValueChanged")
        .Fn<&ToggleExtensions::AddValueChangedListener>("AddValueChangedListener")
        .Fn<&ToggleExtensions::AddClickListener>("AddClickListener");
}
void BindToggleGroup(script::ClassTree& tree) {
    tree.Class<ToggleGroup>().Var<&ToggleGroup::allowSwitchOff>("allowSwitchOff");
}
void BindDropdown(script::ClassTree& tree) {
    using D = Dropdown;
    tree.Class<D>()
        .Property<&D::Value, &D::SetValue>("value")
        .Fn<&D::AddOptions>("AddOptions")
        .Fn<&D::ClearOptions>("ClearOptions")
        .Fn<&D::Show>("Show")
        .Fn<&D::Hide>("Hide")
        .Event<&D::onValueChanged>("onValueChanged");
}
