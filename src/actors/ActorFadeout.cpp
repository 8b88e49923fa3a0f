/*
 * Fades the listed renderers by writing the alpha of _MainColor into their property blocks.
 * Fadeout also swaps in each item's materal, and Restore brings back the material that Awake
 * saved. Update steps both timers and restores once StepFades returns true.
 */
#include "actors/ActorFadeout.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

void ActorFadeout::RenderItem::Fields(engine::FieldVisitor& v) {
    v("renderer", renderer);
    v("materal", materal);
}
void ActorFadeout::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("renderList", renderList);
}

void ActorFadeout::Awake() {
    for (RenderItem& item : renderList)
        if (item.renderer) item.orignalMaterial = item.renderer->SharedMaterial();
}

// The new timer is set first and the other ended last, so the callback of the ended one finds the
// new fade in place. Restore must come before the swap, as it would put the original materials
// back.
void ActorFadeout::Fadeout(float time, const Callback& callback) {
    fadeout = FadeTimer::Of(time, callback);
    const bool isFadingIn = fadein.IsRunning();
    if (isFadingIn) Restore();
    for (const RenderItem& item : renderList)
        if (item.renderer) item.renderer->SetSharedMaterial(item.materal);
    if (isFadingIn) fadein.End();
}

void ActorFadeout::Fadein(float time, const Callback& callback) {
    fadein = FadeTimer::Of(time, callback);
    const bool isFadingOut = fadeout.IsRunning();
    if (isFadingOut) Restore();
    SetAlpha(0);
    if (isFadingOut) fadeout.End();
}

void ActorFadeout::Update() {
    const float seconds = engine::Current().time.delta;
    if (StepFades(fadeout, fadein, seconds, [this](float alpha) { SetAlpha(alpha); })) Restore();
}

void ActorFadeout::SetAlpha(float alpha) const {
    static const int32_t MainColor = engine::Shader::PropertyToID("_MainColor");
    for (const RenderItem& item : renderList)
        if (item.renderer) item.renderer->propertyBlock.vectors[MainColor] = {1, 1, 1, alpha};
}

void ActorFadeout::Restore() const {
    for (const RenderItem& item : renderList)
        if (item.renderer) item.renderer->SetSharedMaterial(item.orignalMaterial);
    SetAlpha(1);
}
