// Counts what repeats in a text.
#pragma once

#include <cstdint>
#include <string_view>

namespace QelEngine {

class StringUtiltiy {
public:
    static int32_t GetMatchStrCount(std::string_view content, std::string_view matchStr);  // not overlapping
};

}  // namespace QelEngine
