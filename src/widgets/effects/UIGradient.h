// Colours a text or picture from one colour to another: as a whole, or each letter by itself.
#pragma once

#include "ui/graphics/StreamEffect.h"

// The first colour belongs to the top or left end, the second to the bottom or right one. Setters
// store through the inherited Change instead of assigning directly, and Fields lists the same six
// settings under their member names, so a new setting needs a place in both.
class UIGradient final : public StreamEffect {
    TYPED(UIGradient, StreamEffect, "UIGradient")

    enum class GradientModeEnum : int32_t { GlobalFullRect, Local, GlobalTextArea };
    enum class GradientDirectionEnum : int32_t { Vertical, Horizontal };  // from the top, from the left
    // For an own red of 0.5 and a gradient red of 0.4 these give 0.4, 0.9 and 0.2.
    enum class ColorModeEnum : int32_t { Override, Additive, Multiply };  // with the graphic's own colour

    void Fields(engine::FieldVisitor& v) override;
    bool Modify(std::vector<UIVertex>& verts) override;

    GradientModeEnum GradientMode() const { return gradientMode; }
    void SetGradientMode(GradientModeEnum value) { Change(gradientMode, value); }
    GradientDirectionEnum GradientDirection() const { return gradientDirection; }
    void SetGradientDirection(GradientDirectionEnum value) { Change(gradientDirection, value); }
    ColorModeEnum ColorMode() const { return colorMode; }
    void SetColorMode(ColorModeEnum value) { Change(colorMode, value); }
    const engine::Color& Color1() const { return vertex1; }
    void SetColor1(const engine::Color& value) { Change(vertex1, value); }
    const engine::Color& Color2() const { return vertex2; }
    void SetColor2(const engine::Color& value) { Change(vertex2, value); }
    bool UseGraphicAlpha() const { return useGraphicAlpha; }
    void SetUseGraphicAlpha(bool value) { Change(useGraphicAlpha, value); }

private:
    void ModifyGlobal(std::vector<UIVertex>& verts) const;
    // Relies on six vertices for each quad, in a fixed order: the index alone picks the colour,
    // not the position.
    void ModifyLocal(std::vector<UIVertex>& verts) const;
    void Paint(UIVertex& vertex, const engine::Color& color) const;

    GradientModeEnum gradientMode = GradientModeEnum::Local;
    GradientDirectionEnum gradientDirection = GradientDirectionEnum::Vertical;
    ColorModeEnum colorMode = ColorModeEnum::Override;
    // Without a value set, the second colour is opaque black.
    engine::Color vertex1, vertex2{0, 0, 0, 1};
    bool useGraphicAlpha = true;
};
