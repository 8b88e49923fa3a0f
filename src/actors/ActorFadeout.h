// Fades a fixed list of renderers in or out.
#pragma once

#include <vector>

#include "actors/FadeTimer.h"
#include "engine/Renderer.h"

class ActorFadeout final : public engine::Component {
    TYPED(ActorFadeout, engine::Component, "ActorFadeout")

    struct RenderItem {
        engine::Ref<engine::Renderer> renderer;
        engine::Ref<engine::Material> materal;  // while it fades out
        engine::Ref<engine::Material> orignalMaterial;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Update() override;

    // Each ends the other, whose callback comes at once.
    void Fadeout(float time, const Callback& callback);
    void Fadein(float time, const Callback& callback);
    int32_t GetListSize() const { return int32_t(renderList.size()); }

private:
    void SetAlpha(float alpha) const;
    void Restore() const;

    std::vector<RenderItem> renderList;
    FadeTimer fadeout, fadein;
};
