/*
 * Keeps a table of the known resource packs and turns a downloaded pack into archives in the
 * bundle cache. Both ways of reading share one path: Begin opens the pack and lists its members,
 * LoadNext puts one uncached member at a time through a shared buffer, and Complete gives the
 * buffers back and marks the pack as read. The blocking read runs that path within one call, while
 * the asynchronous one queues it for Update, which spreads it over frames.
 */
#include "delivery/WebGLLzmaBundles.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <unordered_map>
#include <utility>

#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/WebGLLoginLog.h"
#include "delivery/OpenPack.h"
#include "delivery/PackMembers.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

namespace {

constexpr int loadsPerFrame = 3;
constexpr float holdTime = 300;  // seconds an archive waits in the cache for its first user

// A pack being read.
struct Reading {
    std::string lzmaName, md5, filePath;
    float startTime = 0;
    OpenedPack pack;
    std::vector<PackMember> members;
    size_t next = 0;
    BufferHandle abBuffer;
    std::function<void()> callback;
};

struct State {
    bool isInitialized = false;
    std::unordered_map<std::string, std::shared_ptr<WebGLLzmaBundles::LzmaItem>> lzmaDic;
    std::deque<Reading> loadABQueue;
};

State state;

WebGLLzmaBundles::LzmaItem* Find(const std::string& lzmaName) {
    auto found = state.lzmaDic.find(lzmaName);
    return found == state.lzmaDic.end() ? nullptr : found->second.get();
}

// Null at the end of what can be read.
std::shared_ptr<WebGLLzmaBundles::LzmaItem> ReadItem(base::ByteReader& section) {
    // Braces make the reads run left to right, in the order of the fields; as arguments in round
    // brackets they could run in any order.
    WebGLLzmaBundles::LzmaItem item{
        std::string(section.Text16()), std::string(section.Text16()), section.I32(), {}, false};
    // A damaged count can't keep the loop going: it ends at the first read that fails.
    for (int32_t count = section.I32(); count > 0 && section.Ok(); --count)
        item.abNameList.emplace_back(section.Text16());
    if (item.lzmaName.empty()) section.Fail();
    if (!section.Ok()) return nullptr;
    item.valid = item.size > 0;
    return std::make_shared<WebGLLzmaBundles::LzmaItem>(std::move(item));
}

std::optional<Reading> Begin(const std::string& lzmaName, const std::string& md5, BufferHandle download,
                             const std::string& filePath) {
    const float startTime = engine::Current().time.Realtime();
    auto pack = OpenPack(std::move(download),
                         {.bufferName = base::Format("Decompress_{0}", lzmaName),
                          .bufferType = BufferSizeType::ABDecompressBr,
                          .sizeError = "[WebGLLzmaBundles] ReadLzmaAndLoadAB Fail, 大小不一致， ",
                          .hostName = base::Format("{0}_{1}", lzmaName, md5),
                          .hostPath = filePath});
    if (!pack) return {};
    auto members = ReadPackMembers(pack->payload, &base::ByteReader::Text16);
    if (!members) {
        engine::LogError(
            base::Format("[WebGLLzmaBundles] ReadLzmaAndLoadAB Fail, the head is damaged, {0}", lzmaName));
        return {};
    }

    int32_t largest = 0;
    for (const PackMember& member : members->list) largest = std::max(largest, int32_t(member.bytes.size()));
    const int32_t size = WebGLSharedBuffers::GetBufferSize(BufferSizeType::AssetBundle);
    // The size must be raised before the Allocate below, which takes it as it is then. LoadNext
    // copies without a check of its own and relies on this: with 1 MiB set and a largest member of
    // 1.5 MiB, the buffer has 1572864 bytes.
    if (largest >= size) {
        engine::LogError(
            base::Format("[WebGLLzmaBundles] 解压后的的AB文件过大，检查是否有问题！{0}， {1},  {2}，执行扩容",
                         lzmaName, largest, size));
        WebGLSharedBuffers::SetBufferSize(BufferSizeType::AssetBundle, largest);
    }
    return Reading{lzmaName,
                   md5,
                   filePath,
                   startTime,
                   std::move(*pack),
                   std::move(members->list),
                   0,
                   WebGLSharedBuffers::Allocate(BufferSizeType::AssetBundle, "LoadABInLzma"),
                   nullptr};
}

void LoadMember(const std::string& lzmaName, const std::string& abName, std::span<const uint8_t> bytes,
                const std::string& packFile) {
    auto archive = engine::Archive::Open(bytes);
    if (!archive) return;  // it will be fetched by itself
    // The archive goes into the cache first, since the calls after it refer to it by name. Its
    // release is delayed by holdTime, here 300 s.
    WebGLBundleCache::CacheAssetBundle(abName, archive, int32_t(bytes.size()), packFile);
    WebGLBundleCache::GetAssetBundle(abName);
    WebGLBundleCache::DelayReleaseAssetBundle(abName, holdTime, true);
    DownloadHooks::OnUnCompressLzma(lzmaName, abName, int32_t(bytes.size()));
}

// The cached archive is damaged and fetched again; whichever copy comes first will do.
void Mend(engine::Archive& cached, std::span<const uint8_t> bytes) {
    if (const auto copy = engine::Archive::Open(bytes)) cached.Renew(*copy);
}

// Loads the next archive that isn't cached yet. False when there was none.
bool LoadNext(Reading& reading) {
    // The index moves on before the member is handled, so one that fails to open isn't tried
    // twice. Cached members are passed over within the same call. True only says that an uncached
    // member was used up, even if its archive didn't open.
    while (reading.next < reading.members.size()) {
        const PackMember& member = reading.members[reading.next++];
        const std::string abName(member.name);
        if (const auto cached = WebGLBundleCache::PeekAssetBundle(abName)) {
            if (WebGLLoadUtility::IsOnItsWay(abName)) Mend(*cached, member.bytes);
            continue;
        }
        // Content() spans `length` and not the capacity; without this, leftover bytes of the
        // buffer would be handed over behind the archive.
        reading.abBuffer->length = int32_t(member.bytes.size());
        std::ranges::copy(member.bytes, reading.abBuffer->bytes.get());
        LoadMember(reading.lzmaName, abName, reading.abBuffer->Content(), reading.filePath);
        return true;
    }
    return false;
}

void Complete(Reading reading) {
    if (!state.isInitialized) return;
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(base::Format(
            "[WebGLLzmaBundles] ReadLzmaAndLoadAB complete，{0},  解压大小：{1}m => {2}m, cost: {3}s",
            reading.lzmaName, float(reading.pack.packSize) / 1024 / 1024,
            float(reading.pack.payload.size()) / 1024 / 1024,
            engine::Current().time.Realtime() - reading.startTime));
    reading.abBuffer.Release(DestroyType::Delay);
    OfferToHost(reading.pack, reading.lzmaName, reading.md5);
    WebGLLzmaBundles::InvalidLzmaItem(reading.lzmaName);
    reading.pack.buffer.Release(DestroyType::Delay);
    // Comes last, so the callback finds the pack marked as read and its buffers released.
    if (reading.callback) reading.callback();
}

}  // namespace

