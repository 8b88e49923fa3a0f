// Where the UI takes its touches from, and what makes events of them.
#pragma once

#include "engine/Input.h"
#include "ui/events/EventData.h"

class BaseInput : public engine::Component {
    TYPED(BaseInput, engine::Component, "Engine.EventSystems.BaseInput")

    virtual bool TouchSupported() const;
    virtual int32_t TouchCount() const;
    virtual engine::Touch GetTouch(int32_t index) const;
};

class BaseInputModule : public engine::Component {
    TYPED(BaseInputModule, engine::Component, "Engine.EventSystems.BaseInputModule")

    BaseInput& Input();  // the override, else the engine's touches

    virtual void Process() {}  // once a frame, by the event system beside it
    virtual bool IsPointerOverSceneObject(int32_t /*pointerId*/) const { return false; }

    // What is pressed there isn't what it was any more: it gets no click, and what is dragged there no longer
    // counts as pressed. The rest is told as usual.
    virtual void DropClicks(const engine::SceneObject& /*tree*/) {}

    // Whether any of the UI lies there, whatever the fingers do.
    bool IsRaycastHitAny(engine::Vector2 position);

    engine::Ref<BaseInput> inputOverride;

private:
    engine::Ref<BaseInput> defaultInput;
    PointerEvent eventData;  // both kept for the next question
    std::vector<RaycastResult> raycastResults;
};
