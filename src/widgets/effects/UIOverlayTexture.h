// Lays a second texture, which may move, over a text or picture.
#pragma once

#include "ui/graphics/StreamEffect.h"
#include "widgets/effects/UIEffectMaterials.h"

// The settings take two paths. Texture, colour mode and speed matter to the shader and go through
// Set into the material key; the texture mode only changes what Modify writes into the vertices
// and goes through Change.
class UIOverlayTexture final : public StreamEffect {
    TYPED(UIOverlayTexture, StreamEffect, "UIOverlayTexture")

    enum class TextureModeEnum : int32_t { Local, GlobalTextArea, GlobalFullRect };  // Local: on each letter

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { Refresh(); }
    // The same call serves both switches, because Refresh itself asks whether the component is
    // active.
    void OnDisable() override { Refresh(); }
    bool Modify(std::vector<UIVertex>& verts) override;

    const engine::Ref<engine::Texture>& OverlayTexture() const { return overlayTexture; }
    void SetOverlayTexture(const engine::Ref<engine::Texture>& value) { Set(overlayTexture, value); }
    Kestrel::ColorModeEnum ColorMode() const { return colorMode; }
    void SetColorMode(Kestrel::ColorModeEnum value) { Set(colorMode, value); }
    TextureModeEnum TextureMode() const { return textureMode; }
    void SetTextureMode(TextureModeEnum value) { Change(textureMode, value); }
    float Speed() const { return speed; }
    void SetSpeed(float value) { Set(speed, value); }

private:
    // The field is stored before Refresh, which reads the fields and not the argument. An equal
    // value returns early and leaves the material key untouched.
    template <class T>
    void Set(T& field, const T& value) {
        if (field == value) return;
        field = value;
        Refresh();
    }
    void Refresh();

    engine::Ref<engine::Texture> overlayTexture;
    Kestrel::ColorModeEnum colorMode = Kestrel::ColorModeEnum::Blend;
    TextureModeEnum textureMode = TextureModeEnum::Local;
    float speed = 0;
};
