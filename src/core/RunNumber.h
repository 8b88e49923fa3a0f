// Counts the client's runs in this process, so that a late callback can tell that its run is over.
#pragma once

#include <cstdint>

class RunNumber {
public:
    static int32_t Current() { return number; }
    static void Raise() {  // by a restart, before the services stop
        ++number;
        isBetweenRuns = true;
    }
    // The old screens live on for a moment, but what they draw with is gone.
    static bool IsBetweenRuns() { return isBetweenRuns; }
    static void Begin() { isBetweenRuns = false; }  // by the new root

private:
    static inline int32_t number = 0;
    static inline bool isBetweenRuns = false;
};
