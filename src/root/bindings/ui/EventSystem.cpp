/*
 * Puts the classes behind UI input into the script class tree: input sources and modules,
 * raycasters, triggers and event data. Each function opens the builder for its class on the tree
 * it is given and chains members onto it, so nothing is kept here between calls. Several classes
 * are registered bare, which names the type without adding members.
 */
#include "ui/events/EventSystem.h"

#include "script/Binding.h"
#include "ui/events/BaseInputModule.h"
#include "ui/events/EventTrigger.h"
#include "ui/events/GraphicRaycaster.h"
#include "ui/events/StandaloneInputModule.h"

void BindBaseInput(script::ClassTree& tree) {
    tree.Class<BaseInput>()
        .Get<&BaseInput::TouchSupported>("touchSupported")
        .Get<&BaseInput::TouchCount>("touchCount");
}
void BindBaseInputModule(script::ClassTree& tree) {
    tree.Class<BaseInputModule>().Var<&BaseInputModule::inputOverride>("inputOverride");
}
void BindEventSystem(script::ClassTree& tree) { tree.Class<EventSystem>(); }
void BindStandaloneInputModule(script::ClassTree& tree) { tree.Class<StandaloneInputModule>(); }
void BindBaseRaycaster(script::ClassTree& tree) { tree.Class<BaseRaycaster>(); }
void BindGraphicRaycaster(script::ClassTree& tree) { tree.Class<GraphicRaycaster>(); }
void BindEventTrigger(script::ClassTree& tree) { tree.Class<EventTrigger>(); }
void BindBaseEventData(script::ClassTree& tree) { tree.Class<BaseEventData>(); }
void BindPointerEventData(script::ClassTree& tree) {
    using E = PointerEventData;
    // Get is given no setter here, so scripts are offered the pointer state for reading. The
    // quoted names are the script side of the contract and must stay when a field is renamed.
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
