// Base of the controls that can be pressed. It shows no states by itself: that is left to components beside
// it.
#pragma once

#include "engine/Component.h"
#include "ui/events/Handlers.h"

class Graphic;

class Selectable : public engine::Component,
                   public IPointerDownHandler,
                   public IPointerUpHandler,
                   public IPointerEnterHandler,
                   public IPointerExitHandler,
                   public ISelectHandler,
                   public IDeselectHandler {
    TYPED(Selectable, engine::Component, "Engine.UI.Selectable")

    enum class SelectionState : int32_t { Normal, Highlighted, Pressed, Selected, Disabled };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTransformParentChanged() override { OnCanvasGroupChanged(); }  // others hold there
    void OnCanvasGroupChanged() override;

    bool Interactable() const { return interactable; }
    void SetInteractable(bool value);
    bool IsInteractable() const {
        return interactable && groupsAllowInteraction;
    }  // also by the groups above
    void HandleCanvasGroup();
    engine::Ref<Graphic> TargetGraphic() const;  // what shows it: by default the one beside it
    void Select();  // makes it the one that the keyboard speaks to, if it can be used

    void OnPointerDown(const PointerEvent& eventData) override;
    void OnPointerUp(const PointerEvent& eventData) override;
    void OnPointerEnter(const PointerEvent& eventData) override;
    void OnPointerExit(const PointerEvent& eventData) override;
    void OnSelect(const UIEvent& eventData) override;
    void OnDeselect(const UIEvent& eventData) override;

    int32_t registerFlag = 0;  // a bit for each set in which it waits

protected:
    SelectionState CurrentSelectionState() const;
    virtual void DoStateTransition(SelectionState /*state*/, bool /*instant*/) {}
    virtual bool IsInUse() const { return false; }  // keeps the selection while groups above forbid it

private:
    void Transit(bool instant = false);
    void TransitUnselected();

    engine::Ref<Graphic> targetGraphic;
    bool interactable = true, groupsAllowInteraction = true;
    bool isPressed = false, isPointerInside = false, isSelected = false;
};
