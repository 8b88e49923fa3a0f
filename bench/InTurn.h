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
        RunFirst(first);
        RunSecond(second);
    }
    // With something between them that isn't timed.
    template <class Work>
    void RunFirst(Work&& work) {
        Time(firsts, work);
    }
    template <class Work>
    void RunSecond(Work&& work) {
        Time(seconds, work);
    }
    // The medians.
    std::pair<double, double> Microseconds() { return {Median(firsts), Median(seconds)}; }

private:
    template <class Work>
    static void Time(std::vector<double>& times, Work&& work) {
        const double start = CpuMicroseconds();
        work();
        times.push_back(CpuMicroseconds() - start);
    }
    static double Median(std::vector<double>& times) {
        std::nth_element(times.begin(), times.begin() + ptrdiff_t(times.size() / 2), times.end());
        return times[times.size() / 2];
    }
    std::vector<double> firsts, seconds;
};
