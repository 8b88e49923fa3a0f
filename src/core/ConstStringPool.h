// The parts of time stamps as texts.
#pragma once

#include <cstdint>
#include <string>

namespace QelEngine {

class ConstStringPool {
public:
    static std::string GetTimeIntern(int32_t time);  // two digits from 0 to 99, else as it is
};

}  // namespace QelEngine
