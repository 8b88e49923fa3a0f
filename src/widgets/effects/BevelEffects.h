// Effects that let texts and pictures stand out from the screen.
#pragma once

#include "ui/graphics/StreamEffect.h"
#include "widgets/effects/UIEffectMaterials.h"

// Copies in a dark and a light colour around the graphic.
class UIOuterBevel final : public StreamEffect {
    TYPED(UIOuterBevel, StreamEffect, "UIOuterBevel")

    void Fields(engine::FieldVisitor& v) override;
    // Five copies go in front: one quad's 6 vertices become 36, of which the last 6 are the
    // untouched originals.
    bool Modify(std::vector<UIVertex>& verts) override;

    const engine::Color& HighlightColor() const { return highlightColor; }
    void SetHighlightColor(const engine::Color& value) { Change(highlightColor, value); }
    const engine::Color& ShadowColor() const { return shadowColor; }
    void SetShadowColor(const engine::Color& value) { Change(shadowColor, value); }
    engine::Vector2 BevelDirectionAndDepth() const { return bevelDirectionAndDepth; }
    void SetBevelDirectionAndDepth(engine::Vector2 value) { Change(bevelDirectionAndDepth, value); }
    bool UseGraphicAlpha() const { return useGraphicAlpha; }
    void SetUseGraphicAlpha(bool value) { Change(useGraphicAlpha, value); }

private:
    engine::Color highlightColor, shadowColor{0, 0, 0, 1};
    // Scales the fixed offsets of the five copies, axis by axis. At (1, 1) the light copies lie to
    // the upper left; negative values bring them to the lower right.
    engine::Vector2 bevelDirectionAndDepth{1, 1};
    bool useGraphicAlpha = true;
};

// Layers behind a text, each a step further away.
class UIDepthEffect final : public StreamEffect {
    TYPED(UIDepthEffect, StreamEffect, "UIDepthEffect")

    void Fields(engine::FieldVisitor& v) override;
    // Adds four layers: a text of 10 letters, 60 vertices, grows to 300. Returns false with the
    // stream untouched when there is nothing to copy.
    bool Modify(std::vector<UIVertex>& verts) override;

    const engine::Color& EffectColor() const { return effectColor; }
    void SetEffectColor(const engine::Color& value) { Change(effectColor, value); }
    engine::Vector2 DirectionAndDepth() const { return directionAndDepth; }
    void SetDirectionAndDepth(engine::Vector2 value) { Change(directionAndDepth, value); }
    engine::Vector2 DepthPerspectiveStrength() const { return depthPerspectiveStrength; }
    void SetDepthPerspectiveStrength(engine::Vector2 value) { Change(depthPerspectiveStrength, value); }
    bool OnlyInitialCharactersGenerateDepth() const { return onlyInitialCharactersGenerateDepth; }
    void SetOnlyInitialCharactersGenerateDepth(bool value) {
        Change(onlyInitialCharactersGenerateDepth, value);
    }
    bool UseGraphicAlpha() const { return useGraphicAlpha; }
    void SetUseGraphicAlpha(bool value) { Change(useGraphicAlpha, value); }

private:
    engine::Color effectColor{0, 0, 0, 1};
    // The shift of the last layer. The others take quarters of it, so (-1, 1) gives steps of
    // (-0.25, 0.25), to the left and up.
    engine::Vector2 directionAndDepth{-1, 1};
    // The last layer gets narrower and lower by these amounts, the first by a quarter of them.
    engine::Vector2 depthPerspectiveStrength;        // draws the far layers together
    // While this is set, a graphic that isn't a Text gets no layers.
    bool onlyInitialCharactersGenerateDepth = true;  // not what effects before it have added
    bool useGraphicAlpha = true;
};

// Light and shadow within the letters, drawn by the shader.
class UIInnerBevel final : public StreamEffect {
    TYPED(UIInnerBevel, StreamEffect, "UIInnerBevel")

    void Fields(engine::FieldVisitor& v) override;
    // Refresh works out the switch and the settings from the present state, so these three can
    // share it and a repeated call writes the same key.
    void Awake() override { Refresh(); }
    void OnEnable() override { Refresh(); }
    void OnDisable() override { Refresh(); }
    // Leaves positions, colours and the number of vertices alone and fills in uv1 where it is
    // still near zero.
    bool Modify(std::vector<UIVertex>& verts) override;

    const engine::Color& HighlightColor() const { return highlightColor; }
    void SetHighlightColor(const engine::Color& value) { Set(highlightColor, value); }
    Kestrel::ColorModeEnum HighlightColorMode() const { return highlightColorMode; }
    void SetHighlightColorMode(Kestrel::ColorModeEnum value) { Set(highlightColorMode, value); }
    const engine::Color& ShadowColor() const { return shadowColor; }
    void SetShadowColor(const engine::Color& value) { Set(shadowColor, value); }
    Kestrel::ColorModeEnum ShadowColorMode() const { return shadowColorMode; }
    void SetShadowColorMode(Kestrel::ColorModeEnum value) { Set(shadowColorMode, value); }
    engine::Vector2 BevelDirectionAndDepth() const { return bevelDirectionAndDepth; }
    void SetBevelDirectionAndDepth(engine::Vector2 value) { Set(bevelDirectionAndDepth, value); }

private:
    // Stands in for the Change that the other effects use: these settings live in the material
    // key, not in the vertices, so Refresh has to follow.
    template <class T>
    void Set(T& field, const T& value) {
        // An equal value ends here and leaves the material key alone.
        if (IsSame(field, value)) return;
        field = value;
        // Comes after the assignment, because Refresh reads the fields.
        Refresh();
    }
    void Refresh();

    engine::Color highlightColor, shadowColor{0, 0, 0, 1};
    Kestrel::ColorModeEnum highlightColorMode = Kestrel::ColorModeEnum::Blend,
                           shadowColorMode = Kestrel::ColorModeEnum::Blend;
    // Goes into the key divided by 500: 5 becomes 0.01.
    engine::Vector2 bevelDirectionAndDepth{1, 1};
};
