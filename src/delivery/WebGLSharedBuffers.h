// The pool of byte arrays in which downloaded and decompressed files travel, reused by their exact capacity.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace QelEngine::WebGL {

enum class BufferSizeType : int32_t {
    Dynamic,  // each request gives its own size
    Zero,     // wraps bytes that are there already
    CompressBr,
    ABDecompressBr,
    LuaDecompressBr,
    AssetBundle,
    MaxCount
};

enum class DestroyType : int32_t {
    Immediate,
    Delay,         // kept for reuse, for 60 s
    DonotDestory,  // kept until reused or the pool is reset
};

struct SharedBuffer {
    enum class State : int32_t { None, Using, Free, Destroy };  // None: no pool knows it any more

    std::string name;  // for the logs
    std::shared_ptr<uint8_t[]> bytes;
    int32_t size = 0;  // capacity it was made with; 0 for one that wraps
    BufferSizeType sizeType = BufferSizeType::Dynamic;
    State state = State::Free;
    DestroyType disposeType = DestroyType::Immediate;
    float lastReleaseTime = 0;
    int32_t length = 0;  // bytes in use

    std::span<const uint8_t> Content() const { return {bytes.get(), size_t(length)}; }
    std::span<uint8_t> Room() { return {bytes.get(), size_t(size)}; }
};

// Owns a buffer that was taken from the pool: gives it back when dropped.
class BufferHandle {
public:
    BufferHandle() = default;
    explicit BufferHandle(std::shared_ptr<SharedBuffer> b) : buffer(std::move(b)) {}
    BufferHandle(BufferHandle&&) noexcept = default;
    BufferHandle& operator=(BufferHandle&& other) noexcept {
        std::swap(buffer, other.buffer);
        other.Release();
        return *this;
    }
    ~BufferHandle() { Release(); }

    void Release(DestroyType disposeType = DestroyType::Immediate);  // harmless on an empty one

    SharedBuffer* operator->() const { return buffer.get(); }
    SharedBuffer& operator*() const { return *buffer; }
    explicit operator bool() const { return buffer != nullptr; }

private:
    std::shared_ptr<SharedBuffer> buffer;
};

class WebGLSharedBuffers {
public:
    struct Totals {  // in bytes
        int64_t usingBufferSize = 0;
        int64_t totalBufferSize = 0;     // with the free ones
        int64_t allocatedSize = 0;       // ever made
        int64_t allocatedFixedSize = 0;  // of these for the classes of fixed size
    };

    static void Initialize();
    static void OnGameStop();
    static void Update();

    static BufferHandle Allocate(int32_t size, const std::string& name);
    static BufferHandle Allocate(BufferSizeType sizeType, const std::string& name);
    // A buffer around bytes that somebody has already, without a copy.
    static BufferHandle Wrap(std::shared_ptr<std::vector<uint8_t>> bytes, const std::string& name);
    static void Release(SharedBuffer* buffer, DestroyType disposeType);

    static void SetBufferSize(BufferSizeType sizeType, int32_t size);  // only ever raises
    static int32_t GetBufferSize(BufferSizeType sizeType);
    static void DestroyAllUnused();
    static const Totals& GetTotals();

    static void TryCompleteLoginLog();  // hands the pool's history to the memory profile

private:
    static void Destroy(SharedBuffer& buffer);
};

}  // namespace QelEngine::WebGL
