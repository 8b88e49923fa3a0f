/*
 * Remembers a tag for each renderer and hides or shows a whole tag through RendererVisibles, under
 * the PowerTesting reason, so other reasons stay untouched.
 */
#include "assets/Renderers.h"

#include <set>
#include <unordered_map>
#include <utility>

#include "assets/RendererVisibles.h"

namespace QelEngine::WebGL {

using RendererRef = engine::Ref<engine::Renderer>;

namespace {
struct State {
    std::unordered_map<RendererRef, RendererTag> renderDic;
    std::set<RendererTag> powerTestingTagSet;  // the hidden ones
};
State state;
}  // namespace

void Renderers::Add(const RendererRef& renderer, RendererTag rendererTag) {
    if (!renderer) return;
    state.renderDic.try_emplace(renderer, rendererTag);
    // The loop that hid this class has already run, so a latecomer has to be hidden here.
    if (state.powerTestingTagSet.contains(rendererTag))
        RendererVisibles::SetForceRenderingOff(renderer, true, RenderingReason::PowerTesting);
}

// Only the tag is forgotten; a PowerTesting reason stays in RendererVisibles until it is cleared
// or unregistered there.
void Renderers::Remove(const RendererRef& renderer) { state.renderDic.erase(renderer); }

void Renderers::SetForceRenderingOffInPowerTesting(RendererTag rendererTag, bool isForceRendererOff) {
    if (isForceRendererOff)
        state.powerTestingTagSet.insert(rendererTag);
    else
        state.powerTestingTagSet.erase(rendererTag);
    for (const auto& [renderer, tag] : state.renderDic)
        if (tag == rendererTag)
            RendererVisibles::SetForceRenderingOff(renderer, isForceRendererOff,
                                                   RenderingReason::PowerTesting);
}

void Renderers::OnGameStop() { auto old = std::exchange(state, {}); }

}  // namespace QelEngine::WebGL
