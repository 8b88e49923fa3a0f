// Fits a root canvas to the screen; every object of a screen finds its root by it.
#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

class CanvasScaler final : public engine::Component {
    TYPED(CanvasScaler, engine::Component, "Engine.UI.CanvasScaler")

    enum class ScaleMode : int32_t { ConstantPixelSize, ScaleWithScreenSize };

    void Fields(engine::FieldVisitor& v) override;

    float ScaleFactorOn(engine::Vector2 screen) const;  // pixels a unit

    ScaleMode uiScaleMode = ScaleMode::ConstantPixelSize;
    float scaleFactor = 1;
    engine::Vector2 referenceResolution{800, 600};  // in units, as the screens were designed for
    float matchWidthOrHeight = 0;                   // 0: the width agrees with it, 1: the height
};
