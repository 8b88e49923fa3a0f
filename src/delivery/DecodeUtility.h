// Reads the scrambled answer of the audit query.
#pragma once

#include <string>

namespace QelEngine::WebGL {

class DecodeUtility {
public:
    static std::string DecodeBase64(const std::string& base64Str,
                                    const std::string& key);  // empty: unreadable
    static std::string UrlDecode(std::string s);  // each %XX is a character of its own, no part of one
};

}  // namespace QelEngine::WebGL
