// MD5 digests as scripts and the update server know them; no protection against anybody.
#pragma once

#include <cstdint>
#include <string>

// The digest's first four bytes as a little-endian number.
class MD5 {
public:
    static uint32_t GetMD5FromString(const std::string& data);
    static uint32_t GetMD5FromFile(const std::string& filePath);  // throws when the file can't be read
};

class MD52 {
public:
    static std::string GetMD5(const std::string& data);  // 32 lower-case hex digits
};
