/*
 * Lends out byte arrays and takes them back for reuse. Take looks for a free buffer of exactly the
 * wanted size and makes one only if there is none; the BufferHandle it returns brings the buffer
 * back through Release, which either destroys it or leaves it free in the pool. Update and
 * DestroyAllUnused later remove free buffers that were released with Delay. Totals and log follow
 * each of these steps.
 */
#include "delivery/WebGLSharedBuffers.h"

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/QELTime.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

using State = SharedBuffer::State;

static constexpr int32_t MiB = 1 << 20;
static constexpr float DelaySeconds = 60;
// In the order of BufferSizeType, as are the names below. The zeros belong to the classes whose
// size comes from the request or the wrapped bytes.
static constexpr std::array<int32_t, size_t(BufferSizeType::MaxCount)> DefaultSizes{0,       0,   3 * MiB,
                                                                                    3 * MiB, MiB, MiB};
static constexpr const char* SizeTypeNames[] = {
    "Dynamic", "Zero", "CompressBr", "ABDecompressBr", "LuaDecompressBr", "AssetBundle"};

namespace {

struct Pool {
    bool isInitialized = false;
    std::vector<std::shared_ptr<SharedBuffer>> buffers;  // in the order of making
    size_t loopIndex = 0;
    WebGLSharedBuffers::Totals totals;
    std::string log;  // while the memory profile collects
};

Pool pool;
std::array<int32_t, size_t(BufferSizeType::MaxCount)> bufferSizes = DefaultSizes;  // until the next start

template <class... A>
void Log(const char* text, const A&... values) {
    if (MemoryHooks::AddMemoryLog)
        pool.log += base::Format("[{0}]{1}\n", QELTime::GetFrameTime(), base::Format(text, values...));
}

void LogBuffer(const char* what, const SharedBuffer& buffer) {
    const auto& totals = pool.totals;
    Log("{0}name={1}, size={2}m, using={3}m, total={4}m, allocated={5}m", what, buffer.name,
        buffer.size / MiB, totals.usingBufferSize / MiB, totals.totalBufferSize / MiB,
        totals.allocatedSize / MiB);
}

}  // namespace

void BufferHandle::Release(DestroyType disposeType) {
    // The handle is emptied first, so a second release or the destructor does nothing. The local
    // pointer keeps the buffer alive while the pool may be erasing its own.
    if (auto released = std::exchange(buffer, nullptr))
        WebGLSharedBuffers::Release(released.get(), disposeType);
}

void WebGLSharedBuffers::Initialize() {
    pool.isInitialized = true;
    bufferSizes = DefaultSizes;
}

// Their holders keep the buffers they have; giving those back means nothing any more.
void WebGLSharedBuffers::OnGameStop() {
    Pool old = std::exchange(pool, {});
    // Without this mark a late release would be subtracted from the new pool's totals, which never
    // counted the buffer.
    for (const auto& buffer : old.buffers) buffer->state = State::None;
}

// One buffer a call is looked at, each in turn.
void WebGLSharedBuffers::Update() {
    if (!pool.isInitialized || pool.buffers.empty()) return;
    if (pool.loopIndex >= pool.buffers.size()) pool.loopIndex = 0;
    // With ten buffers each comes up about every tenth call, so a free one may outlive its 60 s.
    SharedBuffer& buffer = *pool.buffers[pool.loopIndex++];
    if (buffer.state == State::Free && buffer.disposeType == DestroyType::Delay &&
        QELTime::GetFrameTime() - buffer.lastReleaseTime > DelaySeconds)
        Destroy(buffer);
}

static BufferHandle Take(int32_t size, BufferSizeType sizeType, const std::string& name) {
    size = std::max(size, 0);
    auto found = std::find_if(pool.buffers.begin(), pool.buffers.end(), [=](const auto& buffer) {
        // The class isn't compared: a free 3 MiB buffer made for a Dynamic request also serves
        // CompressBr, and takes on that class below.
        return buffer->state == State::Free && buffer->size == size;
    });
    std::shared_ptr<SharedBuffer> buffer;
    const bool isReused = found != pool.buffers.end();
    if (isReused) {
        buffer = *found;
    } else {
        buffer = pool.buffers.emplace_back(std::make_shared<SharedBuffer>());
        // The bytes are left uninitialised, and a reused buffer still has its old content, so a
        // holder must write before it reads.
        buffer->bytes = std::make_shared_for_overwrite<uint8_t[]>(size_t(size));
        buffer->size = size;
        pool.totals.totalBufferSize += size;
        pool.totals.allocatedSize += size;
        if (sizeType != BufferSizeType::Dynamic) pool.totals.allocatedFixedSize += size;
    }
    buffer->name = name;
    buffer->sizeType = sizeType;
    buffer->state = State::Using;
    buffer->length = size;
    pool.totals.usingBufferSize += size;
    LogBuffer(isReused ? "【复用】" : "【分配】", *buffer);
    return BufferHandle(std::move(buffer));
}

