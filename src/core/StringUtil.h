// Small text helpers for scripts and the channel agent.
#pragma once

#include <cstdint>
#include <string>

class StringUtil {
public:
    static int32_t GetCharacterCount(const std::string& text);  // in UTF-16 units
    static std::string ToBase64Str(const std::string& str);
};
