/*
 * Gives each new text the next number and writes the texts in that order.
 */
#include "content/StringTable.h"

namespace content {

int32_t StringTable::Id(std::string_view text) {
    auto found = ids.find(text);
    if (found == ids.end()) {
        found = ids.emplace(text, int32_t(texts.size())).first;
        texts.emplace_back(text);
    }
    return found->second;
}

Bytes StringTable::Write() const {
    ByteWriter head, body;
    head.I32(int64_t(texts.size()));
    for (const std::string& text : texts) {
        // Offsets count from behind the leading count: with two texts the first is 8.
        head.I32(4 * int64_t(texts.size()) + body.Size());
        body.Text(text);
    }
    return head.Put(body.bytes).bytes;
}

}  // namespace content
