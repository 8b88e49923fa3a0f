#include "script/Binding.h"
#include "ui/Button.h"
#include "ui/InputField.h"
#include "ui/Slider.h"

void BindButton(script::ClassTree& tree) { tree.Class<Button>().Event<&Button::onClick>("onClick"); }
void BindInputField(script::ClassTree& tree) { tree.Class<InputField>().Var<&InputField::text>("text"); }
void BindSlider(script::ClassTree& tree) { tree.Class<Slider>().Var<&Slider::value>("value"); }
