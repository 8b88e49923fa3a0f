/*
 * Turns the engine's touches into touch, swipe, tap and pinch events. Each frame Update passes
 * over the fingers that came down on the UI and hands the others to Follow, which starts, moves or
 * lifts them; then it cancels those that vanished and measures the pinch. The state of a finger
 * lives in the map from its start to Lift, and each event carries a Record that also becomes the
 * current gesture.
 */
#include "ui/events/Gestures.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "ui/events/BaseInputModule.h"
#include "ui/events/EventSystem.h"

constexpr float SwipeDistance = 10;  // pixels; a finger that stays within them rests
constexpr float TapSeconds = 0.5f;

static float Length(engine::Vector2 v) { return std::hypot(v.x, v.y); }

static engine::Ref<Gestures> instance;

void Gestures::CheckInstance() {
    if (!instance) instance = engine::SceneObject::Create("Gestures")->AddComponent<Gestures>();
}

void Gestures::Awake() { engine::Current().KeepOnSceneLoad(&Owner()); }
void Gestures::OnDestroy() { current = nullptr; }

// A listener's exception ends neither the others' fingers nor this one's state.
template <class Event, class Record>
static void Tell(const Event& event, const Record& record) {
    engine::Guarded([&] { event.Raise(record); });
}

void Gestures::Update() {
    for (auto& [id, finger] : fingers) finger.isSeen = false;
    const auto touches = engine::Current().input->touches;  // listeners may feed new ones
    std::erase_if(fingersOfUI, [&](int32_t id) {
        return std::ranges::find(touches, id, &engine::Touch::fingerId) == touches.end();
    });
    for (const engine::Touch& touch : touches)
        if (!IsOfUI(touch)) Follow(touch);
    // Collected first, because Lift takes the finger out of the map that this loop walks.
    std::vector<int32_t> lost;  // without an end
    for (const auto& [id, finger] : fingers)
        if (!finger.isSeen) lost.push_back(id);
    for (int32_t id : lost) Lift(id, fingers[id].last, true);
    Pinch();
    // Records count the fingers at their own moment; this brings the latest one up to date, down
    // to 0 once all have left.
    if (current) current->touchCount = int32_t(fingers.size());
}

std::shared_ptr<Gesture> Gestures::Record(int32_t id, const Finger& finger) const {
    current = std::make_shared<Gesture>();
    current->fingerIndex = id;
    current->touchCount = int32_t(fingers.size());
    current->startPosition = finger.start;
    current->position = finger.last;
    current->actionTime = engine::Current().time.Realtime() - finger.startTime;
    return current;
}

// Asked only when the finger comes down: the screen may have closed when it lifts.
bool Gestures::IsOfUI(const engine::Touch& touch) {
    if (touch.phase != engine::TouchPhase::Began) return fingersOfUI.contains(touch.fingerId);
    // An id may be used again: what its last touch came down on no longer counts.
    fingersOfUI.erase(touch.fingerId);
    const auto module = EventSystem::InputModule();
    if (!module || !module->IsRaycastHitAny(touch.position)) return false;
    fingersOfUI.insert(touch.fingerId);
    return true;
}

void Gestures::Follow(const engine::Touch& touch) {
    using engine::TouchPhase;
    const int32_t id = touch.fingerId;
    const bool isKnown = fingers.contains(id);
    if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) {
        if (isKnown) Lift(id, touch.position, touch.phase == TouchPhase::Canceled);
        return;
    }
    // The end of the last touch was missed, so it is cancelled before the new one starts under the
    // same id.
    if (isKnown && touch.phase == TouchPhase::Began) Lift(id, fingers[id].last, true);
    Finger& finger = fingers[id];
    finger.isSeen = true;
    // An unknown finger gets past this whatever its phase, and starts where it is first seen.
    if (isKnown && touch.phase != TouchPhase::Began) return Move(id, finger, touch.position);
    finger = {touch.position, touch.position, engine::Current().time.Realtime(), false, true};
    Tell(On_TouchStart, *Record(id, finger));
}

void Gestures::Move(int32_t id, Finger& finger, engine::Vector2 to) {
    const engine::Vector2 by = to - finger.last;
    finger.last = to;
    // Told in each frame the finger is followed here, even when it rests.
    Tell(On_TouchDown, *Record(id, finger));
    // Measured from the start, so slow fingers get there too: at 4 pixels a frame the distances
    // are 4, 8 and 12, and the third begins the swipe. On_Swipe follows in that same frame with
    // the last step, 4, not 12.
    const bool begins = !finger.isSwiping && Length(to - finger.start) > SwipeDistance;
    if (begins) {
        finger.isSwiping = true;
        Tell(On_SwipeStart, Record(id, finger));
    }
    if (!finger.isSwiping || by == engine::Vector2()) return;
    auto gesture = Record(id, finger);
    gesture->swipeVector = by;
    // Renews the finger's stamp with each step, before listeners hear of it.
    EventSystem::UseRaycastStopOptimizeInSwipe(id);
    Tell(On_Swipe, gesture);
}

void Gestures::Lift(int32_t id, engine::Vector2 at, bool isCancelled) {
    // Taken out before anybody is told, so touchCount no longer includes it.
    Finger finger = fingers.extract(id).mapped();
    finger.last = at;
    const auto gesture = Record(id, finger);
    Tell(isCancelled ? On_TouchCancel : On_TouchUp, *gesture);
    if (finger.isSwiping) {
        // Before On_SwipeEnd, so that its listeners find the finger's slot already free.
        EventSystem::UnUseRaycastStopOptimizeInSwipe(id);
        gesture->swipeVector = at - finger.start;
        Tell(On_SwipeEnd, gesture);
    } else if (!isCancelled && gesture->actionTime <= TapSeconds &&
               Length(at - finger.start) <= SwipeDistance) {
        Tell(On_SimpleTap, gesture);
    }
}

void Gestures::Pinch() {
    if (fingers.size() != 2) {
        // Forgotten, so that the next two fingers start from their own distance.
        pinchDistance = 0;
        return;
    }
    const auto& [id, first] = *fingers.begin();
    const float before = pinchDistance;
    pinchDistance = Length(fingers.rbegin()->second.last - first.last);
    // The first frame with two fingers just sets the distance. Going from 100 to 120 then gives a
    // deltaPinch of 20, and an unchanged distance gives no event.
    if (before == 0 || before == pinchDistance) return;
    auto gesture = Record(id, first);
    gesture->deltaPinch = pinchDistance - before;
    Tell(On_Pinch, gesture);
}
