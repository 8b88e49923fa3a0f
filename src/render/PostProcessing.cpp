/*
 * Runs the post-processing of a camera: bloom makes its texture first, then one uber pass lays the
 * effects over the picture. PostProcessing decides whether the stage is open, refreshes the volume
 * stack and calls both parts in that order. They meet in uberData, which is cleared for each
 * camera, filled by BloomPost and read by UberPost. BloomPost::IsOpening has to run before a
 * camera's render step, because it picks the result and the Bloom component that the other methods
 * use. UberPost writes to the next intermediate texture or registers itself for the final blit.
 */
#include "render/PostProcessing.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "render/Cameras.h"
#include "render/ColorSpace.h"
#include "render/Features.h"
#include "render/RenderPipelineUtil.h"
#include "render/RenderTextures.h"

namespace QelEngine {

using engine::Shader;
using Flag = PipelinePostProcessingSetting::PostProcessingFlag;

// Only isUIcamera selects the UI flags; a UI scene camera goes by those of the scene.
static Flag FlagsOf(const PipelineContext& context) {
    return context.isUIcamera ? context.postProcessing->uiPostProcessing
                              : context.postProcessing->scenePostProcessing;
}

// ---- the stage ----------------------------------------------------------------------------------

bool PostProcessing::IsOpen(const PipelineContext& context) {
    const auto& shaders = context.resources->postShaders;
    // Either shader missing closes the stage, even when the bloom flag is off.
    if (FlagsOf(context) == Flag::None || !shaders.bloom || !shaders.uber) return false;
    auto volume = context.camera->Get<engine::Volume>();
    return volume && volume->IsActiveAndEnabled();
}

void PostProcessing::UpdateStack(const engine::Camera& camera) {
    // The layer's number becomes a mask with one bit: layer 5 gives 32. The & 31 keeps the shift
    // below the width of the integer, beyond which it would be undefined.
    engine::VolumeManager::Instance().Update(int32_t(1u << (camera.Owner().layer & 31)));
}

AttributeFlag PostProcessing::GetAttributeFlag(PipelineContext& context) {
    if (!IsOpen(context)) return AttributeFlag::None;
    // IsOpening reads Bloom from the stack, which may still hold the values of another camera.
    UpdateStack(*context.camera);
    return bloomPost.IsOpening(context) ? bloomPost.GetAttributeFlag(context) : AttributeFlag::None;
}

void PostProcessing::Execute(ProcessStep processStep, PipelineContext& context) {
    // These steps pass by the IsOpen test, so bloom can release its textures even when the stage
    // is closed.
    if (processStep != ProcessStep::CamerRender) {
        bloomPost.Execute(processStep, context);
        return uberPost.Execute(processStep, context);
    }
    // Features hooked in before and after the stage run for every camera, whether or not the stage
    // is open.
    Features::Instance().Execute(PassEvent::BeforeRenderingPostProcessing, context);
    if (IsOpen(context)) {
        // Otherwise the effects of the camera drawn before would carry over into this one.
        uberData.Clear();
        UpdateStack(*context.camera);
        if (bloomPost.IsOpening(context)) bloomPost.Execute(processStep, context);
        uberPost.Execute(processStep, context);
    }
    Features::Instance().Execute(PassEvent::AfterRenderingPostProcessing, context);
}

// ---- bloom --------------------------------------------------------------------------------------

bool BloomPost::IsOpening(PipelineContext& context) {
    // There is one result per camera tag, so cameras with the same tag share a texture and a
    // clock.
    result = &results[size_t(context.cameraTag)];
    if (!(int32_t(FlagsOf(context)) & int32_t(Flag::Bloom))) {
        // A cleared flag gives the texture back at once; an intensity of 0 further down only
        // returns false and leaves it in place.
        result->Release();
        result->passTime = context.setting->resetFrameTime;
        return false;
    }
    bloom = engine::VolumeManager::Instance().stack.Get<Bloom>();
    return bloom && bloom->intensity.value > 0;
}

void BloomPost::Execute(ProcessStep processStep, PipelineContext& context) {
    const bool isDisposed = processStep == ProcessStep::PipelineDispose;
    if (isDisposed || processStep == ProcessStep::MonitorRenderEnd)
        for (size_t i = 0; i < results.size(); ++i)  // only the main camera's shows in several frames
            if (isDisposed || i != size_t(CameraTag::MainCamera)) results[i].Release();
    if (processStep != ProcessStep::CamerRender) return;
    if (IsDue(context)) Render(context);
    // Needed even when nothing was rendered, since uberData was cleared and has to be pointed at
    // the kept texture again.
    ApplyToUber();
}

// The main camera's goes on showing the last result between its renders. One drawn by itself leaves a picture
// that the frame can't go on with.
bool BloomPost::IsDue(const PipelineContext& context) {
    if (!context.setting->enableLimitFrameRate || !context.isMainCamera) return true;
    float& passTime = result->passTime;
    if (context.context->isByHand) {
        passTime = context.setting->resetFrameTime;
        return true;
    }
    // The lower limit of 1 keeps a rate of 0 from dividing by zero.
    const float period = 1 / float(std::max(context.postProcessing->bloomFrameRate, 1));
    // A long frame adds one period at most, so it can't build up a debt of several renders.
    passTime += std::min(engine::Current().time.delta, period);
    // At a rate of 30 the period is about 0.033 s. With frames of 0.02 s the clock reads 0.02 and
    // waits, then 0.04 and renders, and about 0.007 carries over. Without a texture to show, it
    // renders at once.
    if (passTime < period && result->postRT) return false;
    // A render forced by a missing texture can come before the period is up, and the clock must
    // not go negative.
    passTime = std::max(passTime - period, 0.0f);
    return true;
}

void BloomPost::Render(PipelineContext& context) {
    static const int32_t params = Shader::PropertyToID("_Params");
    int32_t width, height;
    RenderTextures::GetRenderTextureSize(context.postProcessing->bloomPrefilterSize, width, height);
    width = std::max(width, 1);
    height = std::max(height, 1);
    const int32_t deepest = std::clamp(context.postProcessing->bloomPyramidSize, 1, 8);
    // A longer side of 256 gives 8 - 1 = 7 levels, the last one 4 pixels long; 1024 would give 9
    // and is cut to 8. Tiny sizes still get one level.
    const int32_t mipCount =
        std::clamp(int32_t(std::floor(float(std::log2(double(std::max(width, height)))) - 1)), 1, deepest);

    const float threshold = GammaToLinear(bloom->threshold.value);
    // Maps 0 to 1 onto 0.05 to 0.95, so neither end reaches a full 0 or 1.
    const float scatter = 0.05f + 0.9f * std::clamp(bloom->scatter.value, 0.0f, 1.0f);
    // RenderPyramid fetches the same shared material, so the values set here apply to its blits.
    context.TryGetSharedMaterial(context.resources->postShaders.bloom)
        ->SetVector(params, {scatter, bloom->clamp.value, threshold, threshold * 0.5f});

    // The old texture goes back first; the assignment below would lose the only reference kept to
    // it here.
    result->Release();
    const auto format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB111110Float, false);
    const auto& postRT = result->postRT =
        engine::Current().graphics->GetTemporary({.width = width, .height = height, .format = format});
    postRT->SetName("Bloom");
    postRT->filterMode = engine::FilterMode::Bilinear;
    RenderPyramid(context, width, height, mipCount);
}

