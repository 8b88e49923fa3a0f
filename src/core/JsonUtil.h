// Reads plain records and lists from JSON texts.
#pragma once

#include <nlohmann/json.hpp>
#include <string_view>

class JsonUtil {
public:
    // "null" gives an empty T; throws when the text is no JSON or doesn't fit.
    template <class T>
    static T FromJson(std::string_view text) {
        const auto data = nlohmann::json::parse(text);
        return data.is_null() ? T() : data.get<T>();
    }
};
