/*
 * Opens a pack of Lua scripts, hands each script out once as a view into the unpacked buffer, and
 * later frees the memory of those already taken. ReadLzma builds the table of names, offsets and
 * sizes, LoadLuaBytes marks scripts as taken, and ClearLoadedBuffer copies the rest into a smaller
 * buffer. `clearState` sets the order: ReleaseLoadedBuffer compacts once and moves on to
 * WaitCompaction, where TryCompactionBuffer may compact repeatedly until Dispose. A bundle read
 * with `useFixedDecompressSize` starts at WaitCompaction.
 */
#include "delivery/WebGLLuaLzmaBundles.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/WebGLLoginLog.h"
#include "delivery/PackMembers.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

using Bundle = WebGLLuaLzmaBundles::LuaLzmaBundle;

namespace {

constexpr int32_t keptSize = 5120;  // what isn't worth moving
constexpr float takenShare = 0.5f;

}  // namespace

std::optional<std::string_view> Bundle::LoadLuaBytes(const std::string& luaName) {
    auto found = headerDic.find(luaName);
    if (found == headerDic.end()) {
        engine::LogError(
            base::Format("[WebGLLuaLzmaBundles] LoadLuaBytes Error，{0} 不在{1}包里", luaName, name));
        return {};
    }
    Header& header = found->second;
    // Taken once only: after a compaction the bytes of a taken script are gone and its offset is
    // stale.
    if (header.loaded) {
        engine::LogError(base::Format("[WebGLLuaLzmaBundles] BigBug！！！重复加载lua文件，{0}", luaName));
        return {};
    }
    if (clearState == ClearState::Destroy) return {};
    header.loaded = true;
    costSize += header.size;
    // A view into the pack's buffer, to be used or copied before a compaction or Dispose releases
    // that buffer. Offsets count from the end of the head.
    return base::ByteReader(pack.payload)
        .Part(headEndPos + int64_t(header.offset), header.size)
        .Text(header.size);
}

void Bundle::ReleaseLoadedBuffer(DestroyType destroyType) {
    if (clearState != ClearState::WaitRelease) return;
    // Changed first, so this runs once; it compacts whatever share was taken.
    clearState = ClearState::WaitCompaction;
    ClearLoadedBuffer(destroyType, "ReleaseLoadedBuffer");
}

void Bundle::TryCompactionBuffer() {
    if (clearState != ClearState::WaitCompaction || totalSize <= keptSize) return;
    // With `totalSize` at 100,000, a `costSize` of 50,000 isn't enough, 50,001 is. The check above
    // also keeps 0 out of the division.
    if (float(costSize) / float(totalSize) > takenShare)
        ClearLoadedBuffer(DestroyType::Immediate, "TryCompactionBuffer");
}

void Bundle::Dispose(DestroyType destroyType) {
    clearState = ClearState::Destroy;
    pack.payload = {};
    pack.buffer.Release(destroyType);
}

// Moves the head and the scripts not taken yet into a buffer of their own size. The moved head keeps its old
// offsets; only `headerDic` knows the new ones.
void Bundle::ClearLoadedBuffer(DestroyType destroyType, const char* reason) {
    const int32_t oldSize = pack.buffer->length;
    int32_t newSize = headEndPos;
    for (const auto& [luaName, header] : headerDic)
        if (!header.loaded) newSize += header.size;
    BufferHandle moved = WebGLSharedBuffers::Allocate(newSize, base::Format("LuaBuffer_{0}", name));
    uint8_t* const start = moved->bytes.get();
    uint8_t* end = std::ranges::copy(pack.payload.first(size_t(headEndPos)), start).out;
    for (const std::string& luaName : luaNames) {
        Header& header = headerDic[luaName];
        if (header.loaded) continue;
        auto script = pack.payload.subspan(size_t(headEndPos) + size_t(header.offset), size_t(header.size));
        // Must follow the read above, which needs the old offset. With a head of 100 bytes, a
        // taken script of 10 and one left of 20 behind it, the latter is read at 110, written at
        // 100 and gets offset 0 instead of 10.
        header.offset = int32_t(end - start) - headEndPos;
        end = std::ranges::copy(script, end).out;
    }
    totalSize = newSize - headEndPos;
    costSize = 0;
    pack.payload = moved->Content();
    // After the swap `moved` holds the old buffer, and it is this one that gets released.
    std::swap(pack.buffer, moved);
    moved.Release(destroyType);
    if (MemoryHooks::AddMemoryLog)
        MemoryHooks::AddMemoryLog(
            base::Format("[WebGLLuaLzmaBundles] ClearLoadedBuffer， {0} # {1}:  {2}kb=>{3}kb，内存节省{4}m",
                         reason, name, oldSize / 1024, newSize / 1024, (oldSize - newSize) / 1048576));
}

std::shared_ptr<Bundle> WebGLLuaLzmaBundles::ReadLzma(const std::string& lzmaName, const std::string& md5,
                                                      BufferHandle download, const std::string& filePath,
                                                      bool useFixedDecompressSize, bool cacheable) {
    const float startTime = engine::Current().time.Realtime();
    auto pack = OpenPack(
        std::move(download),
        {.bufferName = base::Format("Decompress_{0}", lzmaName),
         .bufferType = useFixedDecompressSize ? BufferSizeType::Dynamic : BufferSizeType::LuaDecompressBr,
         .sizeError = base::Format("[WebGLLuaLzmaBundles] ReadLzma Fail, 大小不一致， {0}, ", lzmaName),
         .hostName = cacheable ? base::Format("{0}_{1}", lzmaName, md5) : std::string(),
         .hostPath = filePath});
    if (!pack) return nullptr;
    auto members = ReadPackMembers(pack->payload, &base::ByteReader::Text32);
    if (!members) {
        engine::LogError(
            base::Format("[WebGLLuaLzmaBundles] ReadLzma Fail, the head is damaged, {0}", lzmaName));
        return nullptr;
    }

    auto bundle = std::make_shared<LuaLzmaBundle>();
    bundle->name = lzmaName;
    bundle->headEndPos = members->headEndPos;
    for (const PackMember& script : members->list) {
        const auto size = int32_t(script.bytes.size());
        // The first of two equal names wins. The second must stay out of `luaNames` too, or
        // ClearLoadedBuffer would copy more than the size it has counted from `headerDic`.
        if (!bundle->headerDic.emplace(script.name, LuaLzmaBundle::Header{script.offset, size, false}).second)
            continue;
        bundle->luaNames.emplace_back(script.name);
        bundle->totalSize += size;
    }
    bundle->clearState = useFixedDecompressSize ? LuaLzmaBundle::ClearState::WaitCompaction
                                                : LuaLzmaBundle::ClearState::WaitRelease;
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(base::Format(
            "[WebGLLuaLzmaBundles] ReadLzma，{0},  解压大小：{1}m => {2}m, Cost: {3}s ", lzmaName,
            float(pack->packSize) / 1024 / 1024, float(pack->payload.size()) / 1024 / 1024,
            engine::Current().time.Realtime() - startTime));
    // Before the move below, which takes the contents of `pack` away.
    if (cacheable) OfferToHost(*pack, lzmaName, md5);
    bundle->pack = std::move(*pack);
    return bundle;
}

}  // namespace QelEngine::WebGL
