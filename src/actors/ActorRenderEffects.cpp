/*
 * Changes how an actor looks by editing the materials its renderers have for themselves, which
 * ForEachClone hands out. Gray, multi color and HD texture are kept as flags on the actor, so that
 * ApplyLooks can put them back after the clones are thrown away. Gray and multi color share one
 * stored post effect, where the later call replaces the earlier. Timed effects are made on first
 * use, refer back into the actor and move on only through UpdateEffect. A fade overwrites keywords
 * and blending outright, so its end drops the clones and calls ApplyLooks.
 */
#include "actors/ActorRenderEffects.h"

#include <algorithm>

#include "core/GameLayers.h"
#include "engine/Engine.h"
#include "render/OptimizeShaderKeywordAsset.h"

using engine::Shader;
using Keywords = OptimizeShaderKeywordAsset;
using Material = ActorRender::Material;

// Has two uses: SetPostEffect writes an effect's parameters here, while a dissolve keeps its
// progress in x, from 0 to 1.
static const int32_t PostEffectParam = Shader::PropertyToID("_PostEffectParam");
static const int32_t DiffuseColor = Shader::PropertyToID("_Diffuse_color");
static const int32_t RimIntensity = Shader::PropertyToID("_RimIntensity");

// ---- post effects -------------------------------------------------------------------------------

