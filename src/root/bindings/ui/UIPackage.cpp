/*
 * Binds a small set of UI classes from the headers directly under ui/: text, input field, canvas,
 * event system and pointer events. Text and canvas settings are plain fields here and are bound
 * with Var, without getter and setter pairs.
 */
#include "root/bindings/Bindings.h"
#include "script/Binding.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/InputField.h"
#include "ui/PointerEventData.h"
#include "ui/Text.h"

void BindText(script::ClassTree& tree) { tree.Class<Text>().Var<&Text::text>("text"); }
void BindInputField(script::ClassTree& tree) { tree.Class<InputField>().Var<&InputField::text>("text"); }
void BindCanvas(script::ClassTree& tree) {
    tree.Class<Canvas>()
        .Var<&Canvas::worldCamera>("worldCamera")
        .Var<&Canvas::overrideSorting>("overrideSorting")
        .Var<&Canvas::sortingOrder>("sortingOrder");
}
void BindEventSystem(script::ClassTree& tree) { tree.Class<EventSystem>(); }
void BindPointerEventData(script::ClassTree& tree) {
    using E = PointerEventData;
    // Pointer state is bound through Get without setters. Scripts look these members up by the
    // quoted names, so a renamed field must keep its string.
    tree.Class<E>()
        .Get<&E::pointerId>("pointerId")
        .Get<&E::position>("position")
        .Get<&E::pressPosition>("pressPosition")
        .Get<&E::delta>("delta")
        .Get<&E::pointerPress>("pointerPress")
        .Get<&E::pointerDrag>("pointerDrag")
        .Get<&E::pointerEnter>("pointerEnter")
        .Get<&E::clickCount>("clickCount")
        .Get<&E::dragging>("dragging");
}
