// Reads little-endian tables from bytes that nobody vouches for.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>

namespace base {

// Never reads outside its bytes: a read that would answers zero or nothing and marks the reader as failed,
// and so do all reads after it. A loop over records: `for (; n > 0 && reader.Ok(); --n)`.
class ByteReader {
public:
    explicit ByteReader(std::span<const uint8_t> bytes) : all(bytes) {}

    bool Ok() const { return !failed; }
    size_t Position() const { return position; }
    size_t Left() const { return failed ? 0 : all.size() - position; }
    void Fail() { failed = true; }

    uint8_t U8() { return Number<uint8_t>(); }
    int16_t I16() { return Number<int16_t>(); }
    uint16_t U16() { return Number<uint16_t>(); }
    int32_t I32() { return Number<int32_t>(); }
    uint32_t U32() { return Number<uint32_t>(); }
    float F32() { return Number<float>(); }

    // These point into the bytes. A negative length fails.
    std::span<const uint8_t> Take(int64_t length);
    std::string_view Text(int64_t length);
    std::string_view Text16() { return Text(I16()); }  // after its length as an int16
    std::string_view Text32() { return Text(I32()); }
    void Skip(int64_t length) { Take(length); }

    // A part by its place from the first byte on, wherever this reader stands; failed when it doesn't lie
    // inside.
    ByteReader Part(int64_t offset, int64_t size) const;

    // What to reserve for a count read from the bytes: never more records than can still follow.
    size_t Capacity(int64_t count, size_t smallestRecord) const;

private:
    template <class T>
    T Number() {
        static_assert(std::endian::native == std::endian::little);
        T value{};
        if (auto bytes = Take(sizeof value); !bytes.empty()) std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }

    std::span<const uint8_t> all;
    size_t position = 0;
    bool failed = false;
};

struct Sections {
    int32_t headCount = 0;            // what the head says; callers report another one than they expect
    std::vector<ByteReader> readers;  // the first `expected` of them, at most; failed where one lies outside
    std::vector<int64_t> offsets;     // theirs, from the container's first byte on
};

// Head: count, then offset (from the head's end) and size of each section, all int32.
Sections ReadSections(std::span<const uint8_t> container, int32_t expected);
inline Sections ReadSections(ByteReader container, int32_t expected) {  // all that is left of it
    return ReadSections(container.Take(int64_t(container.Left())), expected);
}

}  // namespace base
