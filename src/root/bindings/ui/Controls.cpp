#include "script/Binding.h"
#include "ui/controls/Button.h"
#include "ui/controls/InputField.h"
#include "ui/controls/Slider.h"

void BindSelectable(script::ClassTree& tree) {
    tree.Class<Selectable>()
        .Property<&Selectable::Interactable, &Selectable::SetInteractable>("interactable")
        .Fn<&Selectable::Select>("Select");
}
void BindButton(script::ClassTree& tree) { tree.Class<Button>().Event<&Button::onClick>("onClick"); }
void BindInputField(script::ClassTree& tree) { tree.Class<InputField>().Var<&InputField::text>("text"); }
void BindSlider(script::ClassTree& tree) { tree.Class<Slider>().Var<&Slider::value>("value"); }
