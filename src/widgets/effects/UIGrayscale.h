// Takes the colour from the graphic beside it, or blurs it.
#pragma once

#include "engine/Component.h"

class UIGrayscale final : public engine::Component {
    TYPED(UIGrayscale, engine::Component, "UIGrayscale")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { Refresh(); }
    void OnDestroy() override;

    int32_t GrayScale() const { return grayscale; }
    void SetGrayScale(int32_t value);  // its low 8 bits: 255 for no colour at all

private:
    void Refresh();

    int32_t grayscale = 0;
};

// The blur stays when the component is switched off or goes: 0 ends it.
class UIBlur final : public engine::Component {
    TYPED(UIBlur, engine::Component, "UIBlur")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { Refresh(); }

    float Blur() const { return blur; }
    void SetBlur(float value);  // whole units, of which the low 8 bits count

private:
    void Refresh();

    float blur = 0;
};
