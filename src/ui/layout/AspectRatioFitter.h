// Keeps width and height of its rectangle in one ratio.
#pragma once

#include "engine/Transform.h"

class AspectRatioFitter final : public engine::Component {
    TYPED(AspectRatioFitter, engine::Component, "Engine.UI.AspectRatioFitter")

    enum class AspectMode : int32_t {
        None,
        WidthControlsHeight,
        HeightControlsWidth,
        FitInParent,     // as large as there is room
        EnvelopeParent,  // as small as covers the parent
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { Apply(); }
    void OnRectTransformDimensionsChange() override { Apply(); }
    void OnTransformParentChanged() override { Apply(); }

    void SetMode(AspectMode value);
    float AspectRatio() const { return aspectRatio; }
    void SetAspectRatio(float value);  // width by height

private:
    void Apply();

    AspectMode aspectMode = AspectMode::None;
    float aspectRatio = 1;
};
