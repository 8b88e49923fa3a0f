/*
 * Offers gesture input to scripts. Gestures carries the current gesture and the swipe and pinch
 * events, while Gesture carries the readings themselves, bound through Get without setters.
 */
#include "ui/events/Gestures.h"

#include "script/Binding.h"

void BindGestures(script::ClassTree& tree) {
    // Event entries bind a member of Gestures, whereas Callback entries take a handler type and no
    // member. A new handler type therefore needs its own Callback line besides the event that uses
    // it.
    tree.Class<Gestures>()
        .Get<&Gestures::Current>("current")
        .Event<&Gestures::On_SwipeStart>("On_SwipeStart")
        .Event<&Gestures::On_Swipe>("On_Swipe")
        .Event<&Gestures::On_SwipeEnd>("On_SwipeEnd")
        .Event<&Gestures::On_Pinch>("On_Pinch")
        .Callback<SwipeBeganHandler>("SwipeBeganHandler")
        .Callback<SwipeMovedHandler>("SwipeMovedHandler")
        .Callback<SwipeEndedHandler>("SwipeEndedHandler")
        .Callback<PinchChangedHandler>("PinchChangedHandler")
        .Callback<TapHandler>("TapHandler");
}

void BindGesture(script::ClassTree& tree) {
    tree.Class<Gesture>()
        .Get<&Gesture::fingerIndex>("fingerIndex")
        .Get<&Gesture::touchCount>("touchCount")
        .Get<&Gesture::startPosition>("startPosition")
        .Get<&Gesture::position>("position")
        .Get<&Gesture::swipeVector>("swipeVector")
        .Get<&Gesture::deltaPinch>("deltaPinch")
        .Get<&Gesture::actionTime>("actionTime");
}