// Down level by level, and up again, where each level takes in the one below it.
void BloomPost::RenderPyramid(PipelineContext& context, int32_t width, int32_t height, int32_t mipCount) {
    struct Level {
        int32_t up, down;
    };
    // The ids are looked up once and kept. The table's eight entries match the upper limit on
    // levels in Render, and the two have to change together.
    static const auto levels = [] {
        std::array<Level, 8> ids;
        for (size_t i = 0; i < ids.size(); ++i)
            ids[i] = {Shader::PropertyToID("_BloomMipUp" + std::to_string(i)),
                      Shader::PropertyToID("_BloomMipDown" + std::to_string(i))};
        return ids;
    }();
    static const int32_t lowMip = Shader::PropertyToID("_MainTexLowMip");
    enum { Prefilter, ToScratch, FromScratch, Upsample };

    const auto material = context.TryGetSharedMaterial(context.resources->postShaders.bloom);
    const engine::Ref<engine::RenderTexture>& postRT = result->postRT;
    const auto id = [](int32_t property) { return engine::TargetId::Property(property); };
    engine::RenderTextureDescriptor descriptor{
        .width = width, .height = height, .format = postRT->colorFormat};
    const size_t count = size_t(mipCount);

    engine::Commands commands("PostPosing Bloom");
    commands->GetTemporary(levels[0].down, descriptor);
    commands->Blit(RenderTarget::Instance().GetIntermediateColorRT(), id(levels[0].down), material,
                   Prefilter);
    // Each level halves the one before, 256 by 100 becoming 128 by 50, and no side falls below 1.
    // The up texture serves as scratch space on the way down and is written again on the way up.
    for (size_t i = 1; i < count; ++i) {
        descriptor.width = std::max(1, descriptor.width / 2);
        descriptor.height = std::max(1, descriptor.height / 2);
        commands->GetTemporary(levels[i].down, descriptor);
        commands->GetTemporary(levels[i].up, descriptor);
        commands->Blit(id(levels[i - 1].down), id(levels[i].up), material, ToScratch);
        commands->Blit(id(levels[i].up), id(levels[i].down), material, FromScratch);
    }
    // The loop below doesn't run for a single level, so the result is copied straight across.
    if (count == 1) commands->Blit(id(levels[0].down), postRT);
    // With three levels i takes 1, then 0. The first step joins down 1 with down 2 into up 1; the
    // second joins down 0 with up 1 into postRT. Only the deepest level is read from its down
    // texture, as it has no upsampled version.
    for (size_t i = count - 1; i-- > 0;) {
        commands->SetGlobalTexture(lowMip, id(i + 2 == count ? levels[i + 1].down : levels[i + 1].up));
        const engine::TargetId to = i == 0 ? engine::TargetId(postRT) : id(levels[i].up);
        RenderTarget::WrapperTarget(*commands, to, RenderBufferAction::ColorOnlyStore());
        commands->Blit(id(levels[i].down), to, material, Upsample);
    }
    for (size_t i = 0; i < count; ++i) {
        commands->ReleaseTemporary(levels[i].down);
        // Level 0 never got an up texture, because postRT takes that place.
        if (i > 0) commands->ReleaseTemporary(levels[i].up);
    }
}

