// 64-bit arithmetic for scripts, whose numbers can't hold such values exactly.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Typed.h"

class LuaUInt64 : public base::Typed {
    TYPED(LuaUInt64, base::Typed, "LuaUInt64")

    using Bytes = std::vector<uint8_t>;  // an unsigned value in the first 8, the least significant first

    static double RShift(int64_t value, int32_t num) { return double(value >> (num & 63)); }
    static double DAnd(int64_t left, int64_t right) { return double(left & right); }
    static Bytes FromString(const std::string& str);  // decimal; 0 for any other text
    static std::string ToString(const Bytes& v);
    static Bytes And(const Bytes& left, const Bytes& right);
    static double LongLongToLuaNumber(uint32_t high, uint32_t low) {
        return double(int64_t(uint64_t(high) << 32 | low));
    }
};
