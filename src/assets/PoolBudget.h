// Which load priorities share a limit in the pools, and which have none.
#pragma once

#include "core/FrameBudget.h"

namespace QelEngine::WebGL {

constexpr FrameBudget::LastPriorities PoolGroups{LoadPriority::Steal, LoadPriority::Low,
                                                 LoadPriority::ActorAnimationClip, LoadPriority::RenderSync,
                                                 LoadPriority::WxSync};
constexpr LoadPriority LastLimited = LoadPriority::UIRenderSync;  // what is more urgent is served at once

}  // namespace QelEngine::WebGL
