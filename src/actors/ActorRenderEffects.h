// The effects that play on an actor's materials for a while: it dissolves, fades in or out, or flashes.
#pragma once

#include <vector>

#include "actors/ActorRender.h"
#include "actors/FadeTimer.h"
#include "assets/MaterialMgr.h"

enum class ActoRenderEffectType : int32_t { DissolveEffect, FadeEffect, BlinkEffect };

class IActorRenderEffect {
public:
    virtual ~IActorRenderEffect() = default;
    virtual ActoRenderEffectType GetEffectType() const = 0;
    virtual void StopEffect() = 0;
    virtual void UpdateEffect() = 0;  // once a frame
};

using ActorRenderList = std::vector<ActorRender::RenderItem>;

// Changes the materials that the renderers have for themselves alone; the first change makes them.
template <class F>
void ForEachClone(const ActorRenderList& renderList, F change) {
    for (const ActorRender::RenderItem& item : renderList)
        if (const auto clone = QelEngine::WebGL::MaterialMgr::GetClonedMaterial(item.renderer)) change(clone);
}

// Lasts until it is stopped.
class ActorRenderDissolveEffect final : public IActorRenderEffect {
public:
    explicit ActorRenderDissolveEffect(const ActorRenderList& list) : renderList(list) {}

    ActoRenderEffectType GetEffectType() const override { return ActoRenderEffectType::DissolveEffect; }
    void SetTexture(const engine::Ref<engine::Texture>& texture);  // stops it
    void PlayEffect();
    void StopEffect() override;
    void UpdateEffect() override;

private:
    const ActorRenderList& renderList;
    bool isPlaying = false;
    engine::Ref<engine::Texture> dissolveTexture;
};

class ActorRenderFadeEffect final : public IActorRenderEffect {
public:
    explicit ActorRenderFadeEffect(ActorRender& a) : actor(a), renderList(a.GetRenderList()) {}

    ActoRenderEffectType GetEffectType() const override { return ActoRenderEffectType::FadeEffect; }
    // Ends a fade in the other direction, whose callback comes at once.
    void PlayEffect(bool isFadeIn, float time, const Callback& callback);
    void StopEffect() override;  // without callbacks
    void UpdateEffect() override;

private:
    void SetAlpha(float alpha) const;

    ActorRender& actor;
    const ActorRenderList& renderList;
    bool isPlaying = false;
    FadeTimer fadeout, fadein;
};

class ActorRenderBlinkEffect final : public IActorRenderEffect {
public:
    explicit ActorRenderBlinkEffect(const ActorRenderList& list) : renderList(list) {}

    ActoRenderEffectType GetEffectType() const override { return ActoRenderEffectType::BlinkEffect; }
    void PlayEffect();
    void StopEffect() override;
    void UpdateEffect() override;

private:
    const ActorRenderList& renderList;
    bool isPlaying = false;
    float blinkTime = -1, blinkHoldTime = -1, blinkOutTime = -1;  // what is left of its phases, in seconds
};
