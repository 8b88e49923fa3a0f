// The client's literal JSON reader: no escape is decoded, numbers have no exponent.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

#include "core/JsonElement.h"

namespace Json::Analysis {

class JsonAnalysisException : public std::runtime_error {
public:
    JsonAnalysisException(const std::string& message, size_t index)
        : std::runtime_error(message), Index(int32_t(index)) {}

    const int32_t Index;  // in UTF-16 units
};

class JsonConvert {
public:
    // Gives a JsonObject or a JsonArray; throws JsonAnalysisException. What follows the value is ignored.
    static JsonElementPtr AnalysisJson(std::string_view text);

private:
    using Text = std::u16string_view;

    // Each starts at `index`, just after the character that told what follows, and leaves it after what it
    // read.
    static void ReadToNonBlankIndex(Text text, size_t& index);
    static JsonElementPtr AnalysisJsonObject(Text text, size_t& index, int depth);
    static JsonElementPtr AnalysisJsonArray(Text text, size_t& index, int depth);
    static JsonElementPtr ReadElement(Text text, size_t& index, int depth);
    static std::string ReadString(Text text, size_t& index);
    static JsonElementPtr ReadJsonNumber(Text text, size_t& index);
    static JsonElementPtr ReadJsonTrue(Text text, size_t& index);
    static JsonElementPtr ReadJsonFalse(Text text, size_t& index);
    static JsonElementPtr ReadJsonNull(Text text, size_t& index);
};

}  // namespace Json::Analysis
