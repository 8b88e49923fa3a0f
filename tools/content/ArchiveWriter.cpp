/*
 * Gathers an archive's index and its contents in two buffers side by side, so that each entry's
 * offset counts from the start of the contents.
 */
#include "content/ArchiveWriter.h"

namespace content {

ArchiveWriter& ArchiveWriter::Add(const std::string& asset, int kind, std::string_view content) {
    if (!names.insert(asset).second) throw std::invalid_argument("the archive holds " + asset + " already");
    index.Text16(asset).U8(kind).I32(data.Size()).I32(int64_t(content.size()));
    data.Text(content);
    return *this;
}

Bytes ArchiveWriter::Write() const {
    return ByteWriter().Text("ARCH").I32(1).I32(index.Size()).Put(index.bytes).Put(data.bytes).bytes;
}

}  // namespace content
