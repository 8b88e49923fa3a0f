/*
 * Draws chosen renderers and runs full-screen passes for a camera. RenderObjects draws the culled
 * renderers in queue order, ScriptableRenderFeature sends the current colour image through a
 * material, and ScriptableRenderObjects draws filtered renderers with override materials, on
 * request into a texture of its own. The last two are set up by serialised fields, from which
 * TryUpdateData derives ids and pass indices at the next Execute while isDirty is set. They share
 * the RenderTarget instance, so a pass that binds something else has to restore it before it
 * returns.
 */
#include "render/RenderObjects.h"

#include "engine/FieldVisitor.h"
#include "render/RenderPipelineUtil.h"
#include "render/RenderTextures.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::QueueRange;

// ---- renderers of some layers -------------------------------------------------------------------

void RenderObjects::Render(PipelineContext& context) {
    auto draw = [&](QueueRange queues, int32_t sorting) {
        const auto drawing = RenderPipelineUtil::CreateDrawingSettings(context, ShaderTagIds::Lit, sorting);
        const auto filtering = RenderPipelineUtil::CreateFilteringSettings(context, queues, cullingMask, 9);
        context.context->DrawRenderers(context.cullingResults, drawing, filtering);
    };
    // Opaque objects come first, so that the sky needs to fill only the pixels they left open;
    // transparent ones blend over both and therefore come last.
    draw(QueueRange::Opaque(), engine::SortOpaque);
    RenderPipelineUtil::DrawSky(context);
    draw(QueueRange::Transparent(), engine::SortTransparent);
}

// ---- one full-screen pass -----------------------------------------------------------------------

void ScriptableRenderFeature::Fields(engine::FieldVisitor& v) {
    BaseScriptableRender::Fields(v);
    v("renderType", renderType);
    v("material", material);
    v("passName", passName);
    v("cmdName", cmdName);
    v("renderTextureName", renderTextureName);
    v("rtDimensionSize", rtDimensionSize);
    v("colorRtForamt", colorRtForamt);
}

// Uses the material without checking it, so Execute has to do that first. Changes to the names
// take effect only after isDirty is set again.
void ScriptableRenderFeature::TryUpdateData() {
    if (!isDirty) return;
    isDirty = false;
    rtHandle.Init(renderTextureName);
    passIndex = material->FindPass(passName);
}

void ScriptableRenderFeature::Execute(PassEvent, PipelineContext& context) {
    // Returning before TryUpdateData keeps isDirty set, so the pass is looked up once a material
    // is there.
    if (!material) return;
    TryUpdateData();
    if (renderType == RenderType::ProcessIRT) RenderForProcessIRT(context);
    if (renderType == RenderType::GenerateRT) RenderForGenerateRT(context);
}

void ScriptableRenderFeature::RenderForGenerateRT(PipelineContext& context) {
    RenderTarget& target = RenderTarget::Instance();
    if (target.GetActiveColorRT() == engine::TargetId()) return;  // before anything was drawn
    {
        engine::Commands commands(cmdName);
        // The texture has to exist before the blit writes to it, so both go into the same
        // commands, in this order.
        commands->GetTemporary(rtHandle.id,
                               RenderTextures::GetColorRtDescriptor(context, rtDimensionSize, false));
        commands->Blit(target.GetActiveColorRT(), rtHandle.Identifier(), material, passIndex);
    }
    if (target.Depth() > 0) target.RevertRenderTarget(context);  // between cameras nothing is bound
}

void ScriptableRenderFeature::RenderForProcessIRT(PipelineContext& context) {
    RenderTarget& target = RenderTarget::Instance();
    // Has to be fetched before NextIntermediateColorRT moves on, since a pass can't read from the
    // texture it writes to. Without an intermediate target there is nothing to process.
    const auto source = target.GetIntermediateColorRT();
    if (!source) return;
    // The old content needn't be loaded, because the full-screen blit replaces it.
    const auto next = target.NextIntermediateColorRT(context, RenderBufferAction::ColorOnlyStore());
    {
        engine::Commands commands(cmdName);
        commands->Blit(source, next, material, passIndex);
    }
    // The blit left its destination bound; later draws expect the target on top of the stack.
    if (target.Depth() > 0) target.RevertRenderTarget(context);
}

// ---- renderers with materials and a target of their own -----------------------------------------

