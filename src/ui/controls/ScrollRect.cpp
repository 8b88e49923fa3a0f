/*
 * Moves the content by a drag, the wheel or a given position, and lets it glide or spring back
 * afterwards. Places are compared in the space of the view: Measure gives both spans, and
 * Overshoot the shift that would bring the content back to its end. OnDrag only places the
 * content; LateUpdate derives the speed from how far it got since the last frame, and Glide uses
 * that up once the finger is gone. Put shifts lastPlace along with the content, so that a jump
 * doesn't count as speed. LateUpdate alone raises onValueChanged.
 */
#include "ui/controls/ScrollRect.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/BoxAround.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/layout/ILayoutElement.h"
#include "ui/layout/LayoutMgr.h"

using engine::Vector2;

void ScrollRect::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("content", content);
    v("viewport", viewport);
    v("horizontal", horizontal);
    v("vertical", vertical);
    v("movementType", movementType);
    v("inertia", inertia);
    v("elasticity", elasticity);
    v("decelerationRate", decelerationRate);
    v("scrollSensitivity", scrollSensitivity);
}

void ScrollRect::OnDisable() {
    // Else the drag would still be held, and an old speed take effect, when it is enabled again.
    finger.Forget();
    velocity = {};
}

// ---- where it stands ------------------------------------------------------------------------------

const engine::RectTransform* ScrollRect::View() const {
    return viewport ? viewport.Get() : Transform().AsRect();
}

// A content that is smaller than the view counts as large as it, grown around its pivot.
ScrollRect::Spans ScrollRect::Measure(int axis) const {
    const engine::RectTransform* in = View();
    if (!in || !content) return {};
    auto along = [axis](const engine::Rect& r) { return axis ? Span{r.y, r.height} : Span{r.x, r.width}; };
    const engine::Matrix4x4 place = in->WorldToLocal() * content->LocalToWorld();
    Spans spans{along(in->Rect()), along(BoxAround(content->Rect(), place))};
    // View 0 to 100, content 40 to 100 with its pivot at the top: 40 are missing, so it counts as
    // 0 to 100 and has nothing to scroll.
    if (const float missing = -spans.Hidden(); missing > 0)
        spans.content = {spans.content.min - missing * Along(content->Pivot(), axis), spans.view.size};
    return spans;
}

Vector2 ScrollRect::NormalizedPosition() const {
    float at[2];
    for (const int axis : {0, 1}) {
        const Spans spans = Measure(axis);
        const float before = spans.view.min - spans.content.min;
        // View 0 to 100 and content -50 to 250: 200 are hidden, 50 of them before the view, which
        // gives 0.25. With nothing hidden there is no division, just one end or the other.
        at[axis] = spans.Hidden() > 0 ? before / spans.Hidden() : before > 0 ? 1 : 0;
    }
    return {at[0], at[1]};
}
void ScrollRect::SetNormalizedPosition(Vector2 value) {
    SetAlong(0, value.x);
    SetAlong(1, value.y);
}
void ScrollRect::SetAlong(int axis, float value) {
    LayoutMgr::Layout();  // the content may have been filled just now
    if (!content || !std::isfinite(value)) return;
    const Spans spans = Measure(axis);
    const float by = spans.view.min - value * std::max(0.0f, spans.Hidden()) - spans.content.min;
    if (std::fabs(by) < 0.01f) return;
    const Vector2 now = content->AnchoredPosition();
    // Put, not MoveTo, so this also works along an axis that the user can't move.
    Put(WithAlong(now, axis, Along(now, axis) + by));
    velocity = WithAlong(velocity, axis, 0);
}

float ScrollRect::Overshoot(int axis, float movedBy) const {
    if (movementType == MovementType::Unrestricted || !(axis ? vertical : horizontal)) return 0;
    const Spans spans = Measure(axis);
    // View 0 to 100, content -220 to 80: its top is 20 short, so the answer is 20, upwards.
    const float low = spans.content.min + movedBy, high = low + spans.content.size;
    const float viewHigh = spans.view.min + spans.view.size;
    // The top of a list counts before its bottom, the left before the right.
    const float atLow = spans.view.min - low, atHigh = viewHigh - high;
    if (axis) return atHigh > 0.001f ? atHigh : atLow < -0.001f ? atLow : 0;
    return atLow < -0.001f ? atLow : atHigh > 0.001f ? atHigh : 0;
}
Vector2 ScrollRect::Overshoot(Vector2 movedBy) const {
    return {Overshoot(0, movedBy.x), Overshoot(1, movedBy.y)};
}

