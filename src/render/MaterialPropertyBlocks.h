// Collects the shader values that renderers change every frame and hands them over once, as a render begins.
// The instances of a looping effect share theirs.
#pragma once

#include <cstdint>

#include "engine/Renderer.h"
#include "render/QELEffect.h"

namespace QelEngine::WebGL {

class MaterialPropertyBlocks {
public:
    // With `isShared`, the first value of a frame counts for all instances of the renderer's effect.
    static void SetPropertyBlockColor(const engine::Ref<engine::Renderer>& renderer, int32_t nameId,
                                      engine::Color color, bool isShared);
    static void SetPropertyBlockVector(const engine::Ref<engine::Renderer>& renderer, int32_t nameId,
                                       engine::Vector4 vector, bool isShared);
    static void UnRegister(const engine::Ref<engine::Renderer>& renderer);

    static void OnEffectAwake(const engine::Ref<QELEffect>& effect);
    static void OnEffectDestroy(const engine::Ref<QELEffect>& effect);

    static void Update();
    static void OnPipelineMonitorRenderBegin();
    static void OnGameStop();

    static inline bool isUseSharedProperytBlock = true;
};

}  // namespace QelEngine::WebGL