void BloomPost::ApplyToUber() {
    const engine::Color tint = GammaToLinear(bloom->tint.value);
    uberData.bloomIsActed = true;
    uberData.bloomParams = {bloom->intensity.value, tint.r, tint.g, tint.b};
    uberData.bloomTexture = result->postRT;
    uberData.bloomDirtTexture = bloom->dirtTexture.value;
    uberData.bloomDirtIntensity = bloom->dirtIntensity.value;

    const engine::Ref<engine::Texture>& dirt = bloom->dirtTexture.value;
    // A missing picture or one of zero height counts as square, which avoids a division by zero.
    const float picture = dirt && dirt->height ? float(dirt->width) / float(dirt->height) : 1;
    const float screen = float(Cameras::cameraWidth()) / float(std::max(Cameras::camerHeight(), 1));
    uberData.bloomDirtScaleOffset = {1, 1, 0, 0};
    // Crops the wider picture at both sides instead of squeezing it. For a picture of 2 to 1 on a
    // square screen the scale is 0.5 and the offset 0.25, which shows the middle half. The case
    // below does the same for the height.
    if (picture > screen)
        uberData.bloomDirtScaleOffset = {screen / picture, 1, (1 - screen / picture) * 0.5f, 0};
    if (picture < screen)
        uberData.bloomDirtScaleOffset = {1, picture / screen, 0, (1 - picture / screen) * 0.5f};
}

