#include "render/HeightFog.h"

#include "engine/FieldVisitor.h"
#include "render/RenderPipelineUtil.h"
#include "render/RenderTextures.h"

namespace QelEngine {

using engine::Shader;

// ---- fog ----------------------------------------------------------------------------------------

void HeightFogValues::TrySend(int32_t& sent) const {
    static int32_t last = 0;
    if (sent == last && sent != 0) return;
    sent = ++last;
    static const int32_t color = Shader::PropertyToID("_FogHightColor"),
                         first = Shader::PropertyToID("_HightFogParam1"),
                         second = Shader::PropertyToID("_HightFogParam2");
    engine::Commands commands("SetHeightfog");
    commands->SetGlobalColor(color, heightColor);
    commands->SetGlobalVector(first, hightFogParam1);
    commands->SetGlobalVector(second, hightFogParam2);
}
void HeightFogValues::SetKeyword(bool on) {
    engine::Commands commands("SetHeightfog");
    commands->SetKeyword("ENABLE_HEIGHT_FOG", on);
}

void QelMatHeightFog::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("heightColor", heightColor);
    v("fogDensity", fogDensity);
    v("fogRate", fogRate);
    v("heightStart", heightStart);
    v("heightEnd", heightEnd);
    v("heightRate", heightRate);
    v("depthStart", depthStart);
    v("depthEnd", depthEnd);
    v("depthRate", depthRate);
}

void QelMatHeightFog::OnEnable() {
    SetDirt();
    Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true);
}
void QelMatHeightFog::OnDisable() {
    HeightFogValues::SetKeyword(false);
    Features::Instance().RemoveFeature(this);
}

// On for the main camera alone.
void QelMatHeightFog::Execute(ProcessStep processStep, PipelineContext&) {
    if (processStep != ProcessStep::CameraRenderBegin && processStep != ProcessStep::CamerRenderEnd) return;
    HeightFogValues{heightColor,
                    {fogDensity, fogRate, heightRate, depthRate},
                    {heightStart, heightEnd, depthStart, depthEnd}}
        .TrySend(sent);
    HeightFogValues::SetKeyword(processStep == ProcessStep::CameraRenderBegin);
}

// ---- occlusion ----------------------------------------------------------------------------------

void SSAO::Fields(engine::FieldVisitor& v) {
    BaseScriptableRender::Fields(v);
    v("useSSAO", useSSAO);
    v("intensity", intensity);
    v("samleRadius", samleRadius);
    v("sampleCount", sampleCount);
    v("rtSize", rtSize);
    v("color", color);
}

// The next quality level may have no occlusion that takes the keyword back.
void SSAO::Stop() {
    BaseScriptableRender::Stop();
    isKeywordOn = false;
    RenderPipelineUtil::SetKeyword("SSAO", "_SCREEN_SPACE_OCCLUSION", false);
}

void SSAO::Execute(PassEvent, PipelineContext& context) {
    static const int32_t params = Shader::PropertyToID("_SSAOParams"),
                         result = Shader::PropertyToID("_ScreenSpaceOcclusionTexture"),
                         colorId = Shader::PropertyToID("_ScreenSpaceOcclusionColor"),
                         first = Shader::PropertyToID("_SSAO_OcclusionTexture1"),
                         second = Shader::PropertyToID("_SSAO_OcclusionTexture2");
    const engine::Ref<engine::Material>& material = context.resources->featureMaterials.ssao;
    const bool isOn = useSSAO && material;
    engine::Commands commands("SSAO");
    if (std::exchange(isKeywordOn, isOn) != isOn) commands->SetKeyword("_SCREEN_SPACE_OCCLUSION", isOn);
    if (!isOn) return;
    material->SetVector(params, {intensity, samleRadius, float(int32_t(rtSize)) / 100, float(sampleCount)});
    const auto descriptor = RenderTextures::GetColorRtDescriptor(context, rtSize, false);
    const engine::TargetId one = engine::TargetId::Property(first), two = engine::TargetId::Property(second);
    commands->GetTemporary(first, descriptor);
    commands->Blit(RenderTarget::Instance().GetActiveColorRT(), one, material, 0);
    commands->GetTemporary(second, descriptor);
    commands->Blit(one, two, material, 1);
    commands->Blit(two, one, material, 2);
    commands->Blit(one, two, material, 3);
    commands->SetGlobalTexture(result, two);
    commands->SetGlobalColor(colorId, color);
    commands.Execute();
    RenderTarget::Instance().RevertRenderTarget(context);
}

}  // namespace QelEngine
