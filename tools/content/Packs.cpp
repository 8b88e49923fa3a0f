/*
 * Puts bytes into the containers that clients read. WritePack sets a head of three numbers before
 * a payload, which it may compress; the other writers make such payloads by joining parts behind a
 * table of their offsets and sizes. Those offsets count from the start of the joined parts, not of
 * the container.
 */
#include "content/Packs.h"

#include <brotli/encode.h>

namespace content {

namespace {

constexpr int64_t headSize = 12;
constexpr size_t payloadLimit = 100 << 20;  // clients refuse packs from this size on

Bytes Compress(std::span<const uint8_t> payload) {
    size_t size = BrotliEncoderMaxCompressedSize(payload.size());
    Bytes compressed(size);
    // The size goes in as the room there is and comes out as the bytes written.
    if (!BrotliEncoderCompress(9, BROTLI_DEFAULT_WINDOW, BROTLI_MODE_GENERIC, payload.size(), payload.data(),
                               &size, compressed.data()))
        throw std::runtime_error("a pack can't be compressed");
    compressed.resize(size);
    return compressed;
}

// Names with the places of the files behind them.
Bytes WriteNamed(const std::vector<NamedFile>& files, ByteWriter& (ByteWriter::*name)(std::string_view)) {
    // Parts of 10 and 5 bytes are listed as (0, 10) and (10, 5), as the offset is taken before the
    // part is added.
    ByteWriter head, body;
    for (const NamedFile& file : files) {
        (head.*name)(file.name).I32(body.Size()).I32(int64_t(file.bytes.size()));
        body.Put(file.bytes);
    }
    return ByteWriter().I32(head.Size()).Put(head.bytes).Put(body.bytes).bytes;
}

}  // namespace

Bytes WritePack(std::span<const uint8_t> payload, Storage storage) {
    // Measures the payload before compression, so one that would shrink below the limit is
    // refused, too.
    if (payload.size() >= payloadLimit) throw std::length_error("a pack is too large");
    Bytes compressed;
    if (storage == Storage::Brotli) compressed = Compress(payload);
    std::span<const uint8_t> stored = storage == Storage::Brotli ? compressed : payload;
    return ByteWriter()
        .I32(headSize + int64_t(stored.size()))
        .I32(storage == Storage::Brotli)
        .I32(int64_t(payload.size()))
        .Put(stored)
        .bytes;
}

Bytes WriteSections(const std::vector<Bytes>& sections) {
    ByteWriter head, body;
    head.I32(int64_t(sections.size()));
    for (const Bytes& section : sections) {
        head.I32(body.Size()).I32(int64_t(section.size()));
        body.Put(section);
    }
    return head.Put(body.bytes).bytes;
}

Bytes WriteArchives(const std::vector<NamedFile>& archives) {
    return WriteNamed(archives, &ByteWriter::Text16);
}

Bytes WriteScripts(const std::vector<NamedFile>& scripts) { return WriteNamed(scripts, &ByteWriter::Text32); }

}  // namespace content
