/*
 * Measures the memory in use once a second and sorts it into a state, from which the pools learn
 * what they may keep. Update adds the process's memory to the estimated graphics memory, compares
 * the sum with the thresholds of the device's class, and derives the state, the kill percentage
 * and the unload flag; the IsNeed queries only read these. Separately, bytes are counted by tag
 * against budgets of their own. Initialize picks the tables from memoryCapacity, so that must be
 * set before it.
 */
#include "delivery/WebGLMemory.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "base/Format.h"
#include "core/QELTime.h"
#include "engine/Engine.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

static constexpr int64_t MiB = 1 << 20;
static constexpr size_t StateCount = size_t(MemoryState::Crash) + 1;
static constexpr size_t TagCount = size_t(MemoryTag::MaxCount);

// In MiB, by the device's class, then by the state or the tag.
static constexpr int32_t Thresholds[][StateCount] = {
    {0, 600, 800, 1200}, {0, 300, 360, 450}, {0, 240, 300, 350}};
// A tag added to the enum needs a column in each row: a missing one would be 0, and the tag would
// count as warming without any bytes. The first column is never compared, since IsCounted turns
// Defualt away.
static constexpr int32_t TagBudgets[][TagCount] = {
    {999, 60, 80, 60, 40, 60, 100}, {999, 30, 40, 30, 30, 50, 60}, {999, 15, 20, 10, 10, 10, 25}};

static constexpr float KillLessHpPercents[StateCount + 1] = {0, 0, 0.3f, 0.8f, 0.95f};

namespace {

struct State {
    bool isInitialized = false;
    float nextCheckMemTime = 0;
    bool isNeedUnloadAsset = false;
    float unloadEndTime = 0;
    float nextUnloadAllUnUseTime = 0;  // 0: none is pending
    int32_t unloadAllUnUseTimes = 0;
};

State state;
// These hold from one start to the next.
const int32_t* memThresholds = Thresholds[size_t(MemoryCapacity::Low)];
const int32_t* memoryTagWarmingSizeMbs = TagBudgets[size_t(MemoryCapacity::Low)];
std::array<int64_t, TagCount> memoryTagSizeBytes{};

}  // namespace

void WebGLMemory::Initialize() {
    state.isInitialized = true;
    memThresholds = Thresholds[size_t(memoryCapacity)];
    memoryTagWarmingSizeMbs = TagBudgets[size_t(memoryCapacity)];
    // Cleared here and not in OnGameStop, so bytes given back between a stop and the next start
    // don't push the new counts below zero.
    memoryTagSizeBytes = {};
}

void WebGLMemory::OnGameStop() {
    state = {};
    memoryState = MemoryState::Safe;
    curKillLessHpPercent = 0;
    graphicMem = 0;
}

// ---- the check ----------------------------------------------------------------------------------

static float KillPercent(MemoryState at, int32_t memMb) {
    // The percentage climbs over the first 30 MiB beyond the state's threshold and then holds
    // until the next state. With thresholds of 300, 360 and 450, 375 MiB is Dangerous and half the
    // climb is done: 0.3 + 0.5 * 0.5 gives 0.55.
    size_t s = size_t(at);
    float part = std::min(float(memMb - memThresholds[s]) / 30, 1.0f);
    return KillLessHpPercents[s] + (KillLessHpPercents[s + 1] - KillLessHpPercents[s]) * part;
}

// Staying beyond the last threshold sweeps everything unused, after 5 s and then every 15 s.
static void UpdateCrash(float now, int32_t memMb) {
    if (WebGLMemory::memoryState != MemoryState::Crash) {
        // Leaving the state for a single check disarms the timer, so the next time waits the full
        // 5 s again.
        state.nextUnloadAllUnUseTime = 0;
    } else if (state.nextUnloadAllUnUseTime == 0) {
        state.nextUnloadAllUnUseTime = now + 5;
    } else if (now >= state.nextUnloadAllUnUseTime) {
        state.nextUnloadAllUnUseTime = now + 15;
        engine::Current().UnloadUnusedAssets();
        engine::LogError(
            base::Format("[WebGLMemory] UpdateCrash，达到崩溃值 {0}/{1}，UnloadUnusedAssets：{2}次", memMb,
                         memThresholds[size_t(MemoryState::Crash)], ++state.unloadAllUnUseTimes));
    }
}

void WebGLMemory::Update() {
    float now = QELTime::GetFrameTime();
    if (!state.isInitialized || now < state.nextCheckMemTime) return;
    state.nextCheckMemTime = now + 1;

    const engine::Device& device = engine::Current().device;
    reserveMem = device.reservedMemory();
    monoMem = device.heapMemory();
    curMemMb = int32_t((reserveMem + graphicMem) / MiB);

    size_t reached = StateCount - 1;
    while (reached > 0 && curMemMb < memThresholds[reached]) --reached;
    memoryState = MemoryState(reached);
    curKillLessHpPercent = KillPercent(memoryState, curMemMb);

    // Unloading goes on for a while after the last check that wasn't Safe: with that one at 100 s,
    // the flag still holds at 104 s and falls at 105 s. In that tail the state is already Safe, so
    // only the Normal policy passes IsNeedUnloadAsset.
    if (memoryState != MemoryState::Safe) state.unloadEndTime = now + 5;
    state.isNeedUnloadAsset = now < state.unloadEndTime;
    if (!state.isNeedUnloadAsset) state.unloadEndTime = 0;
    UpdateCrash(now, curMemMb);
}

