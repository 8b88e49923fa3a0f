// Compares two pieces of work by running them in turn, so that a busy machine troubles both alike.
#pragma once

#include <algorithm>
#include <ctime>
#include <utility>
#include <vector>

inline double CpuMicroseconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) * 1e6 + double(now.tv_nsec) / 1e3;
}

class InTurn {
public:
    template <class First, class Second>
    void Run(First&& first, Second&& second) {
        const double start = CpuMicroseconds();
        first();
        const double middle = CpuMicroseconds();
        second();
        const double end = CpuMicroseconds();
        firsts.push_back(middle - start);
        seconds.push_back(end - middle);
    }
    // The medians.
    std::pair<double, double> Microseconds() { return {Median(firsts), Median(seconds)}; }

private:
    static double Median(std::vector<double>& times) {
        std::nth_element(times.begin(), times.begin() + ptrdiff_t(times.size() / 2), times.end());
        return times[times.size() / 2];
    }
    std::vector<double> firsts, seconds;
};