void BloomPost::Result::Release() {
    // The exchange empties postRT, so a second Release finds nothing to give back.
    if (postRT.InstanceId()) engine::Current().graphics->ReleaseTemporary(std::exchange(postRT, nullptr));
}

// ---- all effects in one pass --------------------------------------------------------------------

void UberPost::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep != ProcessStep::CamerRender || !uberData.IsActive()) return;
    // A later camera of the same target still needs an intermediate texture, so the picture can't
    // go to the back buffer yet.
    if (Has(context.nextCamerasAttributeFlag, AttributeFlag::Intermediate))
        return BlitToNextImtermediate(context);
    // Registered before the attempt, so that the final blit has this pass to call on.
    RenderTarget::Instance().SetFinalBlit(this);
    RenderTarget::Instance().TryFinalBlit(context);
}

engine::Ref<engine::Material> UberPost::SetupRender(PipelineContext& context,
                                                    engine::CommandBuffer& commands) {
    static const int32_t bloomParams = Shader::PropertyToID("_Bloom_Params"),
                         bloomTexture = Shader::PropertyToID("_Bloom_Texture"),
                         dirtTexture = Shader::PropertyToID("_LensDirt_Texture"),
                         dirtParams = Shader::PropertyToID("_LensDirt_Params"),
                         dirtIntensity = Shader::PropertyToID("_LensDirt_Intensity"),
                         lutParams = Shader::PropertyToID("_Lut_Params"),
                         distortionParams = Shader::PropertyToID("_Distortion_Params");
    auto material = context.TryGetSharedMaterial(context.resources->postShaders.uber);
    const bool isWave = uberData.distortionIsActed && uberData.distortionMode == DistortionMode::Wave;
    // The material is shared and keeps its keywords from the last use, so each one is set either
    // way, not only switched on.
    material->SetKeyword("_BLOOM", uberData.bloomIsActed);
    // At most one of the two LUT keywords is on; isUserColorLut chooses between them.
    material->SetKeyword("_COLOR_LUT", uberData.colorLutIsActed && !uberData.isUserColorLut);
    material->SetKeyword("_USER_COLOR_LUT", uberData.colorLutIsActed && uberData.isUserColorLut);
    material->SetKeyword("_DISTORTION_WAVE", isWave);
    if (uberData.bloomIsActed) {
        material->SetVector(bloomParams, uberData.bloomParams);
        material->SetVector(dirtParams, uberData.bloomDirtScaleOffset);
        material->SetFloat(dirtIntensity, uberData.bloomDirtIntensity);
        material->SetTexture(dirtTexture, uberData.bloomDirtTexture);  // none reads black
        commands.SetGlobalTexture(bloomTexture, uberData.bloomTexture);
    }
    if (uberData.colorLutIsActed) material->SetVector(lutParams, uberData.lutParams);
    if (isWave) material->SetVector(distortionParams, uberData.distortionParams);
    return material;
}

void UberPost::BlitToNextImtermediate(PipelineContext& context) {
    static const int32_t mainTex = Shader::PropertyToID("_MainTex");
    RenderTarget& target = RenderTarget::Instance();
    // Taken before the next target is requested, so that from still names the picture drawn so
    // far.
    const auto from = target.GetIntermediateColorRT();
    const auto to = target.NextIntermediateColorRT(context, RenderBufferAction::ColorOnlyStore());
    {
        engine::Commands commands("UberPost");
        const auto material = SetupRender(context, *commands);
        commands->SetGlobalTexture(mainTex, from);
        commands->Blit(from, to, material);
    }
    // The scope above has ended the command buffer by the time the target is reverted.
    target.RevertRenderTarget(context);
}

void UberPost::BlitToBackBuffer(PipelineContext& context, const engine::TargetId& colorRT) {
    engine::Commands commands("UberPost");
    // Reads uberData at the time of the blit, not when the pass was registered, so it must still
    // hold this camera's values.
    const auto material = SetupRender(context, *commands);
    RenderPipelineUtil::BlitToBackBuffer(context, commands, colorRT, material);
}

}  // namespace QelEngine
