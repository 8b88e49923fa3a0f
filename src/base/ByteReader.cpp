/*
 * Moves a position through borrowed bytes, with each read checked in Take, whose failure sticks.
 * ReadSections builds on this to cut a container into independent readers.
 */
#include "base/ByteReader.h"

#include <algorithm>

namespace base {

std::span<const uint8_t> ByteReader::Take(int64_t length) {
    if (length < 0 || uint64_t(length) > Left()) failed = true;
    if (failed) return {};
    auto taken = all.subspan(position, size_t(length));
    position += taken.size();
    return taken;
}

std::string_view ByteReader::Text(int64_t length) {
    auto bytes = Take(length);
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

ByteReader ByteReader::Part(int64_t offset, int64_t size) const {
    ByteReader whole(all);
    whole.Skip(offset);
    ByteReader part(whole.Take(size));
    part.failed = failed || whole.failed;
    return part;
}

size_t ByteReader::Capacity(int64_t count, size_t smallestRecord) const {
    // With 100 bytes left and records of at least 8, a count of 1000 gives 12. The record size
    // must not be 0.
    return size_t(std::clamp<int64_t>(count, 0, int64_t(Left() / smallestRecord)));
}

Sections ReadSections(std::span<const uint8_t> container, int32_t expected) {
    ByteReader head(container);
    Sections sections{head.I32(), {}, {}};
    // A count of 2 puts the body at byte 20.
    const int64_t bodyStart = 4 + 8 * int64_t(sections.headCount);
    for (int32_t i = 0; i < std::min(sections.headCount, expected); ++i) {
        int32_t offset = head.I32(), size = head.I32();
        ByteReader section = head.Part(bodyStart + offset, size);
        // With the body at 20, an offset of -8 points to byte 12 in the head, which Part alone
        // could accept.
        if (offset < 0) section.Fail();
        sections.readers.push_back(section);
        sections.offsets.push_back(bodyStart + offset);
    }
    return sections;
}

}  // namespace base
