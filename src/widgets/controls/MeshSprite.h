// Draws a sprite by its outline in the world instead of on a canvas.
#pragma once

#include "engine/Renderer.h"

class MeshSprite final : public engine::Component {
    TYPED(MeshSprite, engine::Component, "MeshSprite")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnDestroy() override;

    const engine::Ref<engine::Sprite>& Sprite() const { return m_sprite; }
    void SetSprite(const engine::Ref<engine::Sprite>& value);

private:
    void Show();

    engine::Ref<engine::Sprite> m_sprite;
    engine::Ref<engine::MeshFilter> meshFilter;
    engine::Ref<engine::MeshRenderer> meshRenderer;
    engine::Ref<engine::Mesh> mesh;
};
