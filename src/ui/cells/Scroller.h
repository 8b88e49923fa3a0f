// Turns fingers into a position among cells: it follows them, runs on, and comes to rest on a whole cell.
#pragma once

#include "engine/Transform.h"
#include "script/CallbackTypes.h"
#include "ui/events/DragFinger.h"
#include "ui/events/Handlers.h"

namespace CellScroll {

class Scroller final : public engine::Component,
                       public IInitializePotentialDragHandler,
                       public IBeginDragHandler,
                       public IDragHandler,
                       public IEndDragHandler {
    TYPED(Scroller, engine::Component, "CellScroll.Scroller")

    enum class Direction : int32_t { Vertical, Horizontal };

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;
    void OnDisable() override;

    void OnInitializePotentialDrag(const PointerEvent& eventData) override;
    void OnBeginDrag(const PointerEvent& eventData) override;
    void OnDrag(const PointerEvent& eventData) override;
    void OnEndDrag(const PointerEvent& eventData) override;

    float Position() const { return position; }  // counts cells
    void SetPosition(float value);
    void JumpTo(int32_t index);              // selects it, too
    void ScrollTo(float to, float seconds);  // slower and slower; no time: at once
    void OnValueChanged(const Callback_float& callback) { valueChanged = callback; }  // replaces the last one

    void SetTotalCount(int32_t count);  // where that ends before the position, the last cell is selected

    // Of the carousel that it moves.
    Callback_float viewMoved;
    Callback_int selectionChanged;  // -1: the list is empty
    float cellsInView = 1;
    bool loop = false;  // the last cell is followed by the first

private:
    enum class State { Rests, Drags, RunsOn, Scrolls };

    void MoveTo(float to);
    float Held(float to) const;  // inside the list
    void Select(int32_t index);
    std::optional<float> Locate(const PointerEvent& eventData) const;

    engine::Ref<engine::RectTransform> viewport;
    Direction scrollDirection = Direction::Horizontal;
    float decelerationRate = 0.03f;  // what is left of the speed after a second
    float snapVelocity = 0.5f;       // cells a second, below which it goes to a whole one
    float snapDuration = 0.3f;

    Callback_float valueChanged;
    int32_t totalCount = 0;
    float position = 0, velocity = 0;
    State state = State::Rests;
    DragFinger dragFinger;
    float dragStart = 0, fingerStart = 0, lastPosition = 0;
    float held = 0;  // how far past an end the finger wanted it
    float scrollFrom = 0, scrollTo = 0, scrollSeconds = 0, scrolled = 0;
};

}  // namespace CellScroll
