// A text and a number as one key of a map: `std::unordered_map<String_Int_Key, V, String_Int_Comparer>`.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

struct String_Int_Key {
    std::string strValue;
    int32_t intValue = 0;
    bool operator==(const String_Int_Key&) const = default;
};

struct String_Int_Comparer {
    size_t operator()(const String_Int_Key& key) const {
        return std::hash<std::string>()(key.strValue) ^ uint32_t(key.intValue);
    }
};
