// What elements of a screen do when they are pressed.
#pragma once

#include "engine/Tween.h"
#include "ui/events/Handlers.h"

class UIData;

// Shrinks while it is pressed.
class ButtonClickScale final : public engine::Component,
                               public IPointerDownHandler,
                               public IPointerUpHandler {
    TYPED(ButtonClickScale, engine::Component, "ButtonClickScale")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnDisable() override;
    void OnPointerDown(const PointerEvent& eventData) override;
    void OnPointerUp(const PointerEvent& eventData) override;

private:
    void ScaleTo(float scale);

    float ClickUpScale = 1, ClickDownScale = 0.9f;
    std::shared_ptr<engine::Tween> tween;
};

// Plays the sound that the template's table names.
class ButtonClickSound final : public engine::Component, public IPointerClickHandler {
    TYPED(ButtonClickSound, engine::Component, "ButtonClickSound")

    void Fields(engine::FieldVisitor& v) override;
    void OnPointerClick(const PointerEvent& eventData) override;

private:
    engine::Ref<UIData> dataAttach;
    int32_t pathStrId = 0;
};

// Stands before its siblings while it is pressed and the finger is on it.
class PressActivator final : public engine::Component,
                             public IPointerDownHandler,
                             public IPointerUpHandler,
                             public IPointerEnterHandler,
                             public IPointerExitHandler {
    TYPED(PressActivator, engine::Component, "PressActivator")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void OnDisable() override;
    void OnPointerDown(const PointerEvent& eventData) override;
    void OnPointerUp(const PointerEvent& eventData) override;
    void OnPointerEnter(const PointerEvent& eventData) override;
    void OnPointerExit(const PointerEvent& eventData) override;

private:
    void StandAt(int32_t index);
    void EndPress();

    bool is_click = false;
    int32_t count = 0;       // of the siblings; 0: as many as there are at the start
    int32_t real_index = 0;  // its own place among them
};

// A title's background is seen when the title is.
class DescribeTitle final : public engine::Component {
    TYPED(DescribeTitle, engine::Component, "DescribeTitle")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    engine::Ref<engine::SceneObject> bg;
};
