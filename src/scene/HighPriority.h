// Marks the renderers that a scene isn't shown without.
#pragma once

#include "engine/Renderer.h"

namespace QelEngine::WebGL {

inline bool IsHighPriority(const engine::Renderer& renderer) {
    return (renderer.renderingLayerMask & 0x8000) != 0;
}

}  // namespace QelEngine::WebGL
