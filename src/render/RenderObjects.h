// Features that draw without code of their own: chosen renderers once more, or one full-screen pass.
#pragma once

#include "render/BaseScriptableRender.h"
#include "render/RenderTarget.h"

namespace QelEngine {

// Draws the camera's renderers of some layers into whatever is bound.
class RenderObjects : public base::Typed, public IFeature {
    TYPED(RenderObjects, base::Typed, "QelEngine.RenderObjects")

    void Execute(PassEvent, PipelineContext& context) override { Render(context); }
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

    int32_t cullingMask = 0;

protected:
    void Render(PipelineContext& context);
};

class ScriptableRenderFeature final : public BaseScriptableRender {
    TYPED(ScriptableRenderFeature, BaseScriptableRender, "QelEngine.ScriptableRenderFeature")

    enum class RenderType : int32_t {
        GenerateRT,  // a texture of its own, which later shaders read
        ProcessIRT   // the camera's picture itself
    };

    void Fields(engine::FieldVisitor& v) override;
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    // Both render types ask for Intermediate, not just ProcessIRT. The flag is added to the
    // returned value only, so the stored attributeFlag stays as it was set.
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return attributeFlag | AttributeFlag::Intermediate;
    }

    RenderType renderType = RenderType::GenerateRT;
    engine::Ref<engine::Material> material;
    std::string passName = "Forward";
    std::string cmdName = "ScriptableRenderFeature";
    // Equal names give equal shader property ids, so features whose textures must stay apart need
    // different names here.
    std::string renderTextureName = "ScriptableRenderFeatureRT";
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    // RGB565 has no alpha channel. RenderTextures::GetRenderTextureFormat trades it for Default
    // when alpha is asked for or the device does not support it.
    ColorRtForamt colorRtForamt = ColorRtForamt::RGB565;

private:
    void TryUpdateData();
    void RenderForGenerateRT(PipelineContext& context);
    void RenderForProcessIRT(PipelineContext& context);

    // Until Init is called its id is -1, and Identifier() then names the camera's own target, not
    // a texture.
    RenderTargetHandle rtHandle;
    // Starts at -1, which is no valid pass index.
    int32_t passIndex = -1;
};

class ScriptableRenderObjects final : public BaseScriptableRender {
    TYPED(ScriptableRenderObjects, BaseScriptableRender, "QelEngine.ScriptableRenderObjects")

    void Fields(engine::FieldVisitor& v) override;
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        // The conditional binds more loosely than the |, so this reads as isRenderToRT ?
        // (attributeFlag | Intermediate) : attributeFlag.
        return isRenderToRT ? attributeFlag | AttributeFlag::Intermediate : attributeFlag;
    }

    int32_t layer = 1;
    // Bit 0 does more than select its own layer: a mask that has it also gets the quality level's
    // upper bits in CreateFilteringSettings.
    int32_t renderingLayerMask = 1;
    bool isDrawkybox = false;
    engine::Ref<engine::Material> overrideOpaqueMaterial, overrideTransparentMaterial;
    std::string overrideOpaquePassName = "Forward", overrideTransparentPassName = "Forward";
    std::string cmdName = "ScriptableRenderObjects";
    bool isOffPerObjectData = false;
    bool isRenderToRT = false;
    std::string renderTextureName = "ScriptableRenderFeatureRT";
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt::RGB565;

private:
    void TryUpdateData();
    void Render(PipelineContext& context);
    void RenderToRT(PipelineContext& context);
    void DrawQueue(PipelineContext& context, engine::QueueRange queues, int32_t sorting,
                   const engine::Ref<engine::Material>& material, int32_t pass);

    // Must hold at least one tag before it goes to CreateDrawingSettings, which otherwise logs an
    // error and returns settings without tags.
    std::vector<int32_t> shaderTagIdList;
    RenderTargetHandle rtHandle;
    int32_t opaquePassIndex = 0, transparentPassIndex = 0;
};

}  // namespace QelEngine
