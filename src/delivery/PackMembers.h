// The head of a pack's payload: names with the places of the files behind it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "base/ByteReader.h"

namespace QelEngine::WebGL {

struct PackMember {
    std::string_view name;
    int32_t offset = 0;  // from the head's end
    std::span<const uint8_t> bytes;
};
struct PackMembers {
    int32_t headEndPos = 0;
    std::vector<PackMember> list;  // points into the payload
};

// `readName` tells how the lengths of names are stored. Nothing for a payload whose files don't lie inside
// it, or are larger than it together.
std::optional<PackMembers> ReadPackMembers(std::span<const uint8_t> payload,
                                           std::string_view (base::ByteReader::*readName)());

}  // namespace QelEngine::WebGL