void WebGLLzmaBundles::Initialize() { state.isInitialized = true; }

// The fresh state is in place before the old readings are destroyed. Their handles then release
// the buffers at once, without the delay that Complete asks for.
void WebGLLzmaBundles::OnGameStop() { auto old = std::exchange(state, {}); }

void WebGLLzmaBundles::Update() {
    if (!state.isInitialized) return;
    for (int i = 0; i < loadsPerFrame && !state.loadABQueue.empty(); ++i) {
        Reading& reading = state.loadABQueue.front();
        LoadNext(reading);
        // With five uncached members, the first frame loads three and the second two. The fifth
        // ends the pack in the same step, which leaves the third step to the next pack in the
        // queue. A pack without members ends after one step.
        if (reading.next < reading.members.size()) continue;
        // Moved out and popped first: the callback may queue another read or stop the game, and
        // must not find this reading still at the front.
        Reading done = std::move(reading);
        state.loadABQueue.pop_front();
        Complete(std::move(done));
    }
}

bool WebGLLzmaBundles::ReadLzmaInfoInBuffer(base::ByteReader section) {
    // Drops all earlier entries, so the other table, which only adds, has to be read after this
    // one.
    state.lzmaDic.clear();
    state.lzmaDic.reserve(section.Capacity(section.I32(), 12));
    int32_t largest = 0;
    // Goes by the bytes left; the count above only reserves room. After a damaged record the
    // entries before it stay, though the result is false.
    while (section.Left() > 0) {
        auto item = ReadItem(section);
        if (!item) break;
        if (item->size < largestPack) largest = std::max(largest, item->size);
        WebGLAssetBundleManifest::AddLzma(item);
        state.lzmaDic.emplace(item->lzmaName, item);
    }
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::CompressBr, largest);
    return section.Ok();
}

