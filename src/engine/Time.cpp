/*
 * Reads the clock once a frame and derives the frame's deltas and running sums from it.
 */
#include "engine/Time.h"

#include <algorithm>

namespace engine {

constexpr double LongestFrame = 1.0 / 3;  // a longer pause must not be caught up with

Time::Time()
    : clock([start = std::chrono::steady_clock::now()] {
          return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
      }),
      wallClock([] { return std::chrono::system_clock::now(); }) {}

void Time::BeginFrame() {
    double now = clock();
    double passed = last < 0 ? 0 : now - last;
    last = now;
    ++frameCount;
    unscaledDelta = float(passed);
    // Cut before scaling: 0.5 s at scale 2 gives about 0.67, while unscaledDelta keeps the 0.5.
    delta = float(std::min(passed, LongestFrame)) * scale;
    scaled += delta;
    fixedDebt += delta;
}

}  // namespace engine
