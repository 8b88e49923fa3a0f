/*
 * Adds up the graphics bytes reported through OnRecordGLBufferData and, from Update, calls the
 * trigger once enough have gathered and enough time has passed. The start callback runs on
 * entering the game scene, for low memory capacity only.
 */
#include "delivery/WebGLJSGC.h"

#include <cmath>

#include "base/Numbers.h"
#include "core/QELTime.h"
#include "delivery/WebGLMemory.h"

namespace QelEngine::WebGL {

static constexpr float MinGCTime = 5;
static constexpr int64_t GCMemThreshold = 100 << 20;

namespace {

struct State {
    std::function<void()> startAction;
    std::function<void(int32_t)> triggerGCAction;
    int64_t allocateMem = 0;  // bytes since the last time
    float lastGCTime = 0;
};

State state;

}  // namespace

void WebGLJSGC::Initialize(std::function<void()> startAction, std::function<void(int32_t)> triggerGCAction) {
    state.allocateMem = 0;
    state.startAction = std::move(startAction);
    state.triggerGCAction = std::move(triggerGCAction);
}

void WebGLJSGC::OnRecordGLBufferData(int32_t glBufferDataSize) { state.allocateMem += glBufferDataSize; }

void WebGLJSGC::OnEnterGameScene() {
    if (WebGLMemory::memoryCapacity == MemoryCapacity::Low && state.startAction) state.startAction();
}

void WebGLJSGC::Update() {
    float now = QELTime::GetFrameTime();
    // Both bars must be passed; bytes keep adding up while the time bar holds.
    if (state.allocateMem < GCMemThreshold || now - state.lastGCTime < MinGCTime) return;
    // The amount goes out in millionths of the threshold: 150 MiB gives 1,500,000. The exchange
    // starts the next count at zero.
    double value = std::nearbyint(double(std::exchange(state.allocateMem, 0)) / GCMemThreshold * 1'000'000);
    state.lastGCTime = now;
    if (state.triggerGCAction) state.triggerGCAction(base::TruncToInt(value));
}

}  // namespace QelEngine::WebGL