static bool AreNear(engine::Vector4 a, engine::Vector4 b) {
    const engine::Vector4 d{a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
    return d.x * d.x + d.y * d.y + d.z * d.z + d.w * d.w < 1e-10f;
}
static engine::Vector4 AsVector(engine::Color color) { return {color.r, color.g, color.b, color.a}; }

void ActorRender::SetPostEffect(bool isEnable, int32_t postEffectType, engine::Vector4 postEffectParam) {
    // The first change to a material also clones it, so a call that alters nothing returns here
    // and leaves shared materials shared.
    if (isEnable == postEffect.isEnable && postEffectType == postEffect.type &&
        AreNear(postEffectParam, postEffect.param))
        return;
    postEffect = {isEnable, postEffectType, postEffectParam};
    ForEachClone(renderList, [&](const Material& clone) {
        if (!isEnable) return Keywords::DisableKeyword(clone, postEffectType);
        Keywords::EnableKeyword(clone, postEffectType, true);
        clone->SetVector(PostEffectParam, postEffectParam);
    });
}

void ActorRender::ApplyGray() {
    if (int32_t mask = 0; Keywords::TryGetMask("NormalGray", mask)) SetPostEffect(isGray, mask, {});
}
void ActorRender::SetIsGray(bool value) {
    if (std::exchange(isGray, value) != value) ApplyGray();
}

void ActorRender::ApplyMultiColor() {
    if (int32_t mask = 0; Keywords::TryGetMask("MultiColor", mask))
        SetPostEffect(isMultiColor, mask, AsVector(multiColor));
}
void ActorRender::SetIsMultiColor(bool value, engine::Color color) {
    if (value == isMultiColor && AreNear(AsVector(color), AsVector(multiColor))) return;
    isMultiColor = value;
    multiColor = color;
    ApplyMultiColor();
}

void ActorRender::ApplyHdTexture() {
    ForEachClone(renderList, [this](const Material& clone) {
        if (isHdTexture)
            Keywords::EnableKeyword(clone, "HDTexture", true);
        else
            Keywords::DisableKeyword(clone, "HDTexture");
    });
}
void ActorRender::SetIsHdTexture(bool value) {
    if (std::exchange(isHdTexture, value) != value) ApplyHdTexture();
}

// They went with the clones. An override material is shown as it is.
void ActorRender::ApplyLooks() {
    // Without forgetting the stored effect, SetPostEffect would see no difference below and
    // return, leaving the new clones plain. Gray comes before multi color, so with both set multi
    // color ends up as the stored effect. An effect set only through SetPostEffect has no flag
    // here and does not come back.
    postEffect = {};
    if (overrideMaterial) return;
    if (isHdTexture) ApplyHdTexture();
    if (isGray) ApplyGray();
    if (isMultiColor) ApplyMultiColor();
}

void ActorRender::SetIsCastShadow(bool value) {
    constexpr int32_t CastShadowBit = 4;
    for (const RenderItem& item : renderList) {
        if (!item.renderer) continue;
        engine::Renderer& renderer = *item.renderer;
        renderer.castShadows = value;
        renderer.renderingLayerMask = value ? renderer.renderingLayerMask | CastShadowBit
                                            : renderer.renderingLayerMask & ~CastShadowBit;
        // The UI quality is tested first, so an actor shown there stays on the UI layer whether or
        // not it casts a shadow.
        renderer.Owner().layer = materialQuality == UIQuality   ? GameLayers::UI3D()
                                 : value && !item.notCastShadow ? GameLayers::CastShadow()
                                                                : GameLayers::Default();
    }
}

// ---- timed effects ------------------------------------------------------------------------------

IActorRenderEffect* ActorRender::GetRenderEffect(ActoRenderEffectType type) {
    // There is at most one effect of each type. The vector holds pointers, so an address given out
    // earlier stays valid when another effect is added.
    const auto found = std::ranges::find(rendEffects, type, &IActorRenderEffect::GetEffectType);
    if (found != rendEffects.end()) return found->get();
    switch (type) {
        case ActoRenderEffectType::DissolveEffect:
            rendEffects.push_back(std::make_unique<ActorRenderDissolveEffect>(renderList));
            break;
        case ActoRenderEffectType::FadeEffect:
            // The fade gets the whole actor, not just its list, because it calls ApplyLooks when
            // it stops.
            rendEffects.push_back(std::make_unique<ActorRenderFadeEffect>(*this));
            break;
        case ActoRenderEffectType::BlinkEffect:
            rendEffects.push_back(std::make_unique<ActorRenderBlinkEffect>(renderList));
            break;
        default:
            return nullptr;
    }
    return rendEffects.back().get();
}

void ActorRender::PlayDissolveEffect(const engine::Ref<engine::Texture>& texture) {
    auto* effect =
        static_cast<ActorRenderDissolveEffect*>(GetRenderEffect(ActoRenderEffectType::DissolveEffect));
    // This stops a running dissolve; otherwise PlayEffect would return at once instead of starting
    // again from 0. A null texture therefore just ends the dissolve.
    effect->SetTexture(texture);
    effect->PlayEffect();
}
void ActorRender::PlayFadeEffect(bool isFadeIn, float time, const Callback& callback) {
    static_cast<ActorRenderFadeEffect*>(GetRenderEffect(ActoRenderEffectType::FadeEffect))
        ->PlayEffect(isFadeIn, time, callback);
}
void ActorRender::PlayBlinkEffect() {
    static_cast<ActorRenderBlinkEffect*>(GetRenderEffect(ActoRenderEffectType::BlinkEffect))->PlayEffect();
}
void ActorRender::StopAllRenderEffects() {
    for (const auto& effect : rendEffects) effect->StopEffect();
}

// ---- dissolving ---------------------------------------------------------------------------------

void ActorRenderDissolveEffect::SetTexture(const engine::Ref<engine::Texture>& texture) {
    StopEffect();
    dissolveTexture = texture;
}

void ActorRenderDissolveEffect::PlayEffect() {
    static const int32_t PostEffectTex = Shader::PropertyToID("_PostEffectTex");
    if (isPlaying || !dissolveTexture) return;
    isPlaying = true;
    ForEachClone(renderList, [this](const Material& clone) {
        Keywords::EnableKeyword(clone, "Dissolve", true);
        clone->SetVector(PostEffectParam, {});
        clone->SetTexture(PostEffectTex, dissolveTexture);
        engine::Vector4& place = clone->scaleOffsets["_PostEffectTex"];
        place.x = place.y = 1;
    });
}

void ActorRenderDissolveEffect::StopEffect() {
    if (!std::exchange(isPlaying, false)) return;
    ForEachClone(renderList, [](const Material& clone) { Keywords::DisableKeyword(clone, "Dissolve"); });
}

// A frame's step, by how far it has come.
static float DissolveStep(float gone) {
    // The steps are per frame, not per second, so a lower frame rate dissolves more slowly. At 0.5
    // the third entry applies and gives 0.52; the whole way takes about 59 frames. A value above 1
    // matches no entry, so callers must stay at or below it.
    static constexpr struct {
        float upTo, step;
    } Steps[] = {{0.2f, 0.01f}, {0.4f, 0.015f}, {0.6f, 0.02f}, {0.8f, 0.04f}, {1, 0.02f}};
    return std::ranges::find_if(Steps, [gone](const auto& part) { return gone <= part.upTo; })->step;
}

void ActorRenderDissolveEffect::UpdateEffect() {
    if (!isPlaying) return;
    ForEachClone(renderList, [](const Material& clone) {
        if (!clone->HasProperty(PostEffectParam)) return;
        const float gone = clone->GetVector(PostEffectParam).x;
        // Progress lives in each clone, not in the effect. At 1 it stays there, still playing,
        // until StopEffect takes the keyword away.
        if (gone < 1) clone->SetVector(PostEffectParam, {std::min(gone + DissolveStep(gone), 1.0f), 0, 0, 0});
    });
}

// ---- fading -------------------------------------------------------------------------------------

void ActorRenderFadeEffect::PlayEffect(bool isFadeIn, float time, const Callback& callback) {
    isPlaying = true;
    (isFadeIn ? fadein : fadeout) = FadeTimer::Of(time, callback);
    // The new timer is already in place when the other one ends, because End runs the old
    // callback, which may itself start or stop a fade. A fade-in that cuts off a fade-out begins
    // from invisible.
    FadeTimer& other = isFadeIn ? fadeout : fadein;
    if (!other.IsRunning()) return;
    if (isFadeIn) SetAlpha(0);
    other.End();
}

void ActorRenderFadeEffect::UpdateEffect() {
    if (!isPlaying) return;
    const float seconds = engine::Current().time.delta;
    if (StepFades(fadeout, fadein, seconds, [this](float alpha) { SetAlpha(alpha); })) StopEffect();
}

void ActorRenderFadeEffect::StopEffect() {
    if (!std::exchange(isPlaying, false)) return;
    fadeout = fadein = {};
    // SetAlpha saves nothing of what it overwrites, so the way back is the shared materials. The
    // looks must follow, since any put on before would be lost with the clones.
    for (const ActorRender::RenderItem& item : renderList)
        QelEngine::WebGL::MaterialMgr::ResumeSharedMaterials(item.renderer);
    actor.ApplyLooks();
}

void ActorRenderFadeEffect::SetAlpha(float alpha) const {
    static const int32_t SrcBlend = Shader::PropertyToID("_SrcBlend"),
                         DstBlend = Shader::PropertyToID("_DstBlend"),
                         ZWrite = Shader::PropertyToID("_ZWrite"),
                         CullMode = Shader::PropertyToID("_CullMode");
    ForEachClone(renderList, [alpha](const Material& clone) {
        if (!clone->HasProperty(DiffuseColor)) return;
        clone->SetFloat(SrcBlend, 5);   // the source's alpha
        clone->SetFloat(DstBlend, 10);  // the rest to 1
        clone->SetFloat(ZWrite, 1);
        clone->SetFloat(CullMode, 2);  // back faces
        // Replaces the whole set, so the keywords of other looks are gone until StopEffect
        // restores them.
        clone->keywords = {"ENABLE_MAIN_TEX_USE_CHANNEL_RGB", "ENABLE_ALPHA_BLEND"};
        engine::Color color = clone->GetColor(DiffuseColor);
        // At 0.25 the blending above shows a quarter of the actor and three quarters of what is
        // behind it.
        color.a = alpha;
        clone->SetColor(DiffuseColor, color);
    });
}

// ---- flashing -----------------------------------------------------------------------------------

static constexpr float BlinkFadeInTime = 0.02f, BlinkHoldTime = 0.03f, BlinkFadeOutTime = 0.25f;
static constexpr const char* RimKeyword = "ENABLE_RIM";

void ActorRenderBlinkEffect::PlayEffect() {
    static const int32_t RimFresnel = Shader::PropertyToID("_RimFresnel");
    if (std::exchange(isPlaying, true)) return;
    blinkTime = BlinkFadeInTime;
    blinkHoldTime = BlinkHoldTime;
    blinkOutTime = BlinkFadeOutTime;
    ForEachClone(renderList, [](const Material& clone) {
        clone->SetKeyword(RimKeyword, true);
        clone->SetFloat(RimIntensity, 0.4f);
        clone->SetFloat(RimFresnel, 4);
    });
}

void ActorRenderBlinkEffect::StopEffect() {
    if (!std::exchange(isPlaying, false)) return;
    ForEachClone(renderList, [](const Material& clone) { clone->SetKeyword(RimKeyword, false); });
}

void ActorRenderBlinkEffect::UpdateEffect() {
    if (!isPlaying) return;
    const float seconds = engine::Current().time.delta;
    // Each frame uses the time left in its phase before taking its own seconds off. At 60 frames a
    // second the first update gives 0, the second 1 - 0.0033 / 0.02, about 0.83, so an intensity
    // of 8.3; two frames of hold at 10 follow, then the fall. Overshoot is not carried into the
    // next phase.
    float factor = 1;
    if (blinkTime > 0) {
        factor = 1 - blinkTime / BlinkFadeInTime;
        blinkTime -= seconds;
    } else if (blinkHoldTime > 0) {
        blinkHoldTime -= seconds;
    } else {
        factor = blinkOutTime / BlinkFadeOutTime;
        blinkOutTime -= seconds;
        if (blinkOutTime <= 0) return StopEffect();
    }
    ForEachClone(renderList, [factor](const Material& clone) { clone->SetFloat(RimIntensity, factor * 10); });
}
