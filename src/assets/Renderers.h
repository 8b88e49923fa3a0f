// Knows the renderers by class, so that a power measurement can hide a whole class at once.
#pragma once

#include <cstdint>

#include "engine/Renderer.h"

namespace QelEngine::WebGL {

enum class RendererTag : int32_t { Actor, Effect, Scene };

class Renderers {
public:
    // The first tag of a renderer stays.
    static void Add(const engine::Ref<engine::Renderer>& renderer, RendererTag rendererTag);
    static void Remove(const engine::Ref<engine::Renderer>& renderer);
    static void SetForceRenderingOffInPowerTesting(RendererTag rendererTag, bool isForceRendererOff);
    static void OnGameStop();
};

}  // namespace QelEngine::WebGL
