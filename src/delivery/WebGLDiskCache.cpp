/*
 * Picks a cache mode from the role's level and sends it, with the write limits, to the bound
 * callback. OnRoleLevelChange and OnEnterGameScene both work the mode out anew through
 * CaclCacheMode, which also sets the interval sent with it. The settings sit in one state that
 * OnGameStop resets; the callback is kept outside it.
 */
#include "delivery/WebGLDiskCache.h"

#include <utility>

#include "core/WebGLGameEngineEvent.h"
#include "delivery/WebGLMemory.h"

namespace QelEngine::WebGL {

using CacheMode = WebGLDiskCache::CacheMode;

namespace {

struct State {
    CacheMode curCacheMode = CacheMode::AllSave;
    float cacheInterval = 0;  // sent with the mode
    bool useInterval = false;
    float interval = 1;
    int32_t maxCacheCount = 20;
    int32_t maxCountPerFrame = 3;
};

State state;
WebGLDiskCache::SetDiskCacheMode setDiskCacheMode;

CacheMode CaclCacheMode() {
    static constexpr std::pair<int32_t, CacheMode> ModesUpToLevel[] = {
        {30, CacheMode::AllDonotSave},
        {50, CacheMode::DonotSave_AllUI_Actor_Effect},
        {70, CacheMode::DonotSave_UIIcon_Actor_Effect},
        {90, CacheMode::DonotSave_Actor_Effect},
        {100, CacheMode::DonotSave_Effect}};
    using Event = WebGLGameEngineEvent;
    state.cacheInterval = 0;
    if (WebGLMemory::memoryCapacity == MemoryCapacity::Low ||
        Event::loginStepAction <= Event::LoginStepAction::LoginStep_CloseLoginView)
        return CacheMode::AllSave;
    // The first bound not below the level wins: level 60 passes 30 and 50 and stops at 70. Above
    // 100 no row fits and everything is saved.
    for (auto [level, mode] : ModesUpToLevel)
        if (Event::roleLevel <= level) return mode;
    if (state.useInterval) state.cacheInterval = state.interval;
    return CacheMode::AllSave;
}

void Send(float interval) {
    if (setDiskCacheMode)
        setDiskCacheMode(int32_t(state.curCacheMode), interval, state.maxCacheCount, state.maxCountPerFrame);
}

}  // namespace

void WebGLDiskCache::BindSetDiskCacheMode(SetDiskCacheMode action) { setDiskCacheMode = std::move(action); }

void WebGLDiskCache::Initialize(bool useInterval) {
    state.curCacheMode = CacheMode::AllSave;
    state.useInterval = useInterval;
}

void WebGLDiskCache::OnGameStop() { state = {}; }

void WebGLDiskCache::SetInterval(float interval, int32_t cacheCount, int32_t maxCountPerFrame) {
    state.interval = interval;
    state.maxCacheCount = cacheCount;
    state.maxCountPerFrame = maxCountPerFrame;
    // Only a zero interval goes out at once; other values wait for the next send.
    if (interval == 0) Send(0);
}

void WebGLDiskCache::OnRoleLevelChange() {
    CacheMode mode = CaclCacheMode();
    // The new mode must be stored before Send, which reads it from the state.
    if (std::exchange(state.curCacheMode, mode) != mode) Send(state.cacheInterval);
}

void WebGLDiskCache::OnEnterGameScene() {
    OnRoleLevelChange();
    // Sent even when the mode did not change.
    Send(state.cacheInterval);
}

}  // namespace QelEngine::WebGL
