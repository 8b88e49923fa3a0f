#include "core/StringUtil.h"

#include <openssl/evp.h>

#include "base/Format.h"

int32_t StringUtil::GetCharacterCount(const std::string& text) { return base::Utf16Length(text); }

std::string StringUtil::ToBase64Str(const std::string& str) {
    std::string out((str.size() + 2) / 3 * 4, '\0');  // the encoder's closing zero lands on the string's own
    EVP_EncodeBlock(reinterpret_cast<unsigned char*>(out.data()),
                    reinterpret_cast<const unsigned char*>(str.data()), int(str.size()));
    return out;
}
