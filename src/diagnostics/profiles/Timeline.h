// What the profiles keep from frame to frame: frame times, the game's events, a long text being written.
#pragma once

#include <algorithm>
#include <functional>
#include <numeric>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/Format.h"

namespace QelEngine::WebGL {

// The times of the last frames: an hour of them at 60 a second.
class FrameRing {
public:
    void Add(float frameTime) {
        if (times.size() < Capacity) {
            times.push_back(frameTime);
        } else {
            sum -= times[next];
            times[next] = frameTime;
            next = (next + 1) % Capacity;
        }
        sum += frameTime;
    }
    void Clear() { *this = {}; }
    size_t Size() const { return times.size(); }

    // Frames a second; -1 where there are too few frames to tell.
    float AverageFps() const { return sum > 0 ? float(double(times.size()) / sum) : -1; }
    // Of the slowest hundredth of the frames.
    float LowFps() const {
        const ptrdiff_t count = ptrdiff_t(times.size() / 100);
        if (count == 0) return -1;
        std::vector<float> sorted = times;
        std::nth_element(sorted.begin(), sorted.begin() + (count - 1), sorted.end(), std::greater<>());
        return float(double(count) / std::accumulate(sorted.begin(), sorted.begin() + count, 0.0));
    }

private:
    static constexpr size_t Capacity = 216000;

    std::vector<float> times;
    size_t next = 0;  // the oldest one, once the ring is full
    double sum = 0;
};

// The game's named events by the whole second in which they came.
class EventMarks {
public:
    void Add(int32_t second, const std::string& name) { names[second].push_back(name); }
    // "name;" for each one of that second; commas would end the column.
    void AppendTo(std::string& line, int32_t second) const {
        const auto found = names.find(second);
        if (found == names.end()) return;
        for (const std::string& name : found->second) line += base::ReplaceAll(name, ",", " ") + ";";
    }

private:
    std::unordered_map<int32_t, std::vector<std::string>> names;
};

// A text of many lines that is written over several frames.
struct SlicedWriter {
    // `write(index, text)` adds a line and answers what it cost; the last one may overdraw the budget.
    // True when all `count` are written.
    template <class Write>
    bool WriteSlice(size_t count, int32_t budget, Write write) {
        while (next < count && budget > 0) {
            const size_t index = next++;
            budget -= write(index, text);
        }
        return next >= count;
    }

    std::string text;
    size_t next = 0;
};

}  // namespace QelEngine::WebGL
