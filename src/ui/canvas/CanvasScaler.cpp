#include "ui/canvas/CanvasScaler.h"

#include <cmath>

#include "base/Numbers.h"
#include "engine/FieldVisitor.h"

void CanvasScaler::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("uiScaleMode", uiScaleMode);
    v("scaleFactor", scaleFactor);
    v("referenceResolution", referenceResolution);
    v("matchWidthOrHeight", matchWidthOrHeight);
}

// Between the two by their logarithms: twice as wide and half as high is as large.
float CanvasScaler::ScaleFactorOn(engine::Vector2 screen) const {
    if (uiScaleMode == ScaleMode::ConstantPixelSize) return scaleFactor;
    const float width = std::log2(base::SafeRatio(screen.x, referenceResolution.x));
    const float height = std::log2(base::SafeRatio(screen.y, referenceResolution.y));
    const float factor = std::exp2(width + (height - width) * matchWidthOrHeight);
    return std::isfinite(factor) ? factor : 1;
}
