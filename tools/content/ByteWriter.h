// Builds little-endian tables; a number that its place can't hold is an error, never cut.
#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string_view>
#include <utility>
#include <vector>

namespace content {

using Bytes = std::vector<uint8_t>;

// Appends to one growing buffer. The appending methods return the writer, so a record reads as one
// chain in the order of its bytes.
class ByteWriter {
public:
    ByteWriter& U8(int64_t value) { return Number<uint8_t>(value); }
    ByteWriter& I16(int64_t value) { return Number<int16_t>(value); }
    ByteWriter& U16(int64_t value) { return Number<uint16_t>(value); }
    ByteWriter& I32(int64_t value) { return Number<int32_t>(value); }
    ByteWriter& F32(float value) { return Number<uint32_t>(std::bit_cast<uint32_t>(value)); }
    // The span must not lie in this writer's own bytes, as a vector can't insert a range of
    // itself.
    ByteWriter& Put(std::span<const uint8_t> more) {
        bytes.insert(bytes.end(), more.begin(), more.end());
        return *this;
    }
    ByteWriter& Text(std::string_view text) {
        return Put({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    }
    // The length is signed, so a text of more than 32767 bytes throws before any of it is written.
    ByteWriter& Text16(std::string_view text) { return I16(int64_t(text.size())).Text(text); }
    ByteWriter& Text32(std::string_view text) { return I32(int64_t(text.size())).Text(text); }

    int64_t Size() const { return int64_t(bytes.size()); }

    Bytes bytes;

private:
    template <class T>
    ByteWriter& Number(int64_t value) {
        if (!std::in_range<T>(value))
            throw std::length_error("a number is too large for its place in a table");
        // Low byte first on any machine: I16(-2) becomes 0xFE, 0xFF, as the cast to unsigned keeps
        // two's complement.
        for (size_t i = 0; i < sizeof(T); ++i) bytes.push_back(uint8_t(uint64_t(value) >> 8 * i));
        return *this;
    }
};

}  // namespace content
