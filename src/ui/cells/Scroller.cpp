/*
 * Keeps a position counted in cells and moves it by finger, by leftover speed or by a timed
 * scroll. A drag that ends becomes a run-on, which Update slows until it is slow enough or reaches
 * an end; then it scrolls to a whole cell and rests. Moves go through MoveTo, which tells the
 * carousel and then the scripts. Both may call back in, so state is settled before they are told.
 */
#include "ui/cells/Scroller.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/RectTransformUtility.h"

namespace CellScroll {

void Scroller::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("viewport", viewport);
    v("scrollDirection", scrollDirection);
    v("decelerationRate", decelerationRate);
    v("snapVelocity", snapVelocity);
    v("snapDuration", snapDuration);
}

// ---- its place ------------------------------------------------------------------------------------

float Scroller::Held(float to) const {
    if (!std::isfinite(to)) return position;
    // Five cells hold it within 0 to 4; a looped list lets it run on through negative values and
    // further rounds.
    return loop && totalCount > 0 ? to : std::clamp(to, 0.0f, float(std::max(totalCount - 1, 0)));
}

// The carousel first: a script that is told finds the cells in their places.
void Scroller::MoveTo(float to) {
    position = to;
    viewMoved(to);
    valueChanged(position);  // filling the cells may have moved it on
}
void Scroller::SetPosition(float value) {
    state = State::Rests;
    MoveTo(Held(value));
}

void Scroller::Select(int32_t index) {
    // Wraps on either side: -1 of five cells selects 4.
    selectionChanged(totalCount > 0 ? (index % totalCount + totalCount) % totalCount : -1);
}
void Scroller::JumpTo(int32_t index) {
    state = State::Rests;
    position = Held(float(index));
    Select(base::TruncToInt(position));
    MoveTo(position);  // where a script may have sent it meanwhile
}

void Scroller::SetTotalCount(int32_t count) {
    const int32_t before = std::exchange(totalCount, std::max(count, 0));
    if (totalCount == before) return;
    // A finger two cells past the old end would otherwise make the position leap by two at its
    // next move.
    dragStart -= std::exchange(held, 0.0f);  // that end is gone
    if (totalCount == 0) return JumpTo(0);
    if (!loop) {
        // A running scroll must also have its goal inside the new list, or it would end past the
        // last cell.
        const bool isInside =
            Held(position) == position && (state != State::Scrolls || Held(scrollTo) == scrollTo);
        if (!isInside) JumpTo(totalCount - 1);
        return;
    }
    // An empty list had no rounds to take off, and its length can't be divided by.
    if (before == 0) return;
    // Rounds had the old length: without them, its cell is the same one in the new list.
    const float cell = std::round(state == State::Scrolls ? scrollTo : position);
    // Cell 12 of a list of five is entry 2 after two rounds, so 10 comes off; with eight entries
    // 12 would have become entry 4.
    const float rounds = std::floor(cell / float(before)) * float(before);
    if (cell - rounds >= float(totalCount)) return JumpTo(totalCount - 1);
    if (rounds == 0) return;
    // All places shift together, so a drag or scroll under way goes on without a jump.
    for (float* place : {&position, &dragStart, &lastPosition, &scrollFrom, &scrollTo}) *place -= rounds;
    MoveTo(position);
}

void Scroller::ScrollTo(float to, float seconds) {
    to = Held(to);
    if (loop && totalCount > 0) {
        const auto round = float(totalCount);
        // Picks the copy of the cell nearest to the position: from 4 to 0 among five cells it goes
        // to 5, one step on instead of four back.
        to += std::nearbyint((position - to) / round) * round;  // whole rounds: it rests on a whole cell
    }
    if (!(seconds > 0)) return SetPosition(to);
    scrollFrom = position;
    scrollTo = to;
    scrollSeconds = seconds;
    scrolled = 0;
    state = State::Scrolls;
}

// ---- under the finger -----------------------------------------------------------------------------

// In cells.
std::optional<float> Scroller::Locate(const PointerEvent& eventData) const {
    const engine::RectTransform* view = viewport ? viewport.Get() : Transform().AsRect();
    if (!view || eventData->button != PointerEventData::InputButton::Left) return {};
    const auto at = RectTransformUtility::ScreenPointToLocalPoint(
        *view, eventData->position, RectTransformUtility::CameraOf(Canvas::Above(Owner())));
    const bool isVertical = scrollDirection == Direction::Vertical;
    const float length = isVertical ? view->Rect().height : view->Rect().width;
    if (!at || !(length > 0)) return {};
    // Moving up or to the left counts forward. With five cells in view, half the view's length is
    // 2.5 cells.
    return (isVertical ? at->y : -at->x) / length * cellsInView;
}

void Scroller::OnInitializePotentialDrag(const PointerEvent&) {
    if (state == State::RunsOn) velocity = 0;  // caught; it goes to a whole cell
}
void Scroller::OnBeginDrag(const PointerEvent& eventData) {
    const auto finger = Locate(eventData);
    // Begin stands last, so the finger is taken only when a drag can really start.
    if (!finger || !IsActiveAndEnabled() || !dragFinger.Begin(eventData)) return;
    fingerStart = *finger;
    dragStart = lastPosition = position;
    velocity = held = 0;
    state = State::Drags;
}
void Scroller::OnDrag(const PointerEvent& eventData) {
    if (state != State::Drags || !dragFinger.Is(eventData)) return;
    const auto finger = Locate(eventData);
    if (!finger) return;
    // Measured from the drag's start, so a finger that went past an end must come back as far
    // before the cells move again.
    const float to = dragStart + *finger - fingerStart;
    held = to - Held(to);
    MoveTo(Held(to));
}
void Scroller::OnEndDrag(const PointerEvent& eventData) {
    if (eventData->button != PointerEventData::InputButton::Left || !dragFinger.End(eventData)) return;
    // A script may have ended the drag by setting a position or starting a scroll; that stays in
    // force.
    if (state == State::Drags) state = State::RunsOn;
}

// Hidden in between, it still comes to rest on a whole cell.
void Scroller::OnDisable() {
    velocity = 0;
    dragFinger.Forget();
    if (state == State::Drags) state = State::RunsOn;
}

// ---- by itself ------------------------------------------------------------------------------------

void Scroller::Update() {
    const float seconds = engine::Current().time.unscaledDelta;
    if (state == State::Rests || !(seconds > 0)) return;
    if (state == State::Drags) {
        const float speed = (position - std::exchange(lastPosition, position)) / seconds;
        // Smooths the speed: a frame of 0.02 seconds takes in a fifth of the difference, and a
        // long one no more than all of it.
        velocity += (speed - velocity) * std::min(1.0f, seconds * 10);
    } else if (state == State::Scrolls) {
        scrolled += seconds;
        const float left = 1 - std::min(1.0f, scrolled / scrollSeconds);
        // Set before the scripts are told, so that a scroll they start here isn't stopped.
        if (left <= 0) state = State::Rests;
        // Halfway through the time, an eighth of the way is left.
        MoveTo(left > 0 ? scrollTo + (scrollFrom - scrollTo) * left * left * left : scrollTo);
    } else {
        // The power makes the slowing independent of the frame rate.
        velocity *= std::pow(decelerationRate, seconds);
        const float to = position + velocity * seconds;
        if (std::fabs(velocity) > snapVelocity && Held(to) == to) return MoveTo(to);
        const float whole = std::round(Held(to));
        velocity = 0;
        ScrollTo(whole, snapDuration);
        // Told after the scroll has begun, so a listener can still send it elsewhere.
        Select(base::TruncToInt(whole));
    }
}

}  // namespace CellScroll
