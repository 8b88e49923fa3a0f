// Culling, drawing and copying as all stages and features do them.
#pragma once

#include <initializer_list>

#include "render/PipelineContext.h"
#include "render/RenderTarget.h"

namespace QelEngine {

class RenderPipelineUtil {
public:
    static engine::CullingHandle GetCullingResults(PipelineContext& context, bool isSimpleCull);
    static engine::DrawingSettings CreateDrawingSettings(PipelineContext& context,
                                                         std::span<const int32_t> shaderTagIds,
                                                         int32_t sortingCriteria);
    static engine::FilteringSettings CreateFilteringSettings(PipelineContext& context,
                                                             engine::QueueRange queues, int32_t layerMask,
                                                             uint32_t renderingLayerMask);
    static int32_t GetMainLightIndex(const PipelineContext& context);

    // Diagnostic views: materials in place of all others.
    static void SetOverrideMaterial(const engine::Ref<engine::Material>& opaque,
                                    const engine::Ref<engine::Material>& transparent);
    static void SetOverdrawMaterial(const engine::Ref<engine::Material>& material);
    static inline engine::Ref<engine::Material> overrideOpaqueMaterial, overrideTransparentMaterial,
        overdrawMaterial;

    // Draws the picture over the camera's part of the screen and executes the buffer.
    static void BlitToBackBuffer(PipelineContext& context, engine::Commands& commands,
                                 const engine::TargetId& colorRT,
                                 const engine::Ref<engine::Material>& material);
    static void BlitInDrawMesh(PipelineContext& context, engine::Commands& commands,
                               const engine::TargetId& colorRT,
                               const engine::Ref<engine::Material>& material);
    static void SetKeyword(const char* cmdName, const char* keywordName, bool value);

    // The scene's sky for a camera: the override, or the engine's where the camera clears to it.
    static void DrawSky(PipelineContext& context);
};

class RenderingUtils {
public:
    static engine::Ref<engine::Mesh> fullscreenMesh();  // one quad over the whole target
};

}  // namespace QelEngine
