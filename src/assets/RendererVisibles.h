// Owns the switch that keeps a renderer from drawing: it draws while nobody has a reason against it.
#pragma once

#include <cstdint>

#include "engine/Renderer.h"

namespace QelEngine::WebGL {

enum class RenderingReason : int32_t {
    None,
    Culling,
    Anim,
    Material,
    Mesh,
    MeshParticle,
    PowerTesting,
    Split,
    Max
};

class RendererVisibles {
public:
    static void SetForceRenderingOff(const engine::Ref<engine::Renderer>& renderer, bool isForceRendererOff,
                                     RenderingReason reason);
    static bool IsSetForceReneringOff(const engine::Ref<engine::Renderer>& renderer, RenderingReason reason);
    static void UnRegister(const engine::Ref<engine::Renderer>& renderer);  // leaves the switch as it is
    static void OnGameStop();
};

}  // namespace QelEngine::WebGL