bool WebGLLzmaBundles::ReadUILodLzmaInfoInBuffer(base::ByteReader section) {
    // Here the count decides. A name that is in the table already keeps its entry, and neither the
    // manifest nor the buffer size is touched.
    for (int32_t count = section.I32(); count > 0; --count) {
        auto item = ReadItem(section);
        if (!item) break;
        state.lzmaDic.emplace(item->lzmaName, item);
    }
    return section.Ok();
}

bool WebGLLzmaBundles::ReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5,
                                         BufferHandle pack, const std::string& filePath) {
    auto reading = Begin(lzmaName, md5, std::move(pack), filePath);
    if (!reading) return false;
    while (LoadNext(*reading)) {
    }
    Complete(std::move(*reading));
    return true;
}

bool WebGLLzmaBundles::AsyncReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5,
                                              BufferHandle pack, const std::string& filePath,
                                              std::function<void()> readCompleteCallback) {
    auto reading = Begin(lzmaName, md5, std::move(pack), filePath);
    if (!reading) return false;
    reading->callback = std::move(readCompleteCallback);
    state.loadABQueue.push_back(std::move(*reading));
    return true;
}

std::string WebGLLzmaBundles::GetLzmaMd5(const std::string& lzmaName) {
    // This pack bypasses the table: the asset version stands in for its md5, with or without an
    // entry.
    if (lzmaName == initResLzma) return WebGLUpdateUrl::GetAssetVersion();
    const LzmaItem* item = Find(lzmaName);
    return item ? item->md5 : std::string();
}

int32_t WebGLLzmaBundles::GetLzmaSize(const std::string& lzmaName) {
    const LzmaItem* item = Find(lzmaName);
    return item ? item->size : 0;
}

std::string WebGLLzmaBundles::GetFirstABName(const std::string& lzmaName) {
    const LzmaItem* item = Find(lzmaName);
    return item && !item->abNameList.empty() ? item->abNameList.front() : std::string();
}

const std::vector<std::string>* WebGLLzmaBundles::GetAllABName(const std::string& lzmaName) {
    const LzmaItem* item = Find(lzmaName);
    // The list belongs to the entry, so the pointer must not be kept across a new reading of the
    // table or OnGameStop.
    return item ? &item->abNameList : nullptr;
}

bool WebGLLzmaBundles::IsValid(const std::string& lzmaName) {
    const LzmaItem* item = Find(lzmaName);
    return item && item->valid;
}

void WebGLLzmaBundles::InvalidLzmaItem(const std::string& lzmaName) {
    // Only the flag changes; size, md5 and names can still be asked for. A pack that failed to
    // open never gets here and stays worth fetching.
    if (LzmaItem* item = Find(lzmaName)) item->valid = false;
}

}  // namespace QelEngine::WebGL
