// The engine's clocks. Everything timed asks here, so a test can step time by hand.
#pragma once

#include <chrono>
#include <functional>

namespace engine {

class Time {
public:
    Time();

    std::function<double()> clock;  // seconds since the process started
    std::function<std::chrono::system_clock::time_point()> wallClock;

    float Realtime() const { return float(clock()); }  // live, also within a frame
    void BeginFrame();

    int frameCount = 0;
    float delta = 0;  // scaled
    float unscaledDelta = 0;
    double scaled = 0;      // sum of the scaled deltas; a 32-bit one would stand still after some days
    double sceneStart = 0;  // of `scaled`, when a scene last took the place of all others
    float scale = 1;
    float fixedDelta = 0.02f;
    double fixedDebt = 0;  // scaled time that the fixed steps have still to cover

private:
    double last = -1;
};

}  // namespace engine
