/*
 * Splits a payload into a head, whose size comes first, and a body, then lists the head's entries
 * as views into the body.
 */
#include "delivery/PackMembers.h"

namespace QelEngine::WebGL {

std::optional<PackMembers> ReadPackMembers(std::span<const uint8_t> payload,
                                           std::string_view (base::ByteReader::*readName)()) {
    base::ByteReader reader(payload);
    base::ByteReader head(reader.Take(reader.I32()));
    base::ByteReader body(reader.Take(int64_t(reader.Left())));
    // With 100 bytes and a head of 20, the body has 76 left and the head ends at 4 + 20 = 24.
    PackMembers members{int32_t(payload.size() - body.Left()), {}};
    size_t free = body.Left();
    while (head.Left() > 0) {
        const std::string_view name = (head.*readName)();
        const int32_t offset = head.I32(), size = head.I32();
        base::ByteReader file = body.Part(offset, size);
        if (!head.Ok() || name.empty() || !file.Ok() || file.Left() > free) return {};
        // In a body of 76, a second file of 40 fails: only 36 are free.
        free -= file.Left();
        members.list.push_back({name, offset, file.Take(size)});
    }
    if (!reader.Ok()) return {};
    return members;
}

}  // namespace QelEngine::WebGL