void ScriptableRenderObjects::Fields(engine::FieldVisitor& v) {
    BaseScriptableRender::Fields(v);
    v("layer", layer);
    v("renderingLayerMask", renderingLayerMask);
    v("isDrawkybox", isDrawkybox);
    v("overrideOpaqueMaterial", overrideOpaqueMaterial);
    v("overrideOpaquePassName", overrideOpaquePassName);
    v("overrideTransparentMaterial", overrideTransparentMaterial);
    v("overrideTransparentPassName", overrideTransparentPassName);
    v("cmdName", cmdName);
    v("isOffPerObjectData", isOffPerObjectData);
    v("isRenderToRT", isRenderToRT);
    v("renderTextureName", renderTextureName);
    v("rtDimensionSize", rtDimensionSize);
    v("colorRtForamt", colorRtForamt);
}

void ScriptableRenderObjects::TryUpdateData() {
    if (!isDirty) return;
    isDirty = false;
    auto tag = [](const std::string& name) {
        // An empty pass name stands for the usual forward pass.
        return name.empty() ? ShaderTagIds::Forward : engine::Shader::PropertyToID(name);
    };
    // Holds one tag if both pass names are equal, also when both are empty, and two otherwise, so
    // no tag is listed twice for the same name.
    shaderTagIdList = {tag(overrideOpaquePassName)};
    if (overrideTransparentPassName != overrideOpaquePassName)
        shaderTagIdList.push_back(tag(overrideTransparentPassName));
    rtHandle.Init(renderTextureName);
    // Without an override material there is no pass to find, and the index keeps its value.
    if (overrideOpaqueMaterial) opaquePassIndex = overrideOpaqueMaterial->FindPass(overrideOpaquePassName);
    if (overrideTransparentMaterial)
        transparentPassIndex = overrideTransparentMaterial->FindPass(overrideTransparentPassName);
}

void ScriptableRenderObjects::Execute(PassEvent, PipelineContext& context) {
    // Unlike in the full-screen feature no material is required, as TryUpdateData checks both
    // overrides itself.
    TryUpdateData();
    if (isRenderToRT)
        RenderToRT(context);
    else
        Render(context);
}

// Draws into whatever is bound, which lets RenderToRT reuse it for its own texture.
void ScriptableRenderObjects::Render(PipelineContext& context) {
    DrawQueue(context, QueueRange::Opaque(), engine::SortOpaque, overrideOpaqueMaterial, opaquePassIndex);
    if (isDrawkybox) RenderPipelineUtil::DrawSky(context);
    DrawQueue(context, QueueRange::Transparent(), engine::SortTransparent, overrideTransparentMaterial,
              transparentPassIndex);
}

void ScriptableRenderObjects::DrawQueue(PipelineContext& context, QueueRange queues, int32_t sorting,
                                        const engine::Ref<engine::Material>& material, int32_t pass) {
    const auto filtering =
        RenderPipelineUtil::CreateFilteringSettings(context, queues, layer, uint32_t(renderingLayerMask));
    // Both queues are drawn with the whole tag list, so an opaque object can also match by the
    // transparent pass's tag.
    auto drawing = RenderPipelineUtil::CreateDrawingSettings(context, shaderTagIdList, sorting);
    if (isOffPerObjectData) drawing.perObjectData = engine::PerObjectNone;
    drawing.overrideMaterial = material;
    drawing.overridePass = pass;
    context.context->DrawRenderers(context.cullingResults, drawing, filtering);
}

void ScriptableRenderObjects::RenderToRT(PipelineContext& context) {
    auto descriptor = RenderTextures::GetColorRtDescriptor(context, rtDimensionSize, false);
    descriptor.format = RenderTextures::GetRenderTextureFormat(colorRtForamt, false);
    // Gives the texture a depth buffer of its own, so the objects hide each other correctly
    // without the camera's depth.
    descriptor.SetDepthBits(16);
    {
        // The block ends the commands before PushColorRt binds the texture that they allocate.
        engine::Commands commands("Reflection");
        commands->GetTemporary(rtHandle.id, descriptor);
    }
    RenderTarget& target = RenderTarget::Instance();
    // A temporary texture starts with undefined content, so colour and depth are cleared and
    // nothing is loaded.
    target.PushColorRt(context, rtHandle.Identifier(), RenderBufferAction::ColorOnlyStoreClearAll());
    Render(context);
    // Pairs with PushColorRt; left out, everything drawn later would still go into this texture.
    target.Pop(context);
}

}  // namespace QelEngine
