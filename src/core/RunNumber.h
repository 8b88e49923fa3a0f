// Counts the client's runs in this process, so that a late callback can tell that its run is over.
#pragma once

#include <cstdint>

class RunNumber {
public:
    static int32_t Current() { return number; }
    static void Raise() { ++number; }  // by a restart, before the services stop

private:
    static inline int32_t number = 0;
};
