// Stages of the pipeline that open a camera's render and draw its geometry, sky and transparents.
#pragma once

#include "render/DepthMap.h"

namespace QelEngine {

// Chooses where the camera draws.
class EarlyDrawPass final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& context) override;
    void OnCameraRenderExecuteComplete(PipelineContext& context);  // takes that back
};

class DrawPass final : public IExecute, public IBlit {
public:
    explicit DrawPass(DepthMap& d) : depthMap(d) {}

    void Execute(ProcessStep processStep, PipelineContext& context) override;
    static AttributeFlag GetAttributeFlag(const PipelineContext& context);
    void BlitToBackBuffer(PipelineContext& context, const engine::TargetId& colorRT) override;

    // In place of the rendering layers of everything drawn for the main camera; 0 ends it.
    static void SetOverridRenderLayerMask(uint32_t layerMask) { overrideLayerMask = layerMask; }
    static inline uint32_t overrideLayerMask = 0;

private:
    struct Draw {
        std::span<const int32_t> tags;
        engine::QueueRange queues;
        uint32_t layers;
        int32_t sorting = engine::SortOpaque;
        engine::Ref<engine::Material> overrideMaterial;
        engine::RenderStateBlock state;
        bool isDepthOnly = false;
    };
    static void DrawQueue(PipelineContext& context, const Draw& draw);
    void DrawOpaqueSequence(PipelineContext& context);
    static void DrawUISceneOpaque(PipelineContext& context);
    static void PreDrawOpaque(PipelineContext& context);
    static void DrawOpaque(PipelineContext& context, engine::QueueRange queues, bool isAlphaTest);
    static void DrawSkybox(PipelineContext& context);
    static void DrawTransparent(PipelineContext& context);

    DepthMap& depthMap;
};

}  // namespace QelEngine
