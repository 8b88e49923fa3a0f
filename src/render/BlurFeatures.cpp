/*
 * Records the commands that copy or blur the active colour target. Blur and BlurNewK2 share
 * BlurPair, which blurs down into one texture and across into another; Grab makes a plain copy.
 * Results go to the override target if one is set; otherwise Blur writes back into the picture,
 * Grab fills a texture known by name, and BlurNewK2 does nothing. Where drawing ended on another
 * target, the camera's own is restored afterwards.
 */
#include "render/BlurFeatures.h"

#include <algorithm>

#include "render/Cameras.h"
#include "render/RenderTextures.h"

namespace QelEngine {

using engine::Shader;
using engine::TargetId;

namespace {

// Down, then across: the step across is shorter on a wide screen.
void BlurPair(engine::CommandBuffer& commands, const TargetId& from, const TargetId& between,
              const TargetId& to, float factor, float aspect, const engine::Ref<engine::Material>& material) {
    static const int32_t offsets = Shader::PropertyToID("_Offsets");
    // The offset is a global, so it has to be recorded before the blit that uses it. With factor 3
    // and aspect 2 the steps are 3/512 down and 1.5/512 across, which on a 1024 by 512 picture is
    // 3 pixels either way.
    commands.SetGlobalVector(offsets, {0, factor / 512, 0, 0});
    commands.Blit(from, between, material);
    commands.SetGlobalVector(offsets, {factor / aspect / 512, 0, 0, 0});
    commands.Blit(between, to, material);
}

}  // namespace

void Blur::Execute(PassEvent, PipelineContext& context) {
    const TargetId source = RenderTarget::Instance().GetActiveColorRT();
    // The lower limit of 1 keeps a zero height out of the division.
    const float aspect = float(Cameras::cameraWidth()) / float(std::max(Cameras::camerHeight(), 1));
    {
        engine::Commands commands("BlurFeature");
        commands->GetTemporary(rtHandle.id,
                               RenderTextures::GetColorRtDescriptor(context, RtDimensionSize::Full, false));
        // The source is read in the first pass alone, so the second may write the result back into
        // it.
        BlurPair(*commands, source, rtHandle.Identifier(), HasOverride() ? overrideDestRt : source,
                 blurFactor, aspect, context.resources->featureMaterials.blur);
        commands->ReleaseTemporary(rtHandle.id);
    }
    // Without an override the last blit already ended on the active colour target.
    if (HasOverride()) RenderTarget::Instance().RevertRenderTarget(context);
}

void Grab::Execute(PassEvent, PipelineContext& context) {
    {
        engine::Commands commands(commandName);
        if (HasOverride()) {
            RenderTarget::WrapperTarget(*commands, overrideDestRt, RenderBufferAction::ColorOnlyStore());
        } else {
            // The descriptor gives the size; its format is then replaced by the one chosen for
            // this grab.
            auto descriptor = RenderTextures::GetColorRtDescriptor(context, rtDimensionSize, false);
            descriptor.format = RenderTextures::GetRenderTextureFormat(colorRtForamt, false);
            // Not released here, so that later draws can read the copy by its name.
            commands->GetTemporary(rtHandle.id, descriptor);
        }
        commands->Blit(RenderTarget::Instance().GetActiveColorRT(),
                       HasOverride() ? overrideDestRt : rtHandle.Identifier(),
                       usesBlitMaterial ? context.TryGetSharedMaterial(context.resources->builtinShaders.blit)
                                        : nullptr);
    }
    // Needed in both cases, as the copy always goes to a target other than the picture.
    RenderTarget::Instance().RevertRenderTarget(context);
}

// The tag is part of each texture name, which keeps instances with different tags apart: tag "A"
// gives "A_BlurMipV0" to "A_BlurMipV9", and the same with H.
BlurNewK2::BlurNewK2(const std::string& tag) : commandName(tag + "BlurNewFeature") {
    for (size_t i = 0; i < m_Pyramid.size(); ++i)
        m_Pyramid[i] = {Shader::PropertyToID(tag + "_BlurMipV" + std::to_string(i)),
                        Shader::PropertyToID(tag + "_BlurMipH" + std::to_string(i))};
}

void BlurNewK2::SetValueAll(float radius, int32_t iteration) {
    gaussianMaxRadius = radius;
    // Limited to the levels of the pyramid: 12 becomes 10 and -1 becomes 0.
    count = std::clamp(iteration, 0, int32_t(m_Pyramid.size()));
}

AttributeFlag BlurNewK2::GetAttributeFlag(PipelineContext&) {
    // Unlike the base class, asks for SingleInPassEvent even with an override.
    const AttributeFlag needs = AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent;
    return isUseOverrideIntermediate ? needs | AttributeFlag::OverrideIntermediate : needs;
}

void BlurNewK2::Execute(PassEvent, PipelineContext& context) {
    if (!HasOverride()) return;
    engine::RenderTextureDescriptor descriptor;
    RenderTextures::GetRenderTextureSize(overrideRtSize, descriptor.width, descriptor.height);
    // Keeps both sides at 1 or more, for the texture and for the aspect below.
    descriptor.width = std::max(descriptor.width, 1);
    descriptor.height = std::max(descriptor.height, 1);
    descriptor.format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false);
    const float aspect = float(descriptor.width) / float(descriptor.height);
    const auto& material = context.resources->featureMaterials.blur;
    // Clamped again because count is public and can be set without SetValueAll.
    const size_t levels = size_t(std::clamp(count, 0, int32_t(m_Pyramid.size())));
    auto ver = [&](size_t i) { return TargetId::Property(m_Pyramid[i].ver); };
    auto hor = [&](size_t i) { return TargetId::Property(m_Pyramid[i].hor); };
    {
        engine::Commands commands(commandName);
        TargetId last = RenderTarget::Instance().GetActiveColorRT();
        // Going down, each level blurs the one before and has half its size. Three levels from 640
        // by 360 are 640 by 360, 320 by 180 and 160 by 90.
        for (size_t i = 0; i < levels; ++i) {
            commands->GetTemporary(m_Pyramid[i].ver, descriptor);
            commands->GetTemporary(m_Pyramid[i].hor, descriptor);
            BlurPair(*commands, last, ver(i), hor(i), gaussianMaxRadius, aspect, material);
            last = hor(i);
            descriptor.width = std::max(descriptor.width / 2, 1);
            descriptor.height = std::max(descriptor.height / 2, 1);
        }
        // Going back up, the smallest result is blurred into the next larger level until level 0
        // holds it. With three levels this writes levels 1 and 0; with one or none the loop
        // doesn't run. The larger textures are reused, as their earlier contents are no longer
        // needed.
        for (size_t i = levels; i-- > 1;) {
            BlurPair(*commands, last, ver(i - 1), hor(i - 1), gaussianMaxRadius, aspect, material);
            last = hor(i - 1);
        }
        // With no levels, last is still the camera's picture and this is a plain copy.
        commands->Blit(last, overrideDestRt,
                       context.TryGetSharedMaterial(context.resources->builtinShaders.blit));
        for (size_t i = 0; i < levels; ++i) {
            commands->ReleaseTemporary(m_Pyramid[i].ver);
            commands->ReleaseTemporary(m_Pyramid[i].hor);
        }
    }
    RenderTarget::Instance().RevertRenderTarget(context);
}

}  // namespace QelEngine
