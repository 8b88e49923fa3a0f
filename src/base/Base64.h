// Reads standard Base64.
#pragma once

#include <string>
#include <string_view>

namespace base {

// White space between the characters is skipped. Throws std::invalid_argument for a text that is no Base64.
std::string DecodeBase64(std::string_view text);

}  // namespace base