void ScrollRect::MoveTo(Vector2 place) {
    const Vector2 now = content->AnchoredPosition();
    content->SetAnchoredPosition({horizontal ? place.x : now.x, vertical ? place.y : now.y});
}

void ScrollRect::Put(Vector2 place) {
    const Vector2 by = place - content->AnchoredPosition();
    content->SetAnchoredPosition(place);
    lastPlace = lastPlace + by;
}

// ---- under the finger -----------------------------------------------------------------------------

std::optional<Vector2> ScrollRect::Locate(const PointerEvent& eventData) const {
    const engine::RectTransform* in = View();
    if (!in || !content) return {};
    // In the view's space, which stays still while the content moves under the finger.
    return RectTransformUtility::ScreenPointToLocalPoint(
        *in, eventData->position, RectTransformUtility::CameraOf(Canvas::Above(Owner())));
}

void ScrollRect::OnInitializePotentialDrag(const PointerEvent& eventData) {
    if (eventData->button == PointerEventData::InputButton::Left && !IsDragging()) velocity = {};
}
void ScrollRect::OnBeginDrag(const PointerEvent& eventData) {
    if (eventData->button != PointerEventData::InputButton::Left || !IsActiveAndEnabled()) return;
    const auto at = Locate(eventData);
    if (!at || !finger.Begin(eventData)) return;
    pointerPlace = *at;
    held = {};
}
void ScrollRect::OnEndDrag(const PointerEvent& eventData) {
    if (eventData->button == PointerEventData::InputButton::Left) finger.End(eventData);
}

// Past an end it follows the finger less and less.
static float RubberDelta(float over, float viewSize) {
    if (!(viewSize > 0)) return 0;
    // Levels off towards the view's size: with a view of 110, 200 past the end show as 55.
    return (1 - 1 / (std::fabs(over) * 0.55f / viewSize + 1)) * viewSize * (over < 0 ? -1.0f : 1.0f);
}
// The way of the finger that has pulled it so far.
static float PulledBy(float delta, float viewSize) {
    // The inverse of RubberDelta: 55 in a view of 110 is half, which gives 200 again. The cap at
    // 0.99 keeps the divisor from reaching 0.
    const float part = std::min(std::fabs(delta) / viewSize, 0.99f);
    return delta != 0 ? std::copysign(part / (1 - part) / 0.55f * viewSize, delta) : 0;
}

// From where the content stands now: it may have been put elsewhere, or have got another end, since the last
// movement.
float ScrollRect::Ahead(int axis) const {
    if (movementType == MovementType::Elastic) {
        // The content shows 55 past the end where the finger went 200, so the missing 145 are
        // added before the next movement is applied.
        const float over = -Overshoot(axis, 0);
        return PulledBy(over, Measure(axis).view.size) - over;
    }
    const float by = Along(held, axis);
    // Counts only while the content still stands at that end; a nudge of 0.1 towards it tells.
    return Overshoot(axis, std::copysign(0.1f, by)) != 0 ? by : 0;
}

void ScrollRect::OnDrag(const PointerEvent& eventData) {
    if (!IsDragging() || !finger.Is(eventData) || eventData->button != PointerEventData::InputButton::Left)
        return;
    const auto at = Locate(eventData);
    if (!at) return;
    // Comes first, as it may change the content that is measured below.
    beforeMoving();
    const Vector2 now = content->AnchoredPosition(), moved = *at - std::exchange(pointerPlace, *at);
    Vector2 place = now + moved + Vector2{Ahead(0), Ahead(1)};
    const Vector2 back = Overshoot(place - now);
    // Kept for Ahead, so a finger that went 30 past a clamped end has to come back 30 before the
    // content moves.
    held = Vector2{} - back;
    place = place + back;
    if (movementType == MovementType::Elastic)
        place = place - Vector2{RubberDelta(back.x, View()->Rect().width),
                                RubberDelta(back.y, View()->Rect().height)};
    MoveTo(place);
}

