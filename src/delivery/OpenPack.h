// Packs of the update server: a head of 12 bytes, then the payload, as it is or as one Brotli stream.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "delivery/WebGLSharedBuffers.h"

namespace QelEngine::WebGL {

// No pack and no payload reaches this size, whatever a table says.
inline constexpr int32_t largestPack = 100 << 20;

class MemoryStreamUtility {
public:
    static constexpr int32_t LzmaHeadByteSize = 12;

    // False for a head that is cut or wrong; whether `bytesSize` is true is for the caller to see.
    static bool TryReadLzmaHeader(const SharedBuffer& buffer, int32_t& bytesSize, bool& useCompress,
                                  int32_t& decompressSize);
    // The head is right and tells the buffer's own length.
    static bool CheckVaildLzmaBytes(const SharedBuffer& buffer);
    // True only when the stream is whole and fills `destination` exactly.
    static bool Decompress(std::span<const uint8_t> stream, std::span<uint8_t> destination);
};

struct OpenedPack {
    BufferHandle buffer;  // holds the payload; whoever keeps that keeps this
    std::span<const uint8_t> payload;
    int32_t packSize = 0;       // bytes of the whole pack
    bool decompressed = false;  // here: the host may want the copy
};

struct PackOptions {
    std::string bufferName;  // of the buffer that the payload is decompressed into
    // Its class, while that is large enough; else it gets a buffer of exactly its size.
    BufferSizeType bufferType = BufferSizeType::Dynamic;
    std::string sizeError;           // logged when the head is wrong, followed by "{received}, {told}"
    std::string hostName, hostPath;  // where the host may have a decompressed copy; not asked without a name
};

// Nothing, and an error in the log, for a bad pack. The download is given back when it isn't needed any more.
std::optional<OpenedPack> OpenPack(BufferHandle download, const PackOptions& options);

// Lets the host keep what was decompressed here.
void OfferToHost(const OpenedPack& pack, const std::string& lzmaName, const std::string& md5);

}  // namespace QelEngine::WebGL
