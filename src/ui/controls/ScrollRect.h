// Moves a content that is larger than its view: under the finger, and on by itself after it.
#pragma once

#include "engine/Transform.h"
#include "script/CallbackTypes.h"
#include "ui/controls/ControlEvent.h"
#include "ui/events/DragFinger.h"
#include "ui/events/Handlers.h"

class ScrollRect final : public engine::Component,
                         public IInitializePotentialDragHandler,
                         public IBeginDragHandler,
                         public IDragHandler,
                         public IEndDragHandler,
                         public IScrollHandler {
    TYPED(ScrollRect, engine::Component, "Engine.UI.ScrollRect")

    enum class MovementType : int32_t { Unrestricted, Elastic, Clamped };

    void Fields(engine::FieldVisitor& v) override;
    void LateUpdate() override;
    void OnDisable() override;

    void OnInitializePotentialDrag(const PointerEvent& eventData) override;
    void OnBeginDrag(const PointerEvent& eventData) override;
    void OnDrag(const PointerEvent& eventData) override;
    void OnEndDrag(const PointerEvent& eventData) override;
    void OnScroll(const PointerEvent& eventData) override;

    // From 0 to 1, from the left and from the bottom; outside of that while it is pulled past an end.
    engine::Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(engine::Vector2 value);
    float HorizontalNormalizedPosition() const { return NormalizedPosition().x; }
    void SetHorizontalNormalizedPosition(float value) { SetAlong(0, value); }
    float VerticalNormalizedPosition() const { return NormalizedPosition().y; }
    void SetVerticalNormalizedPosition(float value) { SetAlong(1, value); }

    const engine::RectTransform* View() const;  // the viewport, else its own rectangle
    bool IsDragging() const { return finger.IsDown(); }
    void StopMovement() { velocity = {}; }
    void Put(engine::Vector2 place);  // the content, there; that isn't a speed at which it glides on

    engine::Ref<engine::RectTransform> content, viewport;
    bool horizontal = true, vertical = true;  // it can be moved so
    MovementType movementType = MovementType::Elastic;
    bool inertia = true;
    float elasticity = 0.1f;          // seconds to come back from beyond an end
    float decelerationRate = 0.135f;  // what is left of the speed after a second
    float scrollSensitivity = 1;
    engine::Vector2 velocity;  // units a second

    ControlEvent<EventAction_Vec2> onValueChanged;  // told the normalised position
    base::Delegate<void()> beforeMoving;            // what fills the content follows the size of the view

private:
    struct Span {
        float min, size;
        bool operator==(const Span&) const = default;
    };
    struct Spans {  // as the view sees them
        Span view, content;
        bool operator==(const Spans&) const = default;
        float Hidden() const { return content.size - view.size; }
    };
    Spans Measure(int axis) const;
    void SetAlong(int axis, float value);
    float Overshoot(int axis, float movedBy) const;  // what brings it back inside
    engine::Vector2 Overshoot(engine::Vector2 movedBy) const;
    float Ahead(int axis) const;  // the finger, of the content that an end holds
    void MoveTo(engine::Vector2 place);
    void Glide(float seconds);
    std::optional<engine::Vector2> Locate(const PointerEvent& eventData) const;

    DragFinger finger;  // what is under it may be gone before the drag ends
    engine::Vector2 pointerPlace;
    engine::Vector2 held;  // how far past an end the finger wanted it
    engine::Vector2 lastPlace;
    Spans lastSpans[2]{};
};
