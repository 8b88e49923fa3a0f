/*
 * Keeps full 64-bit values as byte arrays: Read and Write convert to and from uint64_t, and the
 * other methods compute on that.
 */
#include "script/LuaUInt64.h"

#include <charconv>
#include <stdexcept>

static uint64_t Read(const LuaUInt64::Bytes& bytes) {
    // Fewer than 8 bytes throw; extra ones are ignored.
    if (bytes.size() < 8) throw std::out_of_range("8 bytes expected");
    uint64_t value = 0;
    // Goes from the most significant byte down: 1, 2 and six zeros give 2 * 256 + 1 = 513.
    for (int i = 7; i >= 0; --i) value = value << 8 | bytes[i];
    return value;
}

static LuaUInt64::Bytes Write(uint64_t value) {
    LuaUInt64::Bytes bytes(8);
    for (uint8_t& byte : bytes) {
        byte = uint8_t(value);
        value >>= 8;
    }
    return bytes;
}

LuaUInt64::Bytes LuaUInt64::FromString(const std::string& str) {
    uint64_t value = 0;
    const char* end = str.data() + str.size();
    auto [stopped, error] = std::from_chars(str.data(), end, value);
    // The whole text must be digits that fit, so "12x", "-1" and an overflow give 0.
    return Write(error == std::errc() && stopped == end ? value : 0);
}

std::string LuaUInt64::ToString(const Bytes& v) { return std::to_string(Read(v)); }

LuaUInt64::Bytes LuaUInt64::And(const Bytes& left, const Bytes& right) {
    return Write(Read(left) & Read(right));
}
