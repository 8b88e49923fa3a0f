// A fade under way: how long it still lasts, and who is told of its end.
#pragma once

#include <utility>

#include "script/CallbackTypes.h"

struct FadeTimer {
    float left = -1, total = -1;  // seconds
    Callback complete;

    static FadeTimer Of(float seconds, Callback complete) { return {seconds, seconds, std::move(complete)}; }
    bool IsRunning() const { return left > 0; }
    float Rest() const { return left / total; }
    bool Advance(float seconds) { return (left -= seconds) <= 0; }  // true at its end
    void End() { std::exchange(*this, {}).complete(); }             // which may start the next
};

// A step of whichever runs, fading out first. True when one has ended and its callback has started no other.
template <class SetAlpha>
bool StepFades(FadeTimer& fadeout, FadeTimer& fadein, float seconds, SetAlpha setAlpha) {
    const bool isFadeOut = fadeout.IsRunning();
    FadeTimer& fade = isFadeOut ? fadeout : fadein;
    if (!fade.IsRunning()) return false;
    setAlpha(isFadeOut ? fade.Rest() : 1 - fade.Rest());
    if (!fade.Advance(seconds)) return false;
    fade.End();
    return !fadeout.IsRunning() && !fadein.IsRunning();
}
