// Collects every name of the tables once and numbers them.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "content/ByteWriter.h"

namespace content {

class StringTable {
public:
    StringTable() { Id(""); }  // 0 stands for "none" in many places

    int32_t Id(std::string_view text);
    Bytes Write() const;

private:
    std::map<std::string, int32_t, std::less<>> ids;
    std::vector<std::string> texts;
};

}  // namespace content