BufferHandle WebGLSharedBuffers::Allocate(int32_t size, const std::string& name) {
    return Take(size, BufferSizeType::Dynamic, name);
}
BufferHandle WebGLSharedBuffers::Allocate(BufferSizeType sizeType, const std::string& name) {
    return Take(GetBufferSize(sizeType), sizeType, name);
}

BufferHandle WebGLSharedBuffers::Wrap(std::shared_ptr<std::vector<uint8_t>> bytes, const std::string& name) {
    BufferHandle buffer = Take(0, BufferSizeType::Zero, name);
    buffer->length = int32_t(bytes->size());
    // Read before the move, because the order of the constructor's arguments isn't fixed and
    // `bytes` may be null by then. The new pointer shares ownership of the vector but points at
    // its data, so the vector must not be resized while wrapped. Capacity stays 0, which keeps
    // these bytes out of the totals.
    uint8_t* first = bytes->data();
    buffer->bytes = std::shared_ptr<uint8_t[]>(std::move(bytes), first);
    return buffer;
}

void WebGLSharedBuffers::Release(SharedBuffer* buffer, DestroyType disposeType) {
    static constexpr const char* StateNames[] = {"None", "Using", "Free", "Destroy"};
    if (!buffer || buffer->state == State::None) return;
    if (buffer->state != State::Using)
        return engine::LogError(base::Format("回收: BigBug!!!: 重复释放: {0}, {1}", buffer->name,
                                             StateNames[int(buffer->state)]));
    buffer->state = State::Free;
    // A wrapping buffer is never kept, whatever was asked: it would hold on to somebody else's
    // bytes.
    buffer->disposeType = buffer->sizeType == BufferSizeType::Zero ? DestroyType::Immediate : disposeType;
    buffer->lastReleaseTime = QELTime::GetFrameTime();
    pool.totals.usingBufferSize -= buffer->size;
    LogBuffer("【回收】 ", *buffer);
    if (buffer->disposeType == DestroyType::Immediate) Destroy(*buffer);
}

void WebGLSharedBuffers::Destroy(SharedBuffer& buffer) {
    pool.totals.totalBufferSize -= buffer.size;
    buffer.state = State::Destroy;
    LogBuffer("【释放】内存回Mono: ", buffer);
    // Comes last, because the pool may hold the only reference and the log line above still reads
    // the buffer.
    std::erase_if(pool.buffers, [&](const auto& known) { return known.get() == &buffer; });
}

void WebGLSharedBuffers::SetBufferSize(BufferSizeType sizeType, int32_t size) {
    int32_t& current = bufferSizes[size_t(sizeType)];
    // After a raise from 3 to 4 MiB, free 3 MiB buffers no longer match requests of this class.
    // Those released with Delay leave in time; others wait for a request of exactly their size.
    if (size <= current) return;
    current = size;
    Log("【设置】 sizeType={0}, size={1}m", SizeTypeNames[size_t(sizeType)], size / MiB);
}
int32_t WebGLSharedBuffers::GetBufferSize(BufferSizeType sizeType) { return bufferSizes[size_t(sizeType)]; }

void WebGLSharedBuffers::DestroyAllUnused() {
    // Walks a copy, since Destroy erases from the pool's own list. The 60 s are not waited for
    // here.
    for (const auto& buffer : std::vector(pool.buffers))
        if (buffer->state == State::Free && buffer->disposeType == DestroyType::Delay) Destroy(*buffer);
}

static std::string GetLogContent() {
    static constexpr const char* DisposeNames[] = {"Immediate", "Delay", "DonotDestory"};
    std::string inUse, free;
    for (const auto& buffer : pool.buffers)
        if (buffer->state == State::Using)
            inUse += base::Format("{0}, {1}m\n", buffer->name, buffer->size / MiB);
        else
            free += base::Format("{0}, {1}m, {2}\n", buffer->name, buffer->size / MiB,
                                 DisposeNames[int(buffer->disposeType)]);
    return pool.log + "\n正在使用:\n" + inUse + "\n池中但未释放:\n" + free;
}

void WebGLSharedBuffers::TryCompleteLoginLog() {
    // The log isn't emptied, so a second call hands over the same history again.
    if (MemoryHooks::AddMemoryLog) MemoryHooks::AddMemoryLog(GetLogContent());
}

const WebGLSharedBuffers::Totals& WebGLSharedBuffers::GetTotals() { return pool.totals; }

}  // namespace QelEngine::WebGL
