/*
 * Computes MD5 through OpenSSL, either from a string at once or from a file in chunks. Digest owns
 * the context: its constructor starts the calculation, Add may be called repeatedly, and Finish
 * ends it. MD5 reduces the result to a number, MD52 writes all of it as text.
 */
#include "core/MD5.h"

#include <openssl/evp.h>

#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace {

class Digest {
public:
    Digest() {
        if (!context || !EVP_DigestInit_ex(context.get(), EVP_md5(), nullptr))
            throw std::runtime_error("MD5 is not available");
    }
    void Add(const void* data, size_t size) { EVP_DigestUpdate(context.get(), data, size); }
    // Call it once and last: a finished context takes no more data until it is initialised again.
    std::array<uint8_t, 16> Finish() {
        std::array<uint8_t, 16> bytes{};
        EVP_DigestFinal_ex(context.get(), bytes.data(), nullptr);
        return bytes;
    }

private:
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

std::array<uint8_t, 16> DigestOf(const std::string& data) {
    Digest digest;
    digest.Add(data.data(), data.size());
    return digest.Finish();
}

uint32_t FirstNumber(const std::array<uint8_t, 16>& b) {
    // Bytes 78 56 34 12 give 0x12345678. The casts come before the shifts because a byte would
    // otherwise be promoted to a signed int, which `<< 24` can overflow.
    return b[0] | uint32_t(b[1]) << 8 | uint32_t(b[2]) << 16 | uint32_t(b[3]) << 24;
}

}  // namespace

uint32_t MD5::GetMD5FromString(const std::string& data) { return FirstNumber(DigestOf(data)); }

uint32_t MD5::GetMD5FromFile(const std::string& filePath) {
    std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(filePath.c_str(), "rb"), std::fclose);
    Digest digest;
    char chunk[16384];
    while (file)
        if (size_t size = std::fread(chunk, 1, sizeof chunk, file.get()))
            digest.Add(chunk, size);
        else
            break;
    // A file that didn't open skips the loop and arrives here with fopen's errno. A read of zero
    // bytes may mean the end or an error, and ferror tells which.
    if (!file || std::ferror(file.get()))
        throw std::runtime_error(std::string("GetMD5FromFile fail:") + std::strerror(errno));
    return FirstNumber(digest.Finish());
}

std::string MD52::GetMD5(const std::string& data) {
    std::string text;
    for (uint8_t byte : DigestOf(data))
        for (int digit : {byte >> 4, byte & 15}) text += "0123456789abcdef"[digit];
    return text;
}
