// An element that follows the finger above all others, and one on which such an element can be dropped.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"
#include "ui/events/Handlers.h"

class UIDrag final : public engine::Component,
                     public IDragHandler,
                     public IBeginDragHandler,
                     public IEndDragHandler,
                     public IDropHandler {
    TYPED(UIDrag, engine::Component, "UIDrag")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void OnTransformParentChanged() override { cutOffFrame = -1; }  // a pool may have it used elsewhere
    void OnDrag(const PointerEvent& eventData) override;
    void OnBeginDrag(const PointerEvent& eventData) override;
    void OnEndDrag(const PointerEvent& eventData) override;
    void OnDrop(const PointerEvent& eventData) override;

    const ScriptValue& GetDragData() const { return dragData; }
    void SetDragData(const ScriptValue& value) { dragData = value; }  // for who gets it dropped
    void SetIsCanDrag(bool value) { isCanDrag = value; }
    void SetIsCanDrop(bool value) { isCanDrop = value; }
    void Resume();  // back to where it was taken from

    void ListenBeginDragCallback(const Callback& callback) { beginDragCallback += callback; }
    void UnListenBeginDragCallback(const Callback& callback) { beginDragCallback -= callback; }
    void ListenEndDragCallback(const Callback& callback) { endDragCallback += callback; }
    void UnListenEndDragCallback(const Callback& callback) { endDragCallback -= callback; }
    void ListenDropCallback(const DropCallBackAction& callback) { dropCallback += callback; }
    void UnListenDropCallback(const DropCallBackAction& callback) { dropCallback -= callback; }

private:
    bool IsDraggedByOther(const PointerEvent& eventData) const;
    bool IsRefused(const PointerEvent& eventData) const;
    void Hold();

    bool isCanDrag = false, isCanDrop = false;
    ScriptValue dragData;
    Callback beginDragCallback, endDragCallback;
    DropCallBackAction dropCallback;
    // Where it was taken from: in the world, and in what it hung in.
    engine::Vector3 orginalPos, orginalPlace;
    engine::Ref<engine::SceneObject> orginalParent;
    // Cut off: hidden in mid-drag. The finger goes on, but the element, which may show something else by now,
    // doesn't go with it, unless it is back in the same frame and place.
    enum class Drag { None, Held, CutOff } drag = Drag::None;
    int cutOffFrame = -1;
    engine::Ref<engine::SceneObject> cutOffParent;
    PointerEvent finger;                // that began the drag
    std::vector<PointerEvent> refused;  // that began one meanwhile: unheard until they lift
};
