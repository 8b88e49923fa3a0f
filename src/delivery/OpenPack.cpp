/*
 * Turns a downloaded pack into a readable payload. `OpenPack` checks the head, then either hands
 * on the stored payload as a view into the download, or fills a second buffer with the
 * decompressed bytes, from the host's copy if that has the right size and by Brotli decoding
 * otherwise. `OfferToHost` works on its result and passes on only what was decoded here, so a copy
 * that came from the host isn't written back to it.
 */
#include "delivery/OpenPack.h"

#include <brotli/decode.h>

#include "base/ByteReader.h"
#include "base/Format.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

bool MemoryStreamUtility::TryReadLzmaHeader(const SharedBuffer& buffer, int32_t& bytesSize, bool& useCompress,
                                            int32_t& decompressSize) {
    bytesSize = decompressSize = 0;
    useCompress = false;
    if (buffer.length < LzmaHeadByteSize) return false;
    base::ByteReader head(buffer.Content());
    bytesSize = head.I32();
    int32_t flag = head.I32();
    decompressSize = head.I32();
    useCompress = flag == 1;
    return (flag == 0 || flag == 1) && decompressSize >= 0 && decompressSize < largestPack;
}

bool MemoryStreamUtility::CheckVaildLzmaBytes(const SharedBuffer& buffer) {
    int32_t bytesSize = 0, decompressSize = 0;
    bool useCompress = false;
    return TryReadLzmaHeader(buffer, bytesSize, useCompress, decompressSize) && bytesSize == buffer.length;
}

bool MemoryStreamUtility::Decompress(std::span<const uint8_t> stream, std::span<uint8_t> destination) {
    // Goes in as the room there is and comes back as the bytes written, so a stream that ends
    // early fails the second test although its decoding succeeded.
    size_t written = destination.size();
    return BrotliDecoderDecompress(stream.size(), stream.data(), &written, destination.data()) ==
               BROTLI_DECODER_RESULT_SUCCESS &&
           written == destination.size();
}

// The host's decompressed copy, when it has one of the right size.
static bool TryFillFromHost(const PackOptions& options, int32_t size, SharedBuffer& buffer) {
    const auto& host = WebGLLoadUtility::WebGlLoadInterface();
    int32_t hostSize = 0;
    // The size is compared before the load, so a copy of another size is never read into the
    // buffer.
    return !options.hostName.empty() && host &&
           host->IsExistLzmaDecompressInWxCache(options.hostName, hostSize) && hostSize == size &&
           host->TryLoadLzmaDecompressInWxCache(options.hostPath, buffer) == size;
}

std::optional<OpenedPack> OpenPack(BufferHandle download, const PackOptions& options) {
    int32_t packSize = 0, size = 0;
    bool useCompress = false;
    if (!MemoryStreamUtility::TryReadLzmaHeader(*download, packSize, useCompress, size) ||
        packSize != download->length) {
        engine::LogError(base::Format("{0}{1}, {2}", options.sizeError, download->length, packSize));
        return std::nullopt;
    }
    auto stored = download->Content().subspan(MemoryStreamUtility::LzmaHeadByteSize);
    // `stored` points into the download, which therefore moves into the result along with it.
    if (!useCompress) return OpenedPack{std::move(download), stored, packSize, false};

    bool fits = size <= WebGLSharedBuffers::GetBufferSize(options.bufferType);
    BufferHandle buffer = fits ? WebGLSharedBuffers::Allocate(options.bufferType, options.bufferName)
                               : WebGLSharedBuffers::Allocate(size, options.bufferName);
    buffer->length = size;
    bool fromHost = TryFillFromHost(options, size, *buffer);
    // If the host's load fell short, decoding starts again at the buffer's first byte.
    if (!fromHost && !MemoryStreamUtility::Decompress(stored, buffer->Room().first(size_t(size)))) {
        engine::LogError(
            base::Format("[MemoryStreamUtility] a pack's stream is broken: {0}", options.bufferName));
        return std::nullopt;
    }
    // Not earlier: `stored`, which was decoded just now, lies in the download.
    download.Release(DestroyType::Delay);
    // Taken before the move: braces are evaluated from left to right, so `buffer` would already be
    // empty.
    auto payload = buffer->Content();
    return OpenedPack{std::move(buffer), payload, packSize, !fromHost};
}

void OfferToHost(const OpenedPack& pack, const std::string& lzmaName, const std::string& md5) {
    const auto& host = WebGLLoadUtility::WebGlLoadInterface();
    if (pack.decompressed && host) host->WriteDecompressLzmaBytesInWxCache(lzmaName, md5, *pack.buffer);
}

}  // namespace QelEngine::WebGL