void ScrollRect::OnScroll(const PointerEvent& eventData) {
    if (!IsActiveAndEnabled() || !content) return;
    Vector2 by{eventData->scrollDelta.x, -eventData->scrollDelta.y};
    if (!horizontal || !vertical) {  // whichever way the wheel turns
        const float most = std::fabs(by.y) > std::fabs(by.x) ? by.y : by.x;
        by = vertical ? Vector2{0, most} : Vector2{most, 0};
    }
    by = by * scrollSensitivity;
    // Elastic content may pass its end here; Glide brings it back.
    if (movementType == MovementType::Clamped) by = by + Overshoot(by);
    MoveTo(content->AnchoredPosition() + by);
}

// ---- by itself ------------------------------------------------------------------------------------

// A spring without swinging: `speed` is what it keeps from step to step.
static float SpringTo(float from, float to, float& speed, float smoothTime, float seconds) {
    const float omega = 2 / std::max(smoothTime, 0.0001f), x = omega * seconds;
    // Close to e to the power of -x: for x = 1 it divides by 2.715.
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float change = from - to, drag = (speed + omega * change) * seconds;
    speed = (speed - omega * drag) * decay;
    const float result = to + (change + drag) * decay;
    if ((to > from) != (result > to)) return result;
    speed = 0;  // it would pass
    return to;
}

void ScrollRect::Glide(float seconds) {
    const Vector2 from = content->AnchoredPosition(), back = Overshoot({});
    Vector2 place = from;
    for (const int axis : {0, 1}) {
        float speed = Along(velocity, axis), at = Along(from, axis);
        const float over = Along(back, axis);
        if (over != 0 && movementType == MovementType::Elastic) {
            at = SpringTo(at, at + over, speed, elasticity, seconds);
            if (std::fabs(speed) < 1) speed = 0;
        } else if (inertia) {
            // A power of the time, so the length of a frame doesn't matter: at 0.135 a speed of
            // 1000 is 367 after half a second and 135 after a whole one.
            speed *= std::pow(decelerationRate, seconds);
            // Otherwise the speed would only shrink, and LateUpdate would go on gliding for a
            // movement too small to see.
            if (std::fabs(speed) < 1) speed = 0;
            at += speed * seconds;
        } else {
            speed = 0;
        }
        velocity = WithAlong(velocity, axis, speed);
        place = WithAlong(place, axis, at);
    }
    if (movementType == MovementType::Clamped) place = place + Overshoot(place - from);
    MoveTo(place);
}

void ScrollRect::LateUpdate() {
    if (!content) return;
    beforeMoving();
    const float seconds = engine::Current().time.unscaledDelta;
    // Overshoot alone is enough, as an end can move without any speed when the content or the view
    // changes size.
    if (!IsDragging() && seconds > 0 && (velocity != Vector2{} || Overshoot({}) != Vector2{})) Glide(seconds);
    const Vector2 place = content->AnchoredPosition();
    if (IsDragging() && inertia && seconds > 0) {
        const Vector2 speed = (place - lastPlace) * (1 / seconds);
        // Taking a share for each frame evens out jerks: 0.02 s takes a fifth of the difference,
        // 0.1 s or more all of it.
        velocity = velocity + (speed - velocity) * std::min(1.0f, seconds * 10);
    }
    const Spans spans[2] = {Measure(0), Measure(1)};
    // Put leaves place and lastPlace equal, so the spans have to reveal that jump, as they do a
    // change of size.
    if (place == lastPlace && std::equal(spans, spans + 2, lastSpans)) return;
    // Stored before raising, so a listener that calls Put shifts the new lastPlace.
    lastPlace = place;
    std::copy(spans, spans + 2, lastSpans);
    onValueChanged.Raise(NormalizedPosition());
}
