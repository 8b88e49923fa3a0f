/*
 * Hands out texts by number from two separate stores. A read replaces the whole pool: a binary
 * section is kept as it is and each text is decoded when first asked for, while a setting fills
 * the pool at once. Both reads also empty the ring, whose numbers are used again after 2,000
 * texts.
 */
#include "delivery/StringPool.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "delivery/WebGLSharedBuffers.h"

namespace QelEngine::WebGL {

namespace {

struct Pool {
    int32_t count = 0;
    std::unordered_map<int32_t, std::string> strings;  // those that were asked for
    BufferHandle stringBuffer;                         // where each one starts, then the texts
};

struct Ring {
    std::vector<std::optional<std::string>> luaStrings{StringPool::maxLuaStrCount};
    int32_t luaStrCount = 0;  // the next to write
};

Pool& pool = *new Pool;  // never destroyed: at exit the pool of buffers may be gone before it
Ring ring;

// Then no text overlaps another, and all lie inside.
bool StartsRise(base::ByteReader starts, int32_t count) {
    // Starts count from the table's own beginning: two texts of 3 and 4 bytes have the starts 8
    // and 11 in a total of 15.
    const auto total = int64_t(starts.Left());
    int32_t last = 0;
    for (int32_t i = 0; i < count && starts.Ok(); ++i) {
        const int32_t start = starts.I32();
        if (start < last || start > total) return false;
        last = start;
    }
    return starts.Ok() && count >= 0;
}

}  // namespace

bool StringPool::ReadDataInBuffer(base::ByteReader section) {
    Initialize();
    const int32_t count = section.I32();
    const auto content = section.Take(int64_t(section.Left()));
    // Checked before the assignment, so a bad section leaves the previous pool in place.
    if (!StartsRise(base::ByteReader(content), count)) return false;
    pool = {count, {}, WebGLSharedBuffers::Allocate(int32_t(content.size()), "StringPoolBuffer")};
    std::ranges::copy(content, pool.stringBuffer->bytes.get());
    return true;
}

void StringPool::ReadDataInSo(const WebGLStringPoolSetting& setting) {
    Initialize();
    pool = {int32_t(setting.strings.size()), {}, {}};
    // Fills every index, so `GetString` never needs the buffer, which is empty here.
    for (int32_t i = 0; i < pool.count; ++i) pool.strings[i] = setting.strings[size_t(i)];
}

void StringPool::Initialize() { ring = {}; }

const std::string& StringPool::GetString(int32_t index) {
    static const std::string none;
    if (index < 0 || index >= pool.count) return none;
    // References into an unordered_map survive later insertions, so returned texts stay valid
    // while others are decoded.
    auto [text, isNew] = pool.strings.try_emplace(index);
    if (isNew) {
        base::ByteReader content(pool.stringBuffer->Content());
        const auto total = int32_t(content.Left());
        content.Skip(4 * int64_t(index));
        // The last text has no following start and runs to the end of the content.
        const int32_t start = content.I32(), end = index + 1 < pool.count ? content.I32() : total;
        text->second = content.Part(start, end - start).Text(end - start);
    }
    return text->second;
}

int32_t StringPool::LuaStringToId(const std::string& str) {
    if (str.empty()) return -1;
    // After number 1999 the next text gets 0 and overwrites the oldest.
    if (ring.luaStrCount == maxLuaStrCount) ring.luaStrCount = 0;
    ring.luaStrings[size_t(ring.luaStrCount)] = str;
    return ring.luaStrCount++;
}

std::optional<std::string> StringPool::IdToLuaString(int32_t id) {
    // A number outside the ring gives an empty text, an unused place in it gives nothing.
    if (id < 0 || id >= maxLuaStrCount) return std::string();
    return ring.luaStrings[size_t(id)];
}

}  // namespace QelEngine::WebGL
