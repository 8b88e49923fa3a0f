// How long something unused is kept: the longer, the more often it was used.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

class LifeLevel {
public:
    using LifeTimes = std::array<int32_t, 4>;  // seconds, by level

    void CountUse() {
        exp = std::min(exp + ExpOfUse, LevelUpExps.back());
        if (level + 1 < int32_t(LevelUpExps.size()) && exp >= LevelUpExps[size_t(level)]) ++level;
    }
    void ForgetUses() { exp = 0; }  // the level stays

    // With at most `killLessPercent` of its life left, it may go.
    bool IsOver(float unusedSeconds, const LifeTimes& lifeTimes, float killLessPercent) const {
        const auto life = float(lifeTimes[size_t(level)]);
        return (life - unusedSeconds) / life <= killLessPercent;
    }

private:
    static constexpr int32_t ExpOfUse = 10;
    static constexpr std::array<int32_t, 4> LevelUpExps{50, 100, 200, 350};

    int32_t level = 0;
    int32_t exp = 0;
};
