// Recognises what the fingers do on the screen, but for those that came down on the UI: they are the UI's
// until they leave.
#pragma once

#include <map>
#include <set>

#include "engine/Component.h"
#include "engine/Input.h"
#include "script/CallbackTypes.h"

// One thing that a finger did; a new record for each event.
class Gesture final : public base::Typed {
    TYPED(Gesture, base::Typed, "TouchGestures.Gesture")

    int32_t fingerIndex = 0;
    int32_t touchCount = 0;                   // fingers on the screen; the current gesture's follows them
    engine::Vector2 startPosition, position;  // pixels from the lower left corner
    engine::Vector2 swipeVector;              // since the last event; at a swipe's end since its start
    float deltaPinch = 0;                     // by how much two fingers went apart
    float actionTime = 0;                     // seconds since the finger came down
};

class Gestures final : public engine::Component {
    TYPED(Gestures, engine::Component, "TouchGestures.Gestures")

    using TouchHandler = base::Delegate<void(const Gesture&)>;

    static void CheckInstance();  // makes the one that watches, which survives changes of the scene

    static inline base::Event<TouchHandler> On_TouchStart, On_TouchDown, On_TouchUp, On_TouchCancel;
    static inline base::Event<SwipeBeganHandler> On_SwipeStart;
    static inline base::Event<SwipeMovedHandler> On_Swipe;
    static inline base::Event<SwipeEndedHandler> On_SwipeEnd;  // also when the touch is cancelled
    static inline base::Event<PinchChangedHandler> On_Pinch;   // while exactly two fingers are down
    static inline base::Event<TapHandler> On_SimpleTap;        // short, and without a swipe

    static const std::shared_ptr<Gesture>& Current() { return current; }  // the latest; null before any

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct Finger {
        engine::Vector2 start, last;
        float startTime = 0;
        bool isSwiping = false, isSeen = false;
    };

    bool IsOfUI(const engine::Touch& touch);
    void Follow(const engine::Touch& touch);
    void Move(int32_t id, Finger& finger, engine::Vector2 to);
    void Lift(int32_t id, engine::Vector2 at, bool isCancelled);
    void Pinch();
    std::shared_ptr<Gesture> Record(int32_t id, const Finger& finger) const;

    static inline std::shared_ptr<Gesture> current;
    std::map<int32_t, Finger> fingers;
    std::set<int32_t> fingersOfUI;
    float pinchDistance = 0;  // 0 while there aren't two fingers
};
