#include "delivery/DecodeUtility.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <vector>

#include "base/Base64.h"
#include "base/Format.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

// The text begins with a digit that tells how many filler characters follow it.
std::string DecodeUtility::DecodeBase64(const std::string& base64Str, const std::string& key) {
    std::u16string text;
    try {
        text = base::ToUtf16(base::DecodeBase64(base64Str));
    } catch (const std::invalid_argument&) {
    }
    if (text.empty() || key.empty()) return {};
    if (text[0] < u'0' || text[0] > u'9') {
        engine::LogError(base::Format("Base64Decode fail:{0}", base::ToUtf8(text.substr(0, 1))));
        return {};
    }
    text.erase(0, size_t(text[0] - u'0') + 1);
    for (size_t i = 0; i < text.size(); ++i) text[i] ^= char16_t(uint8_t(key[i % key.size()]));
    return base::ToUtf8(text);
}

// All of one escape at a time, in the order of their first places: what one yields may be part of a later
// one.
std::string DecodeUtility::UrlDecode(std::string s) {
    std::vector<std::pair<std::string, std::string>> escapes;  // and what they stand for
    for (size_t at = 0; (at = s.find('%', at)) != s.npos; ++at) {
        const std::string escape = s.substr(at, 3);
        const char* end = escape.data() + escape.size();
        uint8_t unit = 0;
        if (escape.size() < 3 || std::from_chars(escape.data() + 1, end, unit, 16).ptr != end) continue;
        if (std::ranges::find(escapes, escape, &std::pair<std::string, std::string>::first) == escapes.end())
            escapes.emplace_back(escape, base::ToUtf8(std::u16string(1, char16_t(unit))));
        at += 2;
    }
    for (const auto& [escape, character] : escapes) s = base::ReplaceAll(std::move(s), escape, character);
    return s;
}

}  // namespace QelEngine::WebGL
