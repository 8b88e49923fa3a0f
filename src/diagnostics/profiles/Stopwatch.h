// Counts short times finely: ten million ticks a second.
#pragma once

#include <cmath>
#include <cstdint>

#include "engine/Engine.h"

namespace QelEngine::WebGL {

class Stopwatch {
public:
    void Restart() { start = Now(); }

    // They wrap after 214 s, so take the time between two of them by `Between`.
    int32_t Ticks() const { return int32_t(std::llround((Now() - start) * Frequency)); }
    static int32_t Between(int32_t from, int32_t to) { return int32_t(uint32_t(to) - uint32_t(from)); }

    static int64_t Microseconds(int32_t ticks) { return int64_t(ticks) * 1'000'000 / Frequency; }
    static int64_t Milliseconds(int32_t ticks) { return int64_t(ticks) * 1000 / Frequency; }

private:
    static constexpr int64_t Frequency = 10'000'000;
    static double Now() { return engine::Current().time.clock(); }

    double start = 0;
};

}  // namespace QelEngine::WebGL
