/*
 * Binds the pointer event listener and the drag control. Scripts can call the listener's On
 * handlers directly, or add callbacks to its events through the Add functions.
 */
#include "root/bindings/ui/PointerHandler.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/UIDrag.h"

using Listener = Kestrel::EventTriggerListener;

// The event is a pointer to a member of the listener, so one template makes an adding function for
// each event. A new event needs only another Fn line with its member pointer.
template <auto event>
static void Add(Listener& listener, const PointerEventDelegate& call) {
    listener.*event += call;
}

void BindEventTriggerListener(script::ClassTree& tree) {
    tree.Class<Listener>()
        .Fn<&Listener::OnBeginDrag>("OnBeginDrag")
        .Fn<&Listener::OnDrag>("OnDrag")
        .Fn<&Listener::OnEndDrag>("OnEndDrag")
        .Fn<&Listener::OnPointerDown>("OnPointerDown")
        .Fn<&Listener::OnPointerUp>("OnPointerUp")
        .Fn<&Listener::OnSelect>("OnSelect")
        .Fn<&Add<&Listener::PointerUpEvent>>("AddPointerUpListener")
        .Fn<&Add<&Listener::PointerExitEvent>>("AddPointerExitListener")
        .Fn<&Add<&Listener::PointerEnterEvent>>("AddPointerEnterListener")
        .Fn<&Add<&Listener::PointerDownEvent>>("AddPointerDownListener")
        .Fn<&Add<&Listener::PointerClickEvent>>("AddPointerClickListener")
        .Fn<&Add<&Listener::EndDragEvent>>("AddEndDragListener")
        .Fn<&Add<&Listener::DragEvent>>("AddDragListener")
        .Fn<&Add<&Listener::BeginDragEvent>>("AddBeginDragListener");
}

void BindUIDrag(script::ClassTree& tree) {
    // OnDrag goes through Handle, so an empty event throws MissingObject before UIDrag is called.
    // The begin and end handlers are bound directly.
    tree.Class<UIDrag>()
        .Fn<&UIDrag::ListenDropCallback>("ListenDropCallback")
        .Fn<&UIDrag::OnBeginDrag>("OnBeginDrag")
        .Fn<&Handle<&UIDrag::OnDrag>>("OnDrag")
        .Fn<&UIDrag::OnEndDrag>("OnEndDrag")
        .Fn<&UIDrag::Resume>("Resume");
}
