// Addresses of byte arrays, for interfaces that take no empty ones.
#pragma once

#include <cstdint>
#include <span>

namespace QelEngine {

class TarnUnsafeUtility {
public:
    static uint8_t* Ptr(std::span<uint8_t> bytes) { return bytes.empty() ? nullptr : bytes.data(); }
};

}  // namespace QelEngine