bool WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy unloadPolicy) {
    // The cast relies on both enums numbering their policies alike.
    return state.isNeedUnloadAsset && IsNeedDestroy(GoDestroyPolicy(unloadPolicy));
}

// A policy's number is the state from which it allows it; the last one has none.
bool WebGLMemory::IsNeedDestroy(GoDestroyPolicy destroyPolicy) {
    // NotDestroy has the same number as Crash, 3, so without the first test it would allow
    // destruction in that state.
    return destroyPolicy != GoDestroyPolicy::NotDestroy && int32_t(memoryState) >= int32_t(destroyPolicy);
}

// ---- bytes by tag -------------------------------------------------------------------------------

static bool IsCounted(MemoryTag memoryTag) {
    return memoryTag > MemoryTag::Defualt && memoryTag < MemoryTag::MaxCount;
}

void WebGLMemory::IncMemoryTagSize(MemoryTag memoryTag, int32_t size, const std::string&) {
    if (IsCounted(memoryTag)) memoryTagSizeBytes[size_t(memoryTag)] += size;
}
void WebGLMemory::DecMemoryTagSize(MemoryTag memoryTag, int32_t size, const std::string&) {
    if (IsCounted(memoryTag)) memoryTagSizeBytes[size_t(memoryTag)] -= size;
}

static int32_t ToInt32(int64_t value) {
    using Limits = std::numeric_limits<int32_t>;
    return int32_t(std::clamp<int64_t>(value, Limits::min(), Limits::max()));
}

int32_t WebGLMemory::GetMemoryTagSize(MemoryTag memoryTag) {
    return IsCounted(memoryTag) ? ToInt32(memoryTagSizeBytes[size_t(memoryTag)]) : 0;
}

bool WebGLMemory::IsMemoryTagWarming(MemoryTag memoryTag) {
    // Reaching the budget is enough: one of 60 warms from 62914560 bytes on.
    return IsCounted(memoryTag) &&
           memoryTagSizeBytes[size_t(memoryTag)] >= memoryTagWarmingSizeMbs[size_t(memoryTag)] * MiB;
}

// ---- estimates ----------------------------------------------------------------------------------

static int64_t BitsPerPixel(engine::RenderTextureFormat format) {
    using enum engine::RenderTextureFormat;
    switch (format) {
        case R8:
            return 8;
        case Depth:
        case RGB565:
        case ARGB4444:
        case ARGB1555:
        case RHalf:
        case R16:
            return 16;
        case ARGBHalf:
        case DefaultHDR:
        case ARGB64:
        case RGBAUShort:
            return 64;
        case ARGBFloat:
        case ARGBInt:
            return 128;
        default:
            return 32;
    }
}

static int64_t TextureBits(const engine::Texture& texture) {
    using enum engine::TextureFormat;
    int64_t pixels = int64_t(texture.width) * texture.height;
    switch (texture.format) {
        case RGBA32:
        case ARGB32:
            return pixels * 32;
        // A block takes 128 bits whatever its area, and the division drops a partial block: 100 x
        // 100 pixels in 8x8 make 156 blocks, which is 19968 bits or 2496 bytes.
        case ASTC_4x4:
            return pixels / 16 * 128;
        case ASTC_5x5:
            return pixels / 25 * 128;
        case ASTC_8x8:
            return pixels / 64 * 128;
        case ASTC_10x10:
            return pixels / 100 * 128;
        case ASTC_12x12:
            return pixels / 144 * 128;
        default:
            return pixels / 36 * 128;
    }
}

int32_t WebGLMemory::CalcAssetMemSize(const engine::Ref<engine::Object>& asset) {
    if (auto target = engine::Cast<engine::RenderTexture>(asset))
        return ToInt32(int64_t(target->width) * target->height * BitsPerPixel(target->colorFormat) / 8);
    if (auto sprite = engine::Cast<engine::Sprite>(asset)) return CalcAssetMemSize(sprite->texture);
    int64_t bits = 0;
    // Compares the exact type, so an object of a type derived from Texture doesn't enter here.
    // What matches no branch at all is estimated at 0.
    if (asset && &asset->Type() == &engine::Texture::Info) {
        const auto& texture = static_cast<const engine::Texture&>(*asset);
        bits = TextureBits(texture);
        if (texture.mipmapCount >= 2) bits = int64_t(float(bits) * 1.35f);
    } else if (auto mesh = engine::Cast<engine::Mesh>(asset)) {
        int64_t indexCount = mesh->indexCounts.empty() ? 0 : mesh->indexCounts.front();
        // Reckons 16 bits for an index and 128 for each attribute of a vertex: 300 indices and 100
        // vertices with 4 attributes give 4800 + 51200 bits, or 7000 bytes.
        bits = indexCount * 16 + int64_t(mesh->attributeCount) * mesh->vertexCount * 128;
    }
    return ToInt32(int64_t(std::nearbyint(double(bits) * 0.125)));
}

}  // namespace QelEngine::WebGL
