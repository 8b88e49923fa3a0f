/*
 * Collects the reasons against drawing a renderer as bits and keeps forceRenderingOff set while
 * one is left. A value written to that switch elsewhere is overwritten by the next call here.
 */
#include "assets/RendererVisibles.h"

#include <unordered_map>
#include <utility>

#include "base/Format.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

using RendererRef = engine::Ref<engine::Renderer>;

static constexpr size_t ExpectedRenderers = 10'000;

namespace {
struct State {
    std::unordered_map<RendererRef, uint32_t> renderDic;  // a bit for each reason
    bool isWarmingLog = true;
};
State state;
}  // namespace

// Culling (1) gives 2 and Split (7) gives 128; the mask keeps the shift within 32 bits.
static uint32_t BitOf(RenderingReason reason) { return 1u << (uint32_t(reason) & 31); }

void RendererVisibles::SetForceRenderingOff(const RendererRef& renderer, bool isForceRendererOff,
                                            RenderingReason reason) {
    if (!renderer) return;
    const auto [entry, isNew] = state.renderDic.try_emplace(renderer);
    // Only a new entry can trigger the error, and the exchange lets it through once until the game
    // stops.
    if (isNew && state.renderDic.size() > ExpectedRenderers && std::exchange(state.isWarmingLog, false))
        engine::LogError(
            base::Format("[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！{0}",
                         state.renderDic.size()));
    uint32_t& reasons = entry->second;
    reasons = isForceRendererOff ? reasons | BitOf(reason) : reasons & ~BitOf(reason);
    renderer->forceRenderingOff = reasons != 0;
}

bool RendererVisibles::IsSetForceReneringOff(const RendererRef& renderer, RenderingReason reason) {
    auto found = state.renderDic.find(renderer);
    return found != state.renderDic.end() && (found->second & BitOf(reason));
}

void RendererVisibles::UnRegister(const RendererRef& renderer) { state.renderDic.erase(renderer); }

// The old map is destroyed after the new one is in place, so code run by that meets a complete
// state.
void RendererVisibles::OnGameStop() { auto old = std::exchange(state, {}); }

}  // namespace QelEngine::WebGL
