/*
 * Hands fog and screen-space occlusion to the shaders through global properties and keywords. The
 * fog component sends its values when a camera begins and ends, and keeps its keyword on only in
 * between. Occlusion lags by a frame: the pass computes a texture for its camera and stores it in
 * a map, and that camera's next begin shows it until the new one is ready. The end steps switch
 * the keyword off and release the textures of cameras that computed none in the current frame.
 */
#include "render/HeightFog.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Visuals.h"
#include "render/RenderPipelineUtil.h"
#include "render/RenderTextures.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Shader;

// ---- fog ----------------------------------------------------------------------------------------

void HeightFogValues::TrySend(int32_t& sent) const {
    // Shared by all fogs: each sending takes the next number, and a fog whose number is still the
    // latest knows that its values are in place. If A sends (1) and B sends (2), A's 1 no longer
    // matches 2, so A sends again and gets 3.
    static int32_t last = 0;
    // At the start both numbers are 0 and would match; the second test makes the first fog send
    // all the same.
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
    // Fields may have changed while the fog was off. Without the reset an unchanged number would
    // make TrySend skip them, and a field changed later while the fog is on needs SetDirt for the
    // same reason.
    SetDirt();
    Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true);
}
void QelMatHeightFog::OnDisable() {
    // Once the feature is removed, its end step can't switch the keyword off any more.
    HeightFogValues::SetKeyword(false);
    Features::Instance().RemoveFeature(this);
}

// On for the main camera alone.
void QelMatHeightFog::Execute(ProcessStep processStep, PipelineContext&) {
    if (processStep != ProcessStep::CameraRenderBegin && processStep != ProcessStep::CamerRenderEnd) return;
    // Filled by position: density and rates go into the first vector, starts and ends into the
    // second, in the order that HeightFogValues notes.
    HeightFogValues{heightColor,
                    {fogDensity, fogRate, heightRate, depthRate},
                    {heightStart, heightEnd, depthStart, depthEnd}}
        .TrySend(sent);
    // True at the begin, false at the end, so a camera drawn next doesn't inherit the fog.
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

void SSAO::Stop() {
    BaseScriptableRender::Stop();
    // The keyword goes off before the textures are released, so that no shader is left reading one
    // of them. The predicate below accepts every entry and empties the map.
    Hide();
    Release([](const Result&) { return true; });
}

void SSAO::Show(const Result& shown) {
    static const int32_t result = Shader::PropertyToID("_ScreenSpaceOcclusionTexture"),
                         colorId = Shader::PropertyToID("_ScreenSpaceOcclusionColor");
    engine::Commands commands("SSAO");
    commands->SetGlobalTexture(result, shown.texture);
    commands->SetGlobalColor(colorId, color);
    // The texture differs from camera to camera and is set each time, but the keyword only when it
    // changes. isKeywordOn mirrors the global state, so switching the keyword elsewhere would put
    // the two out of step.
    if (!std::exchange(isKeywordOn, true))
        commands->SetKeyword(ShaderKeywordStrings::ScreenSpaceOcclusion, true);
}
void SSAO::Hide() {
    if (std::exchange(isKeywordOn, false))
        RenderPipelineUtil::SetKeyword("SSAO", ShaderKeywordStrings::ScreenSpaceOcclusion, false);
}

// Releases the texture of each entry that isOld accepts and drops the entry in the same step, so
// no released texture stays in the map.
template <class F>
void SSAO::Release(F isOld) {
    std::erase_if(results, [&](const auto& known) {
        if (!isOld(known.second)) return false;
        RenderTextures::ReleaseTemporary(known.second.texture);
        return true;
    });
}

void SSAO::Execute(ProcessStep processStep, PipelineContext& context) {
    switch (processStep) {
        case ProcessStep::CameraRenderBegin:
            // A camera without an earlier result, as in its first frame, starts without occlusion.
            if (const auto known = results.find(context.camera); known != results.end()) Show(known->second);
            break;
        case ProcessStep::MonitorRenderBegin:  // an exception may have ended the last frame anywhere
        case ProcessStep::CamerRenderEnd:
            Hide();
            break;
        case ProcessStep::MonitorRenderEnd:
            // A render by hand may come before other cameras have had their turn. In frame 42 it
            // would find a result of frame 41, take it for old and release it before its camera
            // could show it.
            if (!context.context->isByHand)
                Release([now = engine::Current().visuals.Frame()](const Result& known) {
                    return known.frame != now;
                });
            break;
        default:
            break;
    }
}

void SSAO::Execute(PassEvent, PipelineContext& context) {
    static const int32_t params = Shader::PropertyToID("_SSAOParams"),
                         first = Shader::PropertyToID("_SSAO_OcclusionTexture1");
    const engine::Ref<engine::Material>& material = context.resources->featureMaterials.ssao;
    // Nothing new is stored then, so the camera's last result keeps its old frame number and is
    // released at the end of the monitor's rendering.
    if (!useSSAO || !material) return;
    material->SetVector(params, {intensity, samleRadius, float(int32_t(rtSize)) / 100, float(sampleCount)});
    const auto descriptor = RenderTextures::GetColorRtDescriptor(context, rtSize, false);
    // Makes an empty entry the first time a camera comes by; its texture is null until it is
    // assigned below.
    Result& result = results[context.camera];
    // Given back before a new one is requested, so the two needn't exist side by side. The entry
    // holds null in between rather than a released texture.
    RenderTextures::ReleaseTemporary(std::exchange(result.texture, nullptr));
    result = {RenderTextures::GetTemporary(descriptor), engine::Current().visuals.Frame()};
    result.texture->SetName("_SSAO_OcclusionTexture2");
    {
        // The passes go back and forth: colour to one, one to two, two to one, one to two. Only
        // the second target outlives the commands, so the last pass must end there; one pass more
        // or fewer would leave the result in the temporary.
        const engine::TargetId one = engine::TargetId::Property(first), two = result.texture;
        engine::Commands commands("SSAO");
        commands->GetTemporary(first, descriptor);
        commands->Blit(RenderTarget::Instance().GetActiveColorRT(), one, material, 0);
        commands->Blit(one, two, material, 1);
        commands->Blit(two, one, material, 2);
        commands->Blit(one, two, material, 3);
    }
    // What this camera draws from here on uses the new result instead of last frame's.
    Show(result);
    RenderTarget::Instance().RevertRenderTarget(context);
}

}  // namespace QelEngine
